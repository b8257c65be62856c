// The real engine, with the indexer of a local network.
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { OP } from '#chain/scripts/opcodes.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { sendTokenFor } from '#chain/tokens/pay-tokens.ts'
import { useRequest } from '#common/request.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { inscribe, inscribeMany, makeSigil, makeToken } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { fund, inWallet, onLedger, openChain, stranger, twinOf, walletWith } from '../../payments/on-chain.testing.ts'
import { tokenRows } from './tokens/rows.ts'

const SECOND = 1_000
const MINUTE = 60 * SECOND

let network: Network
/**
 * Takes the recording hook of the current test off again.
 */
let putBack: () => void
/** The paths that the indexer was asked for. */
let asked: string[]

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(() => {
  asked = []
  putBack = useRequest((url, init) => {
    const { pathname, search } = new URL(url)
    // Recorded without the common prefix but with the query, so an entry reads like
    // `/txos/outpoints`. The request itself goes through unchanged.
    if (pathname.startsWith('/ordinals')) asked.push(pathname.replace('/ordinals/api', '') + search)
    return fetch(url, init)
  })
  // Only the date is faked, and it keeps running. Real timers stay in place, so requests to the
  // local network still finish, while a test can jump ahead by minutes.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() })
})
afterEach(() => {
  // The network outlives the test, so a fault left on would reach the next one.
  network.fault('ordinals', null)
  putBack()
  vi.useRealTimers()
})

/**
 * Jumps the clock ahead without waiting; timers do not fire because of it.
 */
const pass = (ms: number) => vi.setSystemTime(Date.now() + ms)
const byHand = { full: true, coins: 'moved' } as const

/** Reads the wallet as if a person pressed the button a minute later. */
async function pressRefresh(wallet: MasterWallet) {
  pass(MINUTE)
  await wallet.refresh(undefined, undefined, byHand)
}

/**
 * Sorted because the order of pieces does not matter to these tests. The sort works on the mapped
 * copy, so the wallet's own list keeps its order.
 */
const outpointsOf = (list: readonly { outpoint: string }[]) => list.map(({ outpoint }) => outpoint).sort()
const amounts = (wallet: MasterWallet) => wallet.state().tokens.map(({ symbol, amount }) => `${amount} ${symbol}`)

test('what the wallet holds besides money appears, is never spent as money, and vanishes when it is sent', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  // The collection belongs to a stranger. The wallet can learn its name only by following the id
  // in the cat's metadata.
  const [collection = ''] = inscribeMany(network.main, await stranger(), [{ map: { name: 'Cats' } }])
  const map = { subTypeData: { collectionId: collection, mintNumber: 7 } }
  const [cat = '', text = ''] = inscribeMany(network.main, address, [{ contentType: 'image/png', map }, {}])
  makeToken(network.main, address, { sym: 'GOLD', amt: 500 })
  const sigil = makeSigil(network.main, address, { metadata: { name: 'Taco #3', collection: 'Taco' } })
  // The usual lock to a key hash, written out by hand: bytes 3 to 22 of the address's script are
  // the 20-byte hash. The data appended after it makes the script differ from a plain payment, so
  // its 700 satoshis must show up as unknown and not as money.
  const odd = writeScript(OP.DUP, OP.HASH160, network.main.lockOf(address).slice(3, 23), OP.EQUALVERIFY, OP.CHECKSIG)
  const { txid } = network.main.pay([
    { script: Uint8Array.of(...odd, ...writeScript(OP.RETURN, 'hello')), satoshis: 700 },
  ])
  await pressRefresh(wallet)

  const state = wallet.state()
  expect(outpointsOf(state.ordinals)).toEqual([cat, text].sort())
  expect(state.ordinals.find(({ outpoint }) => outpoint === cat)).toMatchObject({
    collectionId: collection,
    collectionName: 'Cats',
    mintNumber: 7,
    contentType: 'image/png',
  })
  expect(state.collections).toMatchObject([{ id: collection, name: 'Cats' }])
  expect(amounts(wallet)).toEqual(['500 GOLD'])
  expect(state.sigils).toMatchObject([{ outpoint: sigil, name: 'Taco #3', seriesName: 'Taco' }])
  expect(state.unknown).toMatchObject([
    { outpoint: `${txid}_0`, guess: expect.stringMatching(/^Unrecognized script · .*hello$/) },
  ])
  expect(state.balances).toMatchObject([{ ordinalCount: 2, sigilCount: 1, unknownCount: 1, hasMore: false }])
  // Neither the 700 satoshis of the odd script nor the single satoshis under the pieces and the
  // sigil are added to the total.
  expect(state.totalSatoshis).toBe(50_000)

  // A piece that was moved sits in a plain coin of one satoshi.
  await wallet.sendAsset(cat, address)
  // A sweep takes all plain money. If the moved cat were mistaken for money, it would leave with
  // it.
  await wallet.send({ to: await stranger(), sweep: true })
  await pressRefresh(wallet)
  // Moving the cat gave it a new outpoint, so the pieces are compared by origin, which stays the
  // same.
  expect(wallet.ordinals.map(({ origin }) => origin).sort()).toEqual([cat, text].sort())
  // The text is not among these coins, since it still sits in the script it was inscribed with.
  // The cat is, and its mark is what keeps it from being spent.
  expect(wallet.utxos).toMatchObject([{ satoshis: 1, holds: 'ordinal' }])

  // The sweep took the money, so the fee of the next transfer needs new coins.
  await fund(network, wallet, 20_000)
  await wallet.sendAssets(outpointsOf(wallet.ordinals), await stranger())
  // Checked before and after a read: first the wallet's own record of the payment must drop the
  // pieces, then the indexer must not bring them back.
  expect(wallet.ordinals).toEqual([])
  await pressRefresh(wallet)
  expect(wallet.ordinals).toEqual([])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a broken row of the indexer hides nothing else, and an indexer that is away hides nothing at all', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const kept = inscribe(network.main, address)
  const token = makeToken(network.main, address, { sym: 'GOLD', amt: 500 })
  // A token row whose amount is not a number.
  const broken = { outpoint: `${'7'.repeat(64)}_0`, satoshis: 1, data: { bsv20: { id: token, amt: 'much' } } }
  const before = putBack
  const undo = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!url.includes(`${address}/unspent`)) return answer
    // The bad rows come first, so a reader that gave up at the first of them would miss the real
    // ones behind.
    return Response.json([null, { outpoint: 'nowhere' }, broken, ...(await answer.json())])
  })
  await pressRefresh(wallet)
  undo()
  putBack = before
  expect(outpointsOf(wallet.ordinals)).toEqual([kept])
  expect(amounts(wallet)).toEqual(['500 GOLD'])
  // A row that cannot be understood is not shown, but its output may hold something, so it must be
  // kept from being spent.
  expect(wallet.protectedSet.has(broken.outpoint)).toBe(true)

  network.fault('ordinals', { refuse: { status: 503 } })
  const { ordinals, tokens } = wallet
  await wallet.refresh(undefined, undefined, { full: true })
  // The very same arrays, not equal copies: a read that failed leaves the lists untouched.
  expect(wallet.ordinals).toBe(ordinals)
  expect(wallet.tokens).toBe(tokens)
  expect(wallet.state().spendableSatoshis).toBe(50_000)
})

test('if the indexer suddenly lists nothing, pieces stay in the wallet and are not taken for money', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const pieces = [inscribe(network.main, address), inscribe(network.main, address)]
  await pressRefresh(wallet)
  // Sent to the wallet's own address, so this piece now lies in a plain coin of one satoshi, which
  // by its script alone looks like money. The other one stays in its inscription.
  await wallet.sendAsset(pieces[0] ?? '', address)
  network.main.mine()
  pass(60 * MINUTE)
  // Only the lists of unspent assets come back empty. Other requests are answered as usual, so the
  // chain still reports the coins.
  const undo = useRequest(async (url, init) => (url.includes('/unspent?') ? Response.json([]) : fetch(url, init)))
  await wallet.refresh(undefined, undefined, { full: true })
  undo()
  expect(wallet.ordinals.map(({ origin }) => origin).sort()).toEqual(pieces.sort())
  // The mark must survive the empty list, or the next payment could spend the piece as a satoshi
  // of change.
  expect(wallet.utxos.find(({ satoshis }) => satoshis === 1)).toMatchObject({ holds: 'ordinal', protected: true })
})

test('tokens stay in the wallet if only the indexer’s list lacks them, and are gone once another phone has sent them', async () => {
  const wallet = await walletWith(network, 50_000)
  // Makes the wallet receive at an address other than its identity address; the expectation below
  // makes sure that the test really covers that case.
  wallet.updateSettings({ fixedReceiveAddress: false })
  const { address } = await wallet.receiveAddress()
  expect(address).not.toBe(wallet.identityAddressOf(wallet.sources[0]?.id ?? ''))
  const token = makeToken(network.main, address, { sym: 'GOLD', amt: 500 })
  await wallet.refresh(undefined, undefined, { full: true })
  expect(amounts(wallet)).toEqual(['500 GOLD'])
  // Empties only the token lists. The hook comes off even if the refresh fails.
  const end = useRequest(async (url, init) => (url.includes('bsv20=true') ? Response.json([]) : fetch(url, init)))
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  expect(amounts(wallet)).toEqual(['500 GOLD'])

  const twin = twinOf(wallet)
  await twin.refresh(undefined, undefined, { full: true })
  // The twin sends the full 500, so no token change returns. This time the coin itself is spent on
  // the chain, and that has to remove the balance.
  await sendTokenFor(twin, { id: token, amt: '500', to: await stranger() })
  network.main.mine()
  await wallet.refresh(undefined, undefined, { full: true })
  expect(amounts(wallet)).toEqual([])
})

test('of many pieces that the indexer stops listing, only the one that another device sent is gone', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const pieces = inscribeMany(
    network.main,
    address,
    Array.from({ length: 22 }, () => ({})),
  )
  await pressRefresh(wallet)
  const other = twinOf(wallet)
  // Of the 22 pieces, one leaves through the other device and 21 stay. The empty list below looks
  // the same for both, so the wallet has to find out in another way which one was spent.
  const [sent = ''] = wallet.ordinals.map(({ outpoint }) => outpoint)
  await other.sendAsset(sent, await stranger())
  network.main.mine()
  pass(60 * MINUTE)
  const undo = useRequest(async (url, init) => (url.includes('/unspent?') ? Response.json([]) : fetch(url, init)))
  await wallet.refresh(undefined, undefined, { full: true })
  undo()
  expect(wallet.ordinals.map(({ outpoint }) => outpoint).sort()).toEqual(pieces.filter((one) => one !== sent).sort())
})

test('tokens that the indexer first took for a piece are listed only as tokens once it knows better', async () => {
  const wallet = await walletWith(network, 50_000)
  makeToken(network.main, (await wallet.receiveAddress()).address, { sym: 'GOLD', amt: 500 })
  const undo = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    // Renames the field that marks a row as a token. What remains looks like an ordinary output of
    // one satoshi, so the wallet takes it for a piece.
    return url.includes('/txos/') ? new Response((await answer.text()).replaceAll('"bsv20":', '"later":')) : answer
  })
  await wallet.refresh(undefined, undefined, { full: true })
  undo()
  expect(wallet.ordinals).toHaveLength(1)
  pass(60 * MINUTE)
  await wallet.refresh(undefined, undefined, { full: true })
  // Both halves matter: the token must appear, and the piece it was mistaken for must go, or the
  // same output would be listed twice.
  expect([wallet.ordinals, amounts(wallet)]).toEqual([[], ['500 GOLD']])
})

test('an indexer that lags behind hides no piece and changes no balance', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const piece = inscribe(network.main, address)
  const id = makeToken(network.main, address, { sym: 'GOLD', amt: 500 })
  network.main.mine()
  await pressRefresh(wallet)
  const there = await stranger()

  // The indexer will answer as of 10 minutes ago. After 11 minutes, that view still includes the
  // piece and the token as they were made, but not the two payments that follow.
  pass(11 * MINUTE)
  network.fault('ordinals', { lag: 10 * MINUTE })
  await wallet.sendAsset(piece, address)
  await sendTokenFor(wallet, { id, amt: '200', to: there })
  // 500 less the 200 sent, known from the wallet's own payment before any read.
  expect(amounts(wallet)).toEqual(['300 GOLD'])
  // Each round takes one minute, so the indexer still shows the state before the payments. The
  // wallet must not fall back to 500 or to the piece's old place.
  for (let i = 0; i < 2; i++) {
    await pressRefresh(wallet)
    expect(wallet.ordinals).toMatchObject([{ origin: piece, address }])
    expect(amounts(wallet)).toEqual(['300 GOLD'])
  }

  network.fault('ordinals', null)
  // Now the indexer knows the payments as well. The 200 must not be taken off a second time.
  for (let i = 0; i < 2; i++) {
    await pressRefresh(wallet)
    expect(wallet.ordinals).toMatchObject([{ origin: piece }])
    expect(amounts(wallet)).toEqual(['300 GOLD'])
  }
  // Once the indexer has caught up, the wallet's notes of its own token payments have to be
  // dropped.
  expect(wallet.tokenMoves.size).toBe(0)
  expect(wallet.movesNudge()).toBe(false)
})

test.each([
  ['was listed by the chain', true],
  ['comes from the wallet’s own payment and was not listed yet', false],
])('a piece that another device has sent on is gone here, too, if its coin %s', async (_what, listed) => {
  const wallet = await walletWith(network, 50_000)
  const piece = inscribe(network.main, (await wallet.receiveAddress()).address)
  await pressRefresh(wallet)
  // The fourth of the wallet's addresses, so the piece moves but stays in the wallet, in output 0
  // of this payment.
  const [, , , deposit = ''] = wallet.allAddresses()
  const { txid } = await wallet.sendAsset(piece, deposit)
  // In the first case, a read has found the coin on the chain before the twin spends it. In the
  // second, the wallet knows it only from its own payment, so its absence from the chain's list
  // could also mean that the list is late.
  if (listed) {
    network.main.mine()
    await pressRefresh(wallet)
  }
  const twin = twinOf(wallet)
  await twin.refresh()
  await twin.sendAsset(`${txid}_0`, await stranger())
  network.main.mine()

  pass(20 * SECOND)
  // An ordinary refresh, without the option for a full read, has to be enough to notice the loss.
  await wallet.refresh()
  expect(wallet.ordinals).toEqual([])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a RUN token that a payment finds among the coins is named from then on, and never spent', async () => {
  const wallet = await walletWith(network)
  const { address } = await wallet.receiveAddress()
  // The data output describes the token, and the output after it carries it. That one has an
  // ordinary lock and 5,000 satoshis, so nothing in its own script tells it from money.
  const run = writeScript(OP.FALSE, OP.RETURN, 'run', Uint8Array.of(5), 'shop', JSON.stringify({ out: ['x'] }))
  const { txid } = network.main.pay([
    { script: run, satoshis: 0 },
    { script: network.main.lockOf(address), satoshis: 5_000 },
  ])
  network.main.pay(address, 20_000)
  await pressRefresh(wallet)
  // 5,000 + 20,000: before the first payment, the token's coin is still counted as money.
  expect(wallet.state().spendableSatoshis).toBe(25_000)

  await wallet.send({ to: await stranger(), satoshis: 1_000 })
  // What the payment found out must outlast both kinds of refresh.
  for (const options of [byHand, { full: true }]) {
    pass(MINUTE)
    await wallet.refresh(undefined, undefined, options)
    expect(wallet.unknown).toMatchObject([{ outpoint: `${txid}_1`, guess: 'RUN token · shop' }])
    expect(wallet.utxos.filter(({ holds }) => holds === 'token')).toMatchObject([{ txid, satoshis: 5_000 }])
  }
  await wallet.send({ to: await stranger(), sweep: true })
  // The sweep leaves exactly this coin behind.
  expect(wallet.utxos).toMatchObject([{ txid, satoshis: 5_000 }])
})

test('if a list of pieces is too long to read each time, only new pieces are asked about', async () => {
  const wallet = await walletWith(network, 50_000)
  // The 1,200 pieces made below exceed this limit, so the wallet cannot hold the address's list in
  // full and has to say that there is more.
  wallet.updateSettings({ maxAssetsPerAddress: 1_000 })
  const { address } = await wallet.receiveAddress()
  const many = Array.from({ length: 1_200 }, (_, i) => ({ body: `${i}` }))
  inscribeMany(network.main, address, many)
  network.main.mine()
  asked = []
  await pressRefresh(wallet)
  expect(wallet.state().balances).toMatchObject([{ ordinalCount: 1_200, hasMore: true }])
  // No path was asked for twice within the refresh.
  expect(new Set(asked).size).toBe(asked.length)

  // If new coins come to the address, only those are looked up: its lists are not read again.
  const { ordinals } = wallet
  network.main.pay(address, 30_000)
  asked = []
  pass(20 * SECOND)
  await wallet.refresh()
  expect(wallet.state().spendableSatoshis).toBe(80_000)
  // One lookup by outpoint and no page of a list. The new 30,000 are plain money, so the array of
  // pieces is not even replaced.
  expect(asked.filter((path) => path.startsWith('/txos'))).toEqual(['/txos/outpoints'])
  expect(wallet.ordinals).toBe(ordinals)

  // After an hour, the newest page is read again.
  const piece = inscribe(network.main, address)
  network.main.mine()
  pass(61 * MINUTE)
  asked = []
  await wallet.refresh()
  expect(wallet.ordinals).toHaveLength(1_201)
  expect(wallet.ordinals.some(({ outpoint }) => outpoint === piece)).toBe(true)
  // Lists filtered by a tag are left out of the count. What remains must be one page of pieces and
  // one of tokens, since reading 1,200 pieces again would defeat the purpose.
  const pages = asked.filter((path) => path.includes(`${address}/unspent`) && !path.includes('tag='))
  expect(pages.map((path) => path.includes('bsv20=true')).sort()).toEqual([false, true])
  expect(wallet.lastRefreshReport?.where.deltas).toBe('1-10')

  // Another device with the same file shows everything, too.
  const twin = twinOf(wallet)
  // The twin starts from the same contents, so it must show the 1,201 pieces and still say that
  // the list goes on.
  await twin.refresh()
  expect(twin.state().balances).toMatchObject([{ ordinalCount: 1_201, hasMore: true }])
})

/**
 * The amount is given as a number for short and stored as text. `part` comes last, so it can
 * replace any field.
 */
const row = (id: string, amount: number, part: Partial<TokenHolding> = {}): TokenHolding => ({
  id,
  protocol: 'bsv-21',
  symbol: id,
  amount: String(amount),
  decimals: 0,
  sourceId: 's',
  address: 'a',
  ...part,
})
const old = row('old', 1, { protocol: 'bsv-20' })

/**
 * A case names only the sources that matter to it. For `listed`, null means not read and an empty
 * array means read and empty. For `counted`, null is a count that failed and undefined one that
 * was not made. The expected text joins id and amount, so `x7 y5` is the larger of 5 and 7, then
 * of 5 and 3.
 */
const merges: [what: string, sources: Partial<Parameters<typeof tokenRows>[0]>, rows: string][] = [
  [
    'the larger of list and count is shown',
    { listed: [row('x', 5), row('y', 5)], counted: [row('x', 7), row('y', 3)] },
    'x7 y5',
  ],
  [
    'a count alone replaces what was shown, except for tokens of the older kind',
    { shown: [row('x', 5), old], counted: [row('y', 2)] },
    'old1 y2',
  ],
  [
    'a count that failed keeps what the list lacks',
    { shown: [row('x', 5)], listed: [row('y', 1)], counted: null },
    'y1 x5',
  ],
  [
    'what was shown stays while the wallet’s own payments are not counted yet',
    { shown: [row('x', 5)], listed: [row('x', 3)], counted: null, moving: true },
    'x5',
  ],
  ['what was shown stays if nothing was read', { shown: [row('x', 5)] }, 'x5'],
  [
    'an empty list removes what was shown at an address that is never counted',
    { shown: [row('x', 5)], listed: [] },
    '',
  ],
]

test.each(merges)('token rows: %s', (_what, sources, rows) => {
  // The defaults stand for a wallet that shows nothing and has read nothing; the case is spread
  // over them.
  const merged = tokenRows({ shown: [], listed: null, counted: undefined, moving: false, ...sources })
  expect(merged.map(({ id, amount }) => id + amount).join(' ')).toBe(rows)
})

test('while the indexer is away, pieces count as unread, not as none, and they show by themselves once it answers', async () => {
  const restored = new MasterWallet(null)
  await restored.createNativeWallet()
  const { address } = await restored.receiveAddress()
  network.main.pay(address, 50_000)
  const piece = inscribe(network.main, address)
  // Looks as an app left open would: a peek decides whether a background refresh is needed, and
  // the state is taken only after running work has settled.
  const look = async () => {
    if (await restored.peek()) await restored.refresh(undefined, undefined, { background: true })
    await restored.settled()
    return restored.state()
  }
  network.fault('ordinals', { refuse: { status: 503 } })
  // The money is there although the indexer is not. The flag tells an empty list that was not read
  // from one that is truly empty.
  expect(await look()).toMatchObject({ ordinals: [], collectiblesUnread: true, totalSatoshis: 50_000 })
  network.fault('ordinals', null)
  // No new coin arrives in between, so time passing has to be enough for the wallet to ask for the
  // pieces again.
  pass(4 * MINUTE)
  const { ordinals, collectiblesUnread } = await look()
  // The flag is gone from the state once the pieces are read, rather than set to false.
  expect([outpointsOf(ordinals), collectiblesUnread]).toEqual([[piece], undefined])
})
