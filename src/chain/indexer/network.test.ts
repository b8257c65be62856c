// Tests the indexer's client against the indexer of a local network.
import { LockingScript, type ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { toHex, utf8 } from '#common/bytes.ts'
import { setHosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import { inscribe, inscribeMany, makeSigil, makeToken } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { fundAddressOf } from '../../../network/services/ordinals/tokens.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { unlockerFor } from '../payments/unlock.ts'
import { inscriptionScriptHex } from '../scripts/inscriptions/write.ts'
import { ordinalListingsOf } from '../scripts/listings/market.ts'
import { ordLockScript } from '../scripts/listings/ordlock-v1.ts'
import { lockV2Hex } from '../scripts/listings/ordlock-v2.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { classifyAddress, classifyTxos, oneSatKind } from './classify.ts'
import { ordinalDetails } from './collections.ts'
import { describeUnknown } from './describe-unknown.ts'
import { bsv21BalancesOf, bsv21OutpointStatus, tokenInfo } from './tokens.ts'
import { hasUnspentAt, inscriptionsAt, txosByOutpoint, txosForAddress, unspentTxosPage } from './unspent.ts'

/**
 * One network serves all the tests, so its blocks and transactions pile up from test to test. What
 * keeps the tests apart is that each has an address of its own.
 */
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
afterEach(() => vi.useRealTimers())

let key: Uint8Array
let home: string
let serial = 0
beforeEach(() => {
  // The key is filled with 1 in the first test, 2 in the second, and so on, so `home` starts out
  // empty each time. The numbers must stay clear of 98 and 99, which fill the keys of other
  // parties below.
  key = new Uint8Array(32).fill(++serial)
  home = addressOf(publicKeyOf(key))
})
/**
 * This address is the same in every test and also collects the change from `move`, so what it
 * holds in total says little. Compare only what a test itself sent there.
 */
const other = addressOf(publicKeyOf(new Uint8Array(32).fill(99)))

const payTo = (address: string) => toHex(p2pkhScript(address))
/**
 * Builds an output script that assigns `amt` units of the token `id` to the address. The amount is
 * written as text inside the JSON, without regard to the token's decimals.
 */
const transfer = (address: string, id: string, amt: number) =>
  inscriptionScriptHex(
    address,
    'application/bsv-20',
    utf8(JSON.stringify({ p: 'bsv-20', op: 'transfer', id, amt: `${amt}` })),
  )

/** Spends these outputs, and puts one satoshi under each of the scripts. A coin from the faucet pays the fee. */
async function move(outpoints: readonly string[], scripts: readonly string[], unlock?: ScriptTemplateUnlock) {
  const transaction = new Transaction()
  // The coin is added as the last input. Satoshis pass from inputs to outputs in order, so with
  // one satoshi in each outpoint, the first outpoint's satoshi lands in output 0, the second's in
  // output 1. With the coin in front, its satoshis would fill those outputs instead.
  const coin = network.main.pay(home, 50_000)
  for (const outpoint of [...outpoints, `${coin.txid}_0`]) {
    const [txid = '', vout] = outpoint.split('_')
    transaction.addInput({
      sourceTransaction: Transaction.fromBinary(network.main.tx(txid)?.raw ?? new Uint8Array()),
      sourceOutputIndex: Number(vout),
      unlockingScriptTemplate: unlock ?? unlockerFor(key),
    })
  }
  for (const script of scripts) transaction.addOutput({ satoshis: 1, lockingScript: LockingScript.fromHex(script) })
  // The change comes after the scripts, so output n belongs to script n. It goes to `other`, which
  // keeps plain coins out of the lists that the tests expect at `home`. About 10,000 satoshis are
  // left over as the fee.
  transaction.addOutput({ satoshis: 40_000, lockingScript: LockingScript.fromHex(payTo(other)) })
  // The inputs get their unlocking scripts only here, so the transaction cannot be turned into
  // bytes before this.
  await transaction.sign()
  return network.main.accept(transaction.toUint8Array()).txid
}

test('what lies at an address is sorted into pieces, tokens and the rest', async () => {
  // The body is six bytes long, which is the size expected below. The rank is given as text and
  // must come back as a number.
  const piece = inscribe(network.main, home, {
    contentType: 'image/svg+xml',
    body: '<svg/>',
    map: {
      app: 'quenrix',
      type: 'ord',
      name: 'Hat #3',
      subTypeData: { collectionId: 'c_0', mintNumber: 3, rank: '7' },
    },
  })
  // The balance is expected as `500`, in the smallest units: the two decimals are reported beside
  // the amount, not applied to it.
  const token = makeToken(network.main, home, { sym: 'GOLD', amt: 500, dec: 2 })
  const sigil = makeSigil(network.main, home, { metadata: { app: 'sigil', name: 'Taco #4' } })
  // This sigil has another issuer and a different app label. Both sigils are expected among the
  // unknown outputs, and get their names only from `describeUnknown`.
  const shared = makeSigil(network.main, home, {
    issuer: toHex(publicKeyOf(new Uint8Array(32).fill(98))),
    metadata: { app: 'Sigils' },
  })
  const coin = network.main.pay(home, 5000).txid
  network.main.mine()

  const found = await classifyAddress(home, 'a')
  // The total of 4 equals the one ordinal plus the three unknown outputs; the token is not part of
  // that sum.
  expect(found).toMatchObject({ address: home, hasMore: false, total: 4 })
  // `mintNumber` and `rank` are fields of the piece but are missing from `map`, because
  // `keptLabels` does not keep labels of those names.
  expect(found.ordinals).toEqual([
    expect.objectContaining({
      outpoint: piece,
      origin: piece,
      contentType: 'image/svg+xml',
      size: 6,
      name: 'Hat #3',
      collectionId: 'c_0',
      mintNumber: 3,
      rank: 7,
      map: { app: 'quenrix', type: 'ord', name: 'Hat #3', collectionId: 'c_0' },
      sourceId: 'a',
    }),
  ])
  expect(found.tokens).toEqual([
    { id: token, protocol: 'bsv-21', symbol: 'GOLD', amount: '500', decimals: 2, sourceId: 'a', address: home },
  ])
  // Sets are compared, since the order of these outputs does not matter here.
  expect(new Set(found.unknown.map(({ outpoint }) => outpoint))).toEqual(new Set([`${coin}_0`, sigil, shared]))
  // The sigils are not protected, although they hold one satoshi each; only the recognised piece
  // and the token are.
  expect([...found.protectedOutpoints].sort()).toEqual([piece, token].sort())
  expect([...found.tokenOutpoints]).toEqual([token])

  for (const url of found.ordinals[0]?.contentUrls ?? []) {
    const answer = await request(url)
    expect([answer.headers.get('content-type'), await answer.text()]).toEqual(['image/svg+xml', '<svg/>'])
  }
  // A missing row would give undefined, so the null for the sigil also shows that the indexer does
  // list it.
  expect(
    (await Promise.all([piece, token, sigil].map(async (o) => (await txosByOutpoint([o])).get(o)))).map(
      (row) => row && oneSatKind(row),
    ),
  ).toEqual(['ordinal', 'token', null])

  // If a transaction were missing, the key's bytes would stand in for it. They do not form a
  // transaction, so the output would come back unchanged and the guesses would not match.
  const unnamed = found.unknown.map((output) =>
    describeUnknown(output, toHex(network.main.tx(output.txid)?.raw ?? key)),
  )
  // Three outputs give two different guesses: the coin is plain, and both sigils have `sigil`
  // somewhere in their texts.
  expect(new Set(unnamed.map(({ guess }) => guess))).toEqual(new Set(['Plain output, most likely dust', 'Sigil']))
})

test('a piece keeps its origin wherever its satoshi goes, also when the blocks that moved it are lost', async () => {
  const [first = '', second = ''] = inscribeMany(network.main, home, [{ body: 'first' }, { body: 'second' }])
  // Ordinals keep their order: the second piece is in the first input, so it goes to the first output.
  const moved = await move([second, first], [payTo(home), payTo(other)])
  // The second piece moves once more, so its satoshi has passed through two transactions since it
  // was inscribed. Both moves are then mined together.
  const again = await move([`${moved}_0`], [payTo(home)])
  network.main.mine()
  // The last entry is a transaction id without an output number. It matches nothing, and the
  // result simply has no entry for it instead of failing. The spent outputs are still found, with
  // the origin they had.
  const rows = await txosByOutpoint([`${again}_0`, `${moved}_1`, `${moved}_0`, first, 'ab'.repeat(32)])
  expect([...rows].map(([outpoint, row]) => [outpoint, row.origin?.outpoint, row.spent])).toEqual([
    [`${again}_0`, second, false],
    [`${moved}_1`, first, false],
    [`${moved}_0`, second, true],
    [first, first, true],
  ])
  // `first` now lies at `other`, and the earlier places of `second` are spent, so one piece is
  // left at `home`.
  expect((await inscriptionsAt(home)).map(({ outpoint }) => outpoint)).toEqual([`${again}_0`])

  // Drops the latest block and mines again. The piece must still be found at its last place, and
  // just once.
  network.main.reorganise(1)
  network.main.mine()
  expect((await inscriptionsAt(home)).map(({ outpoint }) => outpoint)).toEqual([`${again}_0`])
})

test('long lists are read page by page, newest first, and inscriptions are found even beyond the limit', async () => {
  // Inscribed before the payments, so in a list with the newest first it comes at the very end.
  const old = inscribe(network.main, home)
  const script = p2pkhScript(home)
  const pay = (count: number) => network.main.pay(Array.from({ length: count }, () => ({ script, satoshis: 20 })))
  // Two transactions with 1,000 outputs each make 2,001 unspent outputs together with the piece.
  for (let i = 0; i < 2; i++) pay(1000)
  const pages: number[] = []
  // `onPage` reports the running total, not the size of the page: 1000, 2000, 2001.
  const onPage = (_: string, rows: number) => pages.push(rows)
  const whole = await txosForAddress(home, { onPage })
  expect([whole.txos.length, whole.hasMore, pages]).toEqual([2001, false, [1000, 2000, 2001]])
  // A limit of 2,000 cuts off just the oldest output, which is the piece. It must be found all the
  // same, so the result has 2,000 unknown outputs and one ordinal beside them.
  const cut = await classifyAddress(home, 'a', { maxPerAddress: 2000, lane: 'now' })
  expect([cut.total, cut.hasMore, cut.unknown.length, cut.ordinals[0]?.outpoint]).toEqual([2000, true, 2000, old])

  // There are 2,002 outputs from here on. Skipping 2,000 leaves two rows, with the piece as the
  // last.
  const newest = pay(1).txid
  expect((await unspentTxosPage(home, 0, 5000)).rows[0]?.txid).toBe(newest)
  expect(await unspentTxosPage(home, 2000)).toMatchObject({ rows: [{}, { outpoint: old }], last: true })
  // The answer is true only for 2002, the exact number of outputs, and not for one fewer, one more
  // or zero.
  expect(await Promise.all([2001, 2002, 2003, 0].map((n) => hasUnspentAt(home, n)))).toEqual([
    false,
    true,
    false,
    false,
  ])
})

test('tokens wait until their indexing is paid for, and do not count if they were made out of nothing', async () => {
  // With `indexed: 0`, the token starts without paid indexing, so its status is 0. Its amount is
  // nevertheless expected in the balance.
  const id = makeToken(network.main, home, { sym: 'SILVER', amt: 100, indexed: 0 })
  const balance = async (address: string) => (await bsv21BalancesOf(address, 'a')).map(({ id, amount }) => [id, amount])
  expect(await balance(home)).toEqual([[id, '100']])
  expect(await bsv21OutpointStatus(id)).toEqual({ status: 0, spent: false })
  // Paying the token's own fund address is what moves the status from 0 to 1.
  network.main.pay(fundAddressOf(id), 2000)
  expect(await bsv21OutpointStatus(id)).toEqual({ status: 1, spent: false })
  expect(await tokenInfo(id)).toEqual({ sym: 'SILVER', dec: 0 })
  expect(await tokenInfo('ab'.repeat(32))).toBeNull()

  // The 100 units are split into 30 and 70, in outputs 0 and 1. Both new outputs count at once,
  // though the one checked below is back at status 0.
  const sent = await move([id], [transfer(other, id, 30), transfer(home, id, 70)])
  expect([await balance(home), await balance(other)]).toEqual([[[id, '70']], [[id, '30']]])
  expect(await bsv21OutpointStatus(id)).toEqual({ status: 1, spent: true })
  expect((await bsv21OutpointStatus(`${sent}_1`))?.status).toBe(0)

  // Claims 71 units from an output that holds 70. The whole transfer becomes invalid, with status
  // -1, so `home` loses the 70 as well and not just the extra unit.
  const made = await move([`${sent}_1`], [transfer(home, id, 71)])
  expect(await balance(home)).toEqual([])
  expect((await bsv21OutpointStatus(`${made}_0`))?.status).toBe(-1)
  const found = await classifyAddress(home, 'a')
  // The invalid output adds no balance but is still reported as a token output, so callers can
  // tell it from a plain coin.
  expect([found.tokens, [...found.tokenOutpoints]]).toEqual([[], [`${made}_0`]])
})

test('the market lists the offers of both kinds of locks', async () => {
  // The royalties are given as JSON text inside the labels, and `ordinalDetails` must return them
  // as a parsed list.
  const collection = inscribe(network.main, home, {
    map: {
      app: 'quenrix',
      name: 'Hats',
      subType: 'collection',
      subTypeData: {
        description: 'All hats',
        quantity: 2,
        traits: { Colour: ['red', 'blue'] },
        royalties: '[{"a":1}]',
      },
    },
  })
  expect(await ordinalDetails(collection)).toMatchObject({
    id: collection,
    name: 'Hats',
    description: 'All hats',
    quantity: 2,
    traits: { Colour: ['red', 'blue'] },
    royalties: [{ a: 1 }],
  })
  const map = { name: 'Hat', subTypeData: { collectionId: collection } }
  // The scarf names no collection, so it must not show up among the offers, although it is the
  // cheapest.
  const hats = inscribeMany(network.main, home, [{ map }, { map }, { map: { name: 'Scarf' } }])
  const v2 = (price: number) => lockV2Hex(home, payTo(home), price)
  // Each piece goes under the lock at its own position: the first hat for 900, the second for 800
  // under the other kind of lock, the scarf for 700. The hats are expected with 800 before 900,
  // not in output order.
  const listed = await move(hats, [v2(900), toHex(ordLockScript(home, home, 800)), v2(700)])
  const offers = await ordinalListingsOf(collection)
  expect(offers.map(({ outpoint, price, origin, seller }) => [outpoint, price, origin, seller])).toEqual([
    [`${listed}_1`, 800, hats[1], home],
    [`${listed}_0`, 900, hats[0], home],
  ])
})

test('an address that cannot be read is marked as failed, and read at the next try', async () => {
  inscribe(network.main, home)
  // One fault is enough, because a status of 500 is not asked about again. The second call then
  // succeeds, which shows that the failure was not remembered.
  network.fault('ordinals', { refuse: { status: 500 }, times: 1 })
  expect(await classifyAddress(home, 'a')).toMatchObject({ failed: true, address: home, ordinals: [] })
  expect((await classifyAddress(home, 'a')).ordinals).toHaveLength(1)
  // With this lag the address reads as empty, which is a valid answer and differs from `failed`.
  network.fault('ordinals', { lag: 60_000 })
  expect((await classifyAddress(home, 'a')).total).toBe(0)
  // The network is shared, so a fault left in place would reach the tests that follow.
  network.fault('ordinals', null)
})

test('a piece whose origin could not be asked about is recognised at the next look', async () => {
  const piece = inscribe(network.main, home)
  const [txid = ''] = piece.split('_')
  // The row names its origin but has no data for it, so `classifyTxos` has to ask for the origin's
  // data itself.
  const moved = {
    outpoint: `${'cd'.repeat(32)}_0`,
    txid: 'cd'.repeat(32),
    vout: 0,
    satoshis: 1,
    height: 1,
    owner: home,
    spent: false,
    price: null,
    data: null,
    origin: { outpoint: piece, data: null },
  }
  // The fault hits one request, and only one about the origin's transaction. Until that answer
  // arrives, the piece counts as unknown; the failed answer must not be kept, or the second look
  // would give the same.
  network.fault('ordinals', { refuse: { status: 500 }, times: 1, only: txid })
  expect(await classifyTxos(home, 'a', [moved])).toMatchObject({ ordinals: [], unknown: [{ txid: moved.txid }] })
  expect(await classifyTxos(home, 'a', [moved])).toMatchObject({ ordinals: [{ origin: piece }], unknown: [] })
})

test('a token whose amount cannot be read is protected, and adds nothing to the balance', async () => {
  const { rows } = await unspentTxosPage(home)
  expect(rows).toEqual([])
  const row = (vout: number, amt: bigint | null) => ({
    outpoint: `ab_${vout}`,
    txid: 'ab',
    vout,
    satoshis: 1,
    height: 1,
    owner: home,
    spent: false,
    price: null,
    data: { insc: null, map: null, bsv20: { id: null, tick: 'ORDI', sym: null, amt, dec: 0 } },
    origin: null,
  })
  // 2^70 is far beyond what a number holds exactly, so the sum is right only if it is made with
  // bigints. The unreadable amount adds nothing, yet its output `ab_0` is protected like the
  // others.
  const found = await classifyTxos(home, 'a', [row(0, null), row(1, 5n), row(2, 2n ** 70n)])
  expect(found.tokens).toMatchObject([
    { id: 'ORDI', protocol: 'bsv-20', symbol: 'ORDI', amount: String(2n ** 70n + 5n) },
  ])
  expect([...found.protectedOutpoints]).toEqual(['ab_0', 'ab_1', 'ab_2'])
})
