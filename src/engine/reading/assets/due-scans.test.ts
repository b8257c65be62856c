// Tests which asset lists a pass reads, and how. Needs no service.
import { beforeEach, expect, test, vi } from 'vitest'
import { txoRow } from '#chain/indexer/rows.ts'
import { coin, phraseWallet, txid } from '../../holdings.testing.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { depositAddresses } from '../looks/hot-addresses.ts'
import { newPass, type ReadPass } from '../pass.ts'
import { capDeposits, needsAssetScan } from './due-scans.ts'

const SECOND = 1_000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

let wallet: MasterWallet
let own: string
// Every test writes to the wallet's maps and keys, so each one starts with a new wallet.
beforeEach(async () => {
  const made = await phraseWallet()
  wallet = made.wallet
  own = made.id
})

/** Gives the wallet more addresses, at which nothing is expected. */
function addPlain(count: number): string[] {
  const [source] = wallet.sources
  const keys = Array.from({ length: count }, (_, n) => ({
    address: `plain ${n}`,
    path: `m/9/${n}`,
    templateId: 'other',
    sourceId: own,
  }))
  if (source) source.keys = [...source.keys, ...keys]
  // The key list was just replaced, so what the wallet derived from the old one has to go.
  // needsAssetScan skips an address for which lookupKey finds no key.
  wallet.invalidateKeys()
  return keys.map(({ address }) => address)
}

/**
 * Unlike `full` alone, this must not make a deep pass: the last row of `waits` expects lists of
 * age 0 to be read, the second row does not.
 */
const byHand = { full: true, coins: 'moved' } as const
const passOf = (options: object): ReadPass => newPass(wallet, undefined, undefined, options)

/**
 * `age` is how long before the start of the pass both lists were read. `landing` and `plain` tell
 * whether the identity address and the ordinary one are then due.
 */
const waits: [what: string, options: object, age: number, landing: boolean, plain: boolean][] = [
  ['by hand, after half a minute', byHand, 31 * SECOND, true, false],
  ['by hand, at once', byHand, 29 * SECOND, false, false],
  ['by itself, after a minute', {}, MINUTE, false, false],
  ['by itself, after a quarter of an hour', {}, 16 * MINUTE, true, false],
  ['by itself, after six hours', {}, 6 * HOUR + SECOND, true, true],
  ['of everything, at once', { full: true }, 0, true, true],
]

test.each(waits)('only asset lists that are due are read again: a read %s', (_what, options, age, landing, plain) => {
  const [quiet = ''] = addPlain(1)
  const pass = passOf(options)
  const expected = wallet.identityAddressOf(own) ?? ''
  for (const address of [expected, quiet]) wallet.assetAt.set(address, pass.started - age)
  // The stranger has no key in the wallet, so it is left out even in a deep pass. Due addresses
  // come before stale ones, which fixes the order of the result.
  const due = needsAssetScan(wallet, [expected, quiet, 'a stranger'], pass)
  expect(due).toEqual([...(landing ? [expected] : []), ...(plain ? [quiet] : [])])
})

test('of many addresses, the 40 that waited longest are read, and 12 deposit addresses are not too many', () => {
  const plain = addPlain(41)
  const deposits = depositAddresses(wallet.sources[0] ?? ({ keys: [] } as never)).slice(0, 12)
  expect(deposits).toHaveLength(12)
  const pass = passOf(byHand)
  // All are 7 hours old, but each was read 1 ms after the one before, so `plain 0` has waited
  // longest and `plain 40`, the 41st, misses the cut. The reversed input shows that age decides,
  // not the order given.
  for (const [n, address] of plain.entries()) wallet.assetAt.set(address, pass.started - 7 * HOUR + n)
  expect(needsAssetScan(wallet, plain.toReversed(), pass)).toEqual(plain.slice(0, 40))

  for (const [n, address] of deposits.entries()) wallet.assetAt.set(address, pass.started - HOUR + n)
  // Only deposit addresses can be left out here, and only those beyond the oldest
  // DEPOSIT_SWEEP_MAX, so the plain ones stay however many there are.
  expect(capDeposits(wallet, [...plain, ...deposits], pass)).toEqual([...plain, ...deposits])
})

/**
 * `asked` is the number of outpoints looked up in one call; null means no lookup, with the address
 * returned for a whole read.
 */
const arrivals: [what: string, large: number, small: number, huge: boolean, asked: number | null][] = [
  ['a few coins are looked up by themselves', 3, 0, false, 3],
  ['too many coins have the whole list read again', 150, 51, false, null],
  ['at a huge address, 200 coins are looked up and the rest later', 150, 51, true, 200],
  ['at a huge address, too many large coins have the whole list read again', 201, 0, true, null],
]

test.each(arrivals)('new coins at a busy address: %s', async (_what, large, small, huge, asked) => {
  const [address = ''] = addPlain(1)
  wallet.listed.set(address, { total: huge ? 5_000 : 300, at: Date.now() })
  const pass = passOf({})
  const coins = Array.from({ length: large + small }, (_, n) =>
    coin(n, { address, satoshis: n < small ? 1 : 11, sourceId: own }),
  )
  const satsByOutpoint = new Map(coins.map((one) => [`${one.txid}_0`, one.satoshis]))
  const indexSaid = vi.fn(async (outpoints: readonly string[]) => {
    const rows = outpoints.flatMap((outpoint) => txoRow({ outpoint, satoshis: 1 }) ?? [])
    return new Map(rows.map((row) => [row.outpoint, row]))
  })
  wallet.indexSaid = indexSaid
  const listings = new Map([[address, { seen: new Set(satsByOutpoint.keys()), spent: new Set<string>() }]])
  const changes = { loadedAt: new Map(), listings, gone: new Set<string>(), indexRows: new Map(), satsByOutpoint }
  expect(await wallet.busyDelta([address], pass, changes)).toEqual(asked === null ? [address] : [])
  expect(indexSaid.mock.calls[0]?.[0].length ?? null).toBe(asked)
  expect(wallet.headDue.has(address)).toBe(asked === 200)
  // The note is expected to hold 201 outpoints, not just the one left over. headRead does not
  // count noted outpoints as known, so it still finds them.
  expect(wallet.unasked.get(address)?.size).toBe(asked === 200 ? 201 : undefined)
})

test('the whole list of a busy address is read again if a token left it, or if the indexer does not answer', async () => {
  const [address = ''] = addPlain(1)
  const changes = (loaded: ReturnType<typeof coin>[], seen: string[]) => ({
    loadedAt: new Map([[address, loaded]]),
    listings: new Map([[address, { seen: new Set(seen), spent: new Set<string>() }]]),
    gone: new Set<string>(),
    indexRows: new Map(),
    satsByOutpoint: new Map(),
  })
  const token = coin(1, { address, holds: 'token' })
  // The token was loaded before but is not among the outpoints seen now, so it counts as gone.
  expect(await wallet.busyDelta([address], passOf({}), changes([token], []))).toEqual([address])
  wallet.indexSaid = () => Promise.reject(new Error('away'))
  // Here an unknown outpoint forces a lookup, and its failure must lead to a whole read instead of
  // an error.
  expect(await wallet.busyDelta([address], passOf({}), changes([], [`${txid(2)}_0`]))).toEqual([address])
})
