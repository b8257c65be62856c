/*
 * Tests the explorer client, and its fallback to a second service, from the public methods down to
 * the requests sent. Before each test, the shared request function is replaced by one that records
 * path and body in `asked` and replies with whatever `answer` returns; afterwards the real one is
 * put back. A test sets `answer` before it calls the client and may change it midway, so the order
 * of these assignments matters. The client is new for each test, so transactions it has kept and
 * groups it has learned don't carry over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { fromHex, toBase64 } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { txidOf } from '../tx/read.ts'
import { WhatsOnChain } from './client.ts'
import { jungleBusHas } from './jungle-bus.ts'

type Body = { addresses?: string[]; txids?: string[] }

let asked: { path: string; body: Body }[] = []
/** The answer for each path; undefined stands for a 404, a number for that status. */
let answer: (path: string, body: Body) => unknown
let putBack: () => void
let woc: WhatsOnChain

beforeEach(() => {
  asked = []
  woc = new WhatsOnChain({ rps: 1e6 })
  putBack = useRequest(async (url, init) => {
    // Only the part after the base address is kept for the main network, and the second service's
    // requests begin with `jungle`, so a test can tell the two apart by path.
    const path = url.replace(`${hosts.explorer}/v1/bsv/main`, '').replace(hosts.jungleBus, 'jungle')
    const body = init?.body ? JSON.parse(String(init.body)) : {}
    asked.push({ path, body })
    const said = answer(path, body)
    if (said === undefined || typeof said === 'number') return new Response('no', { status: said ?? 404 })
    // Strings are sent as they are, so a test can reply with plain text or with something that
    // isn't JSON.
    return new Response(typeof said === 'string' ? said : JSON.stringify(said))
  })
})
afterEach(() => putBack())

const TXID = 'ab'.repeat(32)
const OTHER = 'cd'.repeat(32)
const RAW = `01000000${'00'.repeat(6)}`
/**
 * Computed from `RAW`, so `RAW` passes a check against this id and fails one against `TXID`.
 */
const RAW_ID = txidOf(RAW)
const coin = (tx_hash = TXID, value = 1) => ({ tx_hash, tx_pos: 0, value, height: 1 })
const names = (count: number) => Array.from({ length: count }, (_, i) => `a${i}`)
/**
 * The rows come back reversed, which shows whether the client restores the order. They have no
 * amounts, and a missing amount reads as 0.
 */
const rowsOf = (_: string, { addresses = [] }: Body) => addresses.map((address) => ({ address })).reverse()
const nothing = { confirmed: 0, unconfirmed: 0 }

// Without a wallet kept apart, 45 addresses make parts of 20, 20 and 5, and rows stay in the order
// of the answers, so `a19` comes first. With five addresses kept apart, 30 make parts of 5, 20 and
// 5. Grouping may change the order, so the rows are then sorted back.
test('addresses are asked about twenty at a time, and those of a wallet kept apart on their own', async () => {
  answer = rowsOf
  expect((await woc.balances(names(45))).slice(0, 2)).toMatchObject([
    { address: 'a19', balance: nothing },
    { address: 'a18' },
  ])
  woc.apart = () => new Map(names(5).map((address) => [address, 'pocket']))
  expect((await woc.balances(names(30))).map((row) => row.address)).toEqual(names(30))
  // Each part is asked about twice, for confirmed and unconfirmed balances. Counting one kind
  // gives one entry per part.
  const waiting = asked.filter(({ path }) => path.includes('unconfirmed'))
  expect(waiting.map(({ body }) => body.addresses?.length)).toEqual([20, 20, 5, 5, 20, 5])
})

test('transactions found at an address kept apart are asked about on their own, too', async () => {
  woc.apart = () => new Map([['a0', 'pocket']])
  // The id is in capitals here and in small letters in the later question, so the link to the
  // wallet must not depend on case. The entry that is no txid is dropped.
  const result = [{ tx_hash: TXID.toUpperCase(), height: 3 }, { tx_hash: 'junk' }]
  answer = () => [{ address: 'a0', confirmed: { result }, unconfirmed: { result: null } }]
  expect((await woc.history(['a0']))[0]?.history).toHaveLength(1)
  answer = () => []
  await woc.rawTxsBulk([TXID, OTHER])
  // The first request was for the history. After it, the learned transaction and the other one
  // must not share a request.
  expect(asked.slice(1).map(({ body }) => body.txids)).toEqual([[TXID], [OTHER]])
})

// Unconfirmed entries come before mined ones. If either list has an error, the address gets that
// error, while an empty error text counts as none.
test('a history combines the confirmed and the unconfirmed list, or is asked for in the older way if the explorer lacks them', async () => {
  const mined = { tx_hash: TXID, height: 7 }
  const waiting = { tx_hash: OTHER }
  answer = () => [
    { address: 'a', confirmed: { result: [mined], error: '' }, unconfirmed: { result: [waiting], error: '' } },
    { address: 'b', confirmed: { result: [], error: '' }, unconfirmed: { error: 'try later' } },
  ]
  expect(await woc.history(['a', 'b'])).toEqual([
    { address: 'a', history: [waiting, mined] },
    { address: 'b', history: [], error: 'try later' },
  ])
  // Any other path now gives a 404, which makes the client turn to the older request.
  answer = (path) => (path === '/addresses/history' ? [{ address: 'a', history: [mined] }] : undefined)
  expect(await woc.history(['a'])).toEqual([{ address: 'a', history: [mined] }])
})

test('if some balances cannot be read, the others are still returned', async () => {
  answer = (path, body) => (body.addresses?.includes('a0') ? 500 : rowsOf(path, body))
  const { rows, failed, error } = await woc.balancesEach(names(25))
  // The first part holds `a0` and fails as a whole, so its 20 addresses are unread while the other
  // 5 are returned. The final `no` is the body of the replaced reply.
  expect([rows.length, failed, error]).toEqual([5, names(20), 'WhatsOnChain 500 on /addresses/confirmed/balance: no'])
  await expect(woc.balances(names(25))).rejects.toThrow('WhatsOnChain 500')
})

// A missing row must not read as a balance of 0, or money would seem to be gone. `a2` is missing
// from the unconfirmed answer only and `a3` from both; both are unread.
test('an address that an answer leaves out, or has an error for, is unread, not empty', async () => {
  answer = (path) => [
    { address: 'a0' },
    { address: 'a1', error: 'busy' },
    ...(/unc/.test(path) ? [] : [{ address: 'a2' }]),
  ]
  const { rows, failed } = await woc.balancesEach(names(4))
  expect([rows.map(({ address }) => address), failed]).toEqual([['a0'], ['a1', 'a2', 'a3']])
  expect((await woc.pendingBalances(names(2))).map(({ address }) => address)).toEqual(['a0'])
})

// Each page brings one coin of value 1 and names a further page, so the list never ends by itself.
// A known balance of 100 is covered after 100 pages; 301 is still not covered at page 300, where
// reading stops. Without a known balance it stops at 60.
test.each([
  ['missing coins', 301, 300],
  ['all coins found', 100, 100],
  ['an unknown balance', undefined, 60],
])('a long list is read on while coins are missing: %s', async (_, known, pages) => {
  answer = () => ({ result: [coin()], nextPageToken: 'more/' })
  const told: number[] = []
  const list = await woc.unspentAll('a', 'now', known, (rows) => {
    told.push(rows)
    // Progress is only reported, so an error thrown by the listener must not stop the reading.
    throw new Error('a broken screen')
  })
  expect(list).toMatchObject({ pages, capped: true, error: '' })
  expect([list.result.length, told.length]).toEqual([pages, pages])
  // The token is escaped before it goes into the query, as it may contain characters such as a
  // slash.
  expect(asked[1]?.path).toBe('/address/a/unspent/all?token=more%2F')
})

test('a list of coins that the explorer does not have counts as empty, and a broken one fails', async () => {
  // The slash before `confirmed` matters: without it, the unconfirmed path would match, too.
  answer = (path) => (path.includes('/confirmed/') ? { result: [coin()] } : undefined)
  expect(await woc.unspentSplit('a')).toEqual({ result: [{ ...coin(), status: 'confirmed' }], pages: 1 })
  answer = () => [coin()]
  expect(await woc.scriptUnspent(TXID)).toEqual([coin()])
  answer = () => ({ error: 'too many' })
  await expect(woc.scriptUnspent(TXID)).rejects.toThrow('WhatsOnChain: too many')
  await expect(woc.balanceNow('a')).rejects.toThrow('WhatsOnChain: too many')
})

// Confirmed and unconfirmed coins are joined, which gives two for `whole`. An address with a
// further page gets no coins at all rather than some of them, one without a row is marked as not
// whole, and a row nobody asked for is ignored.
test('a short list of coins only counts if it is complete', async () => {
  answer = (path) => [
    { address: 'whole', result: path.includes('unconfirmed') ? [coin(OTHER)] : [coin()] },
    { address: 'longer', result: [coin()], nextPageToken: 'x' },
    { address: 'unasked', result: [coin()] },
  ]
  const found = await woc.unspentFew(['whole', 'longer', 'absent'])
  expect([...found].map(([address, { result, whole }]) => [address, result.length, whole])).toEqual([
    ['whole', 2, true],
    ['longer', 0, false],
    ['absent', 0, false],
  ])
})

// The `later` question joins the waiting `soon` one, but the last has no lane given and is more
// urgent, so it sends its own request. The call after that is answered from what the client has
// kept, which leaves the total at two.
test('questions for one transaction share a request, unless a more urgent one comes', async () => {
  answer = () => `"${RAW}"`
  const all = [woc.rawTx(RAW_ID, 'soon'), woc.rawTx(RAW_ID, 'soon'), woc.rawTx(RAW_ID, 'later'), woc.rawTx(RAW_ID)]
  expect(await Promise.all(all)).toEqual(Array(4).fill(RAW))
  await woc.rawTx(RAW_ID)
  expect(asked).toHaveLength(2)
})

test('a transaction that the explorer lacks comes from JungleBus, if it is the right one', async () => {
  const jungle = { transaction: toBase64(fromHex(RAW)), block_height: 7, block_time: 9 }
  answer = (path) => (path.startsWith('jungle') ? jungle : undefined)
  expect(await woc.rawTx(RAW_ID)).toBe(RAW)
  await expect(woc.rawTx(TXID)).rejects.toMatchObject({ code: 'not-found' })
  // Without this, the client would still hold the transaction from the first call, and the check
  // of `hasTx` below would prove nothing about the second way of loading.
  woc.forgetTx(RAW_ID)
  expect(await woc.rawTxsJungle([RAW_ID, RAW_ID, TXID, 'x'])).toEqual(new Map([[RAW_ID, { height: 7, time: 9 }]]))
  expect([woc.hasTx(RAW_ID), woc.hasTx(TXID)]).toEqual([true, false])
  // The second service would still reply with the right transaction, so the failure shows that it
  // isn't used for the test network.
  await expect(new WhatsOnChain({ network: 'test' }).rawTx(RAW_ID)).rejects.toThrow()
})

// The bulk answer even names the wanted id, but the bytes hash to another one. What counts is the
// id computed from the bytes, and nothing is kept under the wrong id.
test('another transaction than the one asked for is not taken', async () => {
  answer = (path) => {
    if (path.startsWith('jungle')) return undefined
    return path === '/txs/hex' ? [{ txid: TXID, hex: RAW }] : RAW
  }
  await woc.rawTxsBulk([TXID])
  expect(woc.hasTx(TXID)).toBe(false)
  await expect(woc.rawTx(TXID)).rejects.toMatchObject({ code: 'damaged' })
  expect(woc.hasTx(TXID)).toBe(false)
})

// Each row gives the reply, then what the explorer's check and the second service's check make of
// it. Only a 404 means no. For an unclear reply the first returns null and the second throws, so
// the last column then holds the error's message.
test.each([
  [undefined, false, false],
  [500, null, 'JungleBus answered 500.'],
  [{ txid: TXID, id: TXID }, true, true],
  // Neither answer may count as a yes: a user who is told that a payment went out won't send it again.
  [{}, null, 'JungleBus answered 200.'],
  ['<html>Back soon</html>', null, 'JungleBus answered 200.'],
])('the answer %s about a transaction means that the network has it: %s', async (said, known, jungle) => {
  answer = () => said
  expect(await woc.txKnown(TXID)).toBe(known)
  expect(await jungleBusHas(TXID).catch((error) => error.message)).toBe(jungle)
})

test('a page of history asks for 1 to 1000 rows', async () => {
  answer = () => ({})
  for (const limit of [5000, 0]) await woc.addressHistoryPage('a', null, limit)
  expect(asked.map(({ path }) => path.split('?')[1])).toEqual(['limit=1000', 'limit=1'])
})

// The empty list next to the error would otherwise make an address with money look unused.
test('an error that comes in place of a history is not taken for an empty one', async () => {
  answer = () => ({ result: [], error: 'index is behind' })
  await expect(woc.addressHistoryPage('a')).rejects.toThrow('index is behind')
  await expect(woc.addressUnconfirmed('a')).rejects.toThrow('index is behind')
})

// The reply may be a JSON string or plain text with a line break, and both must give the bare id.
// The id is taken from the reply, as `00` doesn't hash to it.
test.each([`"${TXID}"`, `${TXID}\n`])('a payment that the explorer took is reported as taken: %s', async (said) => {
  answer = () => said
  expect(await woc.broadcast('00')).toBe(TXID)
})
