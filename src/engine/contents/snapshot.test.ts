/*
 * Checks that a wallet's chain state survives being saved and opened again, and that damaged,
 * outdated or oddly timed rows do not stop a wallet from opening. Most tests follow one path: set
 * fields on a wallet, call `snapshot` to write them into its contents, copy the export through
 * JSON, change the copy, and build a new MasterWallet from it. The constructor restores the state,
 * so the new wallet can be examined at once. The clock is fixed, because many rows are kept or
 * dropped by their age.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { WalletContents, WalletSnapshot } from '#common/types/wallet-file.ts'
import { coin, hold, phraseWallet, piece } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const NOW = Date.UTC(2026, 0, 1)

// The time stands still unless a test sets it, so the ages in the rows below are exact.
beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

/**
 * Goes through JSON as a file would: fields that are undefined disappear, and the copy shares
 * nothing with the open wallet.
 */
const copyOf = (contents: WalletContents): WalletContents => JSON.parse(JSON.stringify(contents))

test('the chain state comes back as it was saved', async () => {
  const { wallet, id } = await phraseWallet()
  // Two locks at one address differ only in `sats`, to show that both come back.
  const lock = { address: 'a', sourceId: id, sats: 5, coins: 1, m: 2, n: 3, mine: 1, script: '51' }
  // Where a field is optional, such as `pending`, `more`, `seen` or `gone`, there is one row with
  // it and one without.
  Object.assign(wallet, {
    lastRefresh: NOW - 5,
    lastFullWalk: NOW - 9,
    utxos: [coin(1), coin(2)],
    ordinals: [piece(3)],
    protectedSet: new Set(['x_0']),
    held: new Map([['a', [lock, { ...lock, sats: 7 }]]]),
    coinScans: new Map([
      ['a', { confirmed: 1, unconfirmed: 0, at: 2, assetsAt: 3 }],
      ['b', { confirmed: 1, unconfirmed: 0, at: 2, assetsAt: 3, pending: -4 }],
    ]),
    assetAt: new Map([['a', 7]]),
    spentByUs: new Map([['x_1', NOW - MINUTE]]),
    spentLately: new Map([
      [
        'a',
        [
          { sats: 5, at: NOW - HOUR },
          { sats: 6, at: NOW },
        ],
      ],
    ]),
    ourPays: new Map([
      ['t', { at: NOW - HOUR, inputs: ['x_1'], addrs: ['a'], taken: NOW - 9, mined: NOW - 10, checks: 0 }],
    ]),
    ownCoins: new Map([['t_0', { id: 'token', amt: '5', at: NOW }]]),
    listed: new Map([
      ['a', { total: 300, at: 1 }],
      ['b', { total: 300, at: 1, more: true }],
    ]),
    coinsAsOf: new Map([['a', { height: 800_000, whole: 1 }]]),
    tokenMoves: new Map([
      ['in:t_0', { id: 'token', amt: '5', owner: 'a', dir: 'in', at: NOW, txid: 't' }],
      ['out:x_1', { id: 'token', amt: '5', owner: 'a', dir: 'out', at: NOW, txid: 't', seen: NOW, invalid: true }],
    ]),
    tokenMeta: new Map([['token', { sym: 'T', dec: 2 }]]),
    waiting: new Map([
      ['t_1', { address: 'a' }],
      ['t_2', { address: 'a', gone: NOW - MINUTE }],
    ]),
    oddTouch: new Map([['a', 1]]),
    headDue: new Map([['a', 2]]),
    countAskedAt: new Map([['a', 3]]),
    cut: new Set(['a']),
  })
  wallet.snapshot()

  const opened = new MasterWallet(copyOf(wallet.export()))
  // Saves again before comparing, so that the export is written from the restored fields and is
  // not merely the loaded snapshot.
  opened.snapshot()
  expect(opened.export()).toEqual(wallet.export())
  // The fields are compared as well: a value that was lost at the first save would be absent from
  // both exports, and they would still be equal.
  expect(opened).toMatchObject({
    coinScans: wallet.coinScans,
    held: wallet.held,
    listed: wallet.listed,
    ourPays: wallet.ourPays,
    spentLately: wallet.spentLately,
    tokenMoves: wallet.tokenMoves,
    waiting: wallet.waiting,
  })
})

/**
 * Each case puts its rows into one field of the snapshot and counts what the wallet keeps in the
 * field of the same name. The ages lie on both sides of a limit: for `spentByUs`, 29 minutes is
 * kept and 31 is not. The `ourPays` rows end after `taken`, so their `mined` is worked out from
 * the time of payment.
 */
const keptRows: [row: string, field: keyof WalletSnapshot & keyof MasterWallet, rows: unknown, kept: number][] = [
  [
    'spent 29 and 31 minutes ago',
    'spentByUs',
    [
      ['a', NOW - 29 * MINUTE],
      ['b', NOW - 31 * MINUTE],
    ],
    1,
  ],
  [
    'spent 2 and 4 hours ago',
    'spentLately',
    [
      ['a', 5, NOW - 2 * HOUR],
      ['b', 5, NOW - 4 * HOUR],
    ],
    1,
  ],
  [
    'paid 23 and 25 hours ago, and seen in a block',
    'ourPays',
    [
      ['a', NOW - 23 * HOUR, [], [], NOW - 21 * HOUR],
      ['b', NOW - 25 * HOUR, [], [], NOW - 21 * HOUR],
    ],
    1,
  ],
  [
    'unconfirmed coins, of which two have been gone for 19 and 25 minutes',
    'waiting',
    [
      ['a', 'x', 0],
      ['b', 'x', NOW - 19 * MINUTE],
      ['c', 'x', NOW - 25 * MINUTE],
    ],
    2,
  ],
  [
    'a scan with a text for a number, one with a gap, and a good one',
    'coinScans',
    [
      ['a', 1, 'x', 1, 1],
      ['b', 1, 1],
      ['c', 1, 1, 1, 1],
    ],
    1,
  ],
  ['scans that are not rows', 'coinScans', [null, 'a', {}, [5, 1, 1, 1, 1]], 0],
  ['no list at all', 'listed', 'nothing', 0],
  ['a token move that goes neither in nor out', 'tokenMoves', [['in:a_0', 'id', '5', 'a', 'up', NOW, 't', 0, 0]], 0],
  ['the lock of a removed wallet, and null', 'held', [{ address: 'a', sourceId: 'gone' }, null], 0],
]

test.each(keptRows)(
  'a saved wallet opens with only those rows that are sound and recent: %s',
  async (_what, field, rows, kept) => {
    const { wallet } = await phraseWallet()
    wallet.snapshot()
    const contents = copyOf(wallet.export())
    // Replaces just this field, so that the rest of the snapshot stays sound.
    Object.assign(contents.snapshot ?? {}, { [field]: rows })
    // The fields in the table are maps, so `size` is the number of entries that were kept.
    expect(new MasterWallet(contents)[field]).toHaveProperty('size', kept)
  },
)

test('a saved wallet opens with the sound rows of damaged lists, and can be saved again', async () => {
  const { wallet } = await phraseWallet()
  hold(wallet, { utxos: [coin(1)], ordinals: [piece(2)] })
  wallet.snapshot()
  const contents = copyOf(wallet.export())
  // Three kinds of damage: no row at all, a number in place of a row, and an object whose `txid`
  // is not a text.
  const odd = [null, 5, { txid: 5, at: NOW, address: 'a' }]
  // The coins and ordinals keep their good rows and get the odd ones added, while the other lists
  // hold nothing but odd rows.
  const { utxos = [], ordinals = [], ...rest } = contents.snapshot ?? {}
  const lists = ['tokens', 'unknown', 'sigils', 'collections', 'unsure', 'unsent', 'foundSales', 'cut']
  const damaged = { ...rest, ...Object.fromEntries(lists.map((name) => [name, odd])) }
  Object.assign(contents, {
    kept: odd,
    snapshot: { ...damaged, utxos: [...utxos, ...odd], ordinals: [...ordinals, ...odd] },
  })
  const opened = new MasterWallet(contents)
  expect(opened).toMatchObject({
    utxos: [coin(1)],
    ordinals: [piece(2)],
    tokens: [],
    unsent: [],
    contents: { kept: [] },
  })
  // `snapshot` is not called on the opened wallet, so this shows that opening it already removed
  // the odd rows from the contents themselves.
  const { snapshot } = opened.export()
  expect(snapshot).toMatchObject({ utxos: [coin(1)], unsure: [], cut: [] })
})

test('times that were saved while the clock was a day ahead count as the present time', async () => {
  const { wallet } = await phraseWallet()
  // The state is saved with the clock a day ahead, and opened after the clock has been put right.
  vi.setSystemTime(NOW + 24 * HOUR)
  const at = Date.now()
  Object.assign(wallet, {
    lastFullWalk: at,
    coinScans: new Map([['a', { confirmed: 1, unconfirmed: 0, at, assetsAt: at }]]),
    spentByUs: new Map([['x_1', at]]),
    ourPays: new Map([['t', { at, inputs: ['x_1'], addrs: ['a'], taken: 0, mined: 0, checks: 0 }]]),
  })
  wallet.snapshot()
  const contents = copyOf(wallet.export())
  vi.setSystemTime(NOW)
  // Each time from the future is brought back to NOW, while the zeros of `taken` and `mined` stay,
  // since they mean that nothing was seen.
  expect(new MasterWallet(contents)).toMatchObject({
    lastFullWalk: NOW,
    coinScans: new Map([['a', { confirmed: 1, unconfirmed: 0, at: NOW, assetsAt: NOW }]]),
    spentByUs: new Map([['x_1', NOW]]),
    ourPays: new Map([['t', { at: NOW, inputs: ['x_1'], addrs: ['a'], taken: 0, mined: 0, checks: 0 }]]),
  })
})

test('a snapshot of another layout is dropped, and after one without the wallet’s payments two reads check its coins', async () => {
  const { wallet } = await phraseWallet()
  // The refresh time must be above 0: both fallbacks for the early snapshot depend on it.
  Object.assign(wallet, { utxos: [coin(1)], lastRefresh: 5 })
  wallet.snapshot()
  const older = copyOf(wallet.export())
  const early = copyOf(wallet.export())
  Object.assign(older.snapshot ?? {}, { version: 1 })
  // Takes away the two lists whose absence has a meaning: without `ourPays`, the next two reads
  // check new coins, and without `assetScans`, the time of the last refresh is used.
  Object.assign(early.snapshot ?? {}, { ourPays: undefined, assetScans: undefined })

  expect(new MasterWallet(older)).toMatchObject({ utxos: [], lastRefresh: 0 })
  // The wallet works on the very object it was given, so the dropped snapshot is gone from `older`
  // too.
  expect(older).not.toHaveProperty('snapshot')
  const opened = new MasterWallet(early)
  expect(opened).toMatchObject({ utxos: [coin(1)], verifyShortNext: 2 })
  // Each of the wallet's 14 addresses takes over the refresh time of 5.
  expect([...opened.assetAt.values()]).toEqual(Array(14).fill(5))
})

// Each pair is the rate asked for and the rate kept. Rates end up between 100 and 5,000, and one
// that is not a number becomes 100.
test.each([
  [50, 100],
  [Number.NaN, 100],
  [500, 500],
  [1e9, 5_000],
])('a fee rate of %d becomes %d', async (feePerKb, kept) => {
  const { wallet } = await phraseWallet()
  wallet.updateSettings({ feePerKb })
  expect(wallet.settings.feePerKb).toBe(kept)
})
