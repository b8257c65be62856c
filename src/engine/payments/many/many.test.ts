/*
 * Exercises payMany, clicks and sendPatiently against one network that all tests share, mostly by
 * breaking something at a chosen moment. A test either sets a fault on a service, steps in front
 * of requests with useRequest, or wraps the wallet's broadcastTx so that the trouble starts once
 * the coins have been made. Afterwards it compares what payees got with what the results claim,
 * and often what the wallet books with what the ledger holds. Restarts are played by exporting a
 * wallet in the middle of a run and opening a second one from that data.
 */
import { Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../../network/open.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { openWallet } from '../../open-wallet.ts'
import {
  fund,
  heldBy,
  inWallet,
  onLedger,
  openChain,
  paidTo,
  stranger,
  twoInOne,
  walletWith,
} from '../on-chain.testing.ts'
import { clickOutput, clickWord } from './click-record.ts'
import { sendPatiently } from './one-coin-payment.ts'
import type { ManyOptions } from './pay-many.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// The network outlives each test, so a fault or a fake clock that stayed on would break the tests
// after it.
afterEach(() => {
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader']) network.fault(name, null)
  vi.useRealTimers()
})

const lockTo = (address: string): string => toHex(network.main.lockOf(address))
/**
 * Transaction ids differ from run to run, so a success becomes 'sent'. A failure stays whole, so
 * that its error can be compared.
 */
const outcomes = (results: object[]) => results.map((result) => ('txid' in result ? 'sent' : result))

test.each<[string, ManyOptions]>([
  ['one by one', {}],
  ['without change', { noChange: true, arcFirst: true }],
  ['in batches', { noChange: true, arcFirst: true, batchArc: true }],
])('many payments at once all arrive: %s', async (_, options) => {
  const wallet = await walletWith(network, 100_000)
  const payees = await Promise.all(Array.from({ length: 12 }, stranger))
  // The amounts run from 100 to 111, so a payment that lands with the wrong payee or in the wrong
  // place shows up.
  const payments = payees.map((to, i) => [{ lockingScript: lockTo(to), satoshis: 100 + i }])
  const said: string[] = []
  const paying = wallet.payMany(payments, { ...options, onProgress: (progress) => said.push(progress.said) })
  // Read the chain and make another payment while the many payments are being made.
  const other = await stranger()
  // The first message is about splitting, so the second one means that the run has gone past it.
  // Refreshing in between checks that reading the chain does not upset coins that are in use.
  while (said.length < 2) await wallet.refresh()
  const swept = await wallet.send({ to: other, sweep: true })
  const { results, split, fee } = await paying

  expect(outcomes(results)).toEqual(payees.map(() => 'sent'))
  expect(payees.map((to) => paidTo(network, to))).toEqual(payees.map((_, i) => 100 + i))
  // Results must stand in the order of the payments: the transaction at place i pays 100 + i in
  // its first output.
  for (const [i, result] of results.entries())
    if ('rawTx' in result) expect(readTxHex(result.rawTx).outputs[0]?.sats).toBe(100 + i)
  expect(said[0]).toBe('Splitting coins for 12 transactions')
  expect(said.at(-1)).toBe('Sent 12 of 12')
  // The payments take 1,266 satoshis and their fees out of 100,000, so the sweep must still find
  // more than 90,000 before its own fee.
  expect(paidTo(network, other)).toBeGreaterThan(90_000 - swept.fee)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // A reservation that is not released would keep its coin from every later payment.
  expect(wallet.busyCoins.size).toBe(0)
  expect(split).toMatch(/^[0-9a-f]{64}$/)
  expect(fee).toBeGreaterThan(12 * 15)
})

test('a single payment is sent without making coins first, and an empty list pays nothing', async () => {
  const wallet = await walletWith(network, 10_000)
  const to = await stranger()
  // One payment has nothing to wait for, so no splitting transaction is made and `split` is null.
  const { results, split } = await wallet.payMany([[{ lockingScript: lockTo(to), satoshis: 700 }]])
  expect([outcomes(results), split, paidTo(network, to)]).toEqual([['sent'], null, 700])
  expect(await wallet.payMany([])).toEqual({ results: [], fee: 0, split: null })
  await expect(wallet.payMany([[], []])).rejects.toThrow('A payment with nothing in it.')
})

test('a payment that fails does not stop the others, and its coin comes back', async () => {
  const wallet = await walletWith(network, 100_000)
  const to = await stranger()
  // Miners take no plain output of 0 satoshis.
  const payments = [700, 0, 800].map((satoshis) => [{ lockingScript: lockTo(to), satoshis }])
  const { results } = await wallet.payMany(payments)
  // The failed payment keeps its place between the other two, and only 700 + 800 = 1,500 satoshis
  // arrive.
  expect(outcomes(results)).toEqual(['sent', { error: expect.stringContaining('dust') }, 'sent'])
  expect(paidTo(network, to)).toBe(1_500)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('payments that were cut short when the app ended are made once each, even if the user repeats them', async () => {
  const wallet = await walletWith(network, 100_000)
  const once = await stranger()
  const twice = await stranger()
  // Two of the payments are exactly alike on purpose: a repeat must not take them for one and the
  // same.
  const payments = [once, twice, twice].map((to) => [{ lockingScript: lockTo(to), satoshis: 1_000 }])
  const paid = () => [paidTo(network, once), paidTo(network, twice)]
  let handedOver = 0
  let end = () => {}
  // The app ends after it has sent two transactions: the one that makes the coins, and the first payment.
  const gone = new Promise<void>((resolve) => {
    end = useRequest((url, init) => {
      // Only requests to ARC are counted, because the others leave the condition before the
      // counter. The third one gets no answer at all, which holds the run at that point.
      if (!url.startsWith(hosts.arc) || ++handedOver < 3) return fetch(url, init)
      resolve()
      return new Promise(() => {})
    })
  })
  // This promise never settles, so it is not awaited. With a concurrency of 1, the second request
  // to ARC is sure to be the first payment and nothing else.
  void wallet.payMany(payments, { concurrency: 1, arcFirst: true })
  await gone
  end()
  wallet.snapshot()
  // Going through text makes sure that the next wallet knows only what a saved file can hold.
  const file = JSON.stringify(wallet.export())
  network.main.mine()

  const again = new MasterWallet(JSON.parse(file))
  await again.refresh()
  // All three are listed, also the first one, which had already left.
  expect(again.state().cutShort?.map(({ sent }) => sent)).toEqual([1_000, 1_000, 1_000])
  expect(outcomes((await again.payMany(payments)).results)).toEqual(['sent', 'sent', 'sent'])
  // The first payment is not made a second time, while both of the equal ones are: 1,000 and 2 ×
  // 1,000.
  expect(paid()).toEqual([1_000, 2_000])
  expect(again.state().cutShort).toBeUndefined()
  await again.refresh()
  expect(inWallet(again)).toEqual(onLedger(network, again))
  // Nothing is cut short any more, so the same list now counts as a new order, and both sums
  // double.
  await again.payMany(payments)
  expect(paid()).toEqual([2_000, 4_000])
})

test('a new payment does not take the coins of those that are repeated with it', async () => {
  // The three payments need 3,400 of the 4,600 satoshis, plus fees. With so little to spare, a new
  // payment that took a coin made for an old one could leave that one unpaid.
  const wallet = await walletWith(network, 3_000, 800, 800)
  const payees = await Promise.all([stranger(), stranger(), stranger()])
  const amounts = [1_000, 1_000, 1_400]
  const payments = payees.map((to, i) => [{ lockingScript: lockTo(to), satoshis: amounts[i] ?? 0 }])
  let handedOver = 0
  let end = () => {}
  // The app ends when it has only sent the transaction that makes the coins.
  const gone = new Promise<void>((resolve) => {
    end = useRequest((url, init) => {
      if (!url.startsWith(hosts.arc) || ++handedOver < 2) return fetch(url, init)
      resolve()
      return new Promise(() => {})
    })
  })
  // Only the first two payments are started here, so the third is new when the whole list is paid
  // below.
  void wallet.payMany(payments.slice(0, 2), { arcFirst: true })
  await gone
  end()
  const again = await openWallet(structuredClone(wallet.export()))
  await again.refresh()
  expect(outcomes((await again.payMany(payments)).results)).toEqual(['sent', 'sent', 'sent'])
  expect(payees.map((to) => paidTo(network, to))).toEqual(amounts)
})

test('if the wallet is locked after the coins were made, no payment leaves', async () => {
  const wallet = await walletWith(network, 100_000)
  const to = await stranger()
  // Taken off the wallet like this, the method loses its `this`, so it is called with the wallet
  // below.
  const { broadcastTx } = wallet
  wallet.broadcastTx = async (tx) => {
    const txid = await broadcastTx.call(wallet, tx)
    wallet.end()
    return txid
  }
  const payments = [1_000, 2_000].map((satoshis) => [{ lockingScript: lockTo(to), satoshis }])
  // No payment had started, so the whole call rejects instead of giving a result for each payment.
  await expect(wallet.payMany(payments)).rejects.toThrow('The wallet is locked.')
  expect(paidTo(network, to)).toBe(0)
})

test.each([false, true])(
  'if the wallet is locked in the middle of many payments, the rest does not leave (in batches: %s)',
  async (batchArc) => {
    const wallet = await walletWith(network, 400_000)
    const to = await stranger()
    const payments = Array.from({ length: 350 }, () => [{ lockingScript: lockTo(to), satoshis: 100 }])
    let handedOver = 0
    let questions = 0
    const restore = useRequest((url, init) => {
      // The first request sends the transaction that makes the coins.
      if (url.startsWith(hosts.arc) && ++handedOver === 2) wallet.end()
      if (wallet.ended && url.startsWith(hosts.explorer)) questions++
      return fetch(url, init)
    })
    wallet.door = 1
    const { results } = await wallet.payMany(payments, { arcFirst: true, batchArc })
    restore()
    const sent = outcomes(results).filter((outcome) => outcome === 'sent')
    // Whatever was cut off, the results must match the chain: 100 satoshis for each payment that
    // is called sent, and none for the rest.
    expect(paidTo(network, to)).toBe(sent.length * 100)
    expect(sent.length).toBeLessThanOrEqual(batchArc ? 200 : 4)
    // The explorer only answers a few questions per second, and the wallet that is opened next needs those answers.
    expect(questions).toBeLessThan(5)
  },
)

test('a payment that every service refuses counts as refused, even if they say "already"', async () => {
  const wallet = await walletWith(network, 100_000)
  const payees = await Promise.all([stranger(), stranger()])
  // Services also say "already" about a transaction they have. This text has the word in a plain
  // refusal, which must not pass for success.
  const refuse = { status: 400, text: 'policy: this address has already received its quota' }
  // Only the transaction that makes the coins is taken. After that, the services refuse every payment.
  const broadcastTx = wallet.broadcastTx.bind(wallet)
  wallet.broadcastTx = async (tx) => {
    const txid = await broadcastTx.call(wallet, tx)
    for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, { refuse })
    // Only sending is refused here, so the explorer still answers questions about the chain.
    network.fault('explorer', { refuse, only: '/tx/raw' })
    return txid
  }
  const payments = payees.map((to) => [{ lockingScript: lockTo(to), satoshis: 1_000 }])
  const { results } = await wallet.payMany(payments)
  expect(outcomes(results)).toEqual(payees.map(() => ({ error: expect.stringContaining('already received') })))
  expect(payees.map((to) => paidTo(network, to))).toEqual([0, 0])
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader']) network.fault(name, null)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

/**
 * Answers a batch with one entry for each transaction in it, all of them waiting for a parent.
 */
const orphans = (body: unknown) =>
  JSON.parse(String(body)).map(() => ({ txid: 'a'.repeat(64), txStatus: 'SEEN_IN_ORPHAN_MEMPOOL' }))

test.each([
  ['whose answer was lost', false],
  ['that miners keep until they hear of their coins', true],
])('payments %s do not count as refused just because they conflict with themselves', async (_, areOrphans) => {
  const wallet = await walletWith(network, 100_000)
  const { woc } = wallet
  const { txKnown } = woc
  const payees = await Promise.all([stranger(), stranger()])
  const payments = payees.map((to) => [{ lockingScript: lockTo(to), satoshis: 1_000 }])
  // This makes ARC get the next batch first.
  wallet.door = 1
  let end = () => {}
  // The transaction that makes the coins is taken as usual. The trouble begins after that.
  const broadcastTx = wallet.broadcastTx.bind(wallet)
  wallet.broadcastTx = async (tx) => {
    const txid = await broadcastTx.call(wallet, tx)
    for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
    // With the explorer knowing nothing, no answer can settle whether the payments arrived.
    woc.txKnown = async () => null
    end = useRequest(async (url, init) => {
      // The batch went to /v1/txs before. When its payments are sent again one by one, they clash
      // with their own first copies, and that says nothing about whether they are out.
      if (url === `${hosts.arc}/v1/tx`) return Response.json({ detail: 'txn-mempool-conflict' }, { status: 409 })
      const answer = await fetch(url, init)
      return areOrphans && url === `${hosts.arc}/v1/txs` ? Response.json(orphans(init?.body)) : answer
    })
    if (!areOrphans) network.fault('arc', { loseAnswer: true })
    return txid
  }
  const { results } = await wallet.payMany(payments, { arcFirst: true, batchArc: true })
  end()
  expect(results).toEqual(payees.map(() => ({ error: expect.stringContaining('may have gone out'), mayBeOut: true })))

  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, null)
  Object.assign(woc, { txKnown })
  // Paying the same list again must not pay twice: each payee ends with 1,000 satoshis, not 2,000.
  expect(outcomes((await wallet.payMany(payments)).results)).toEqual(['sent', 'sent'])
  expect(payees.map((to) => paidTo(network, to))).toEqual([1_000, 1_000])
})

test('payments that went out after all are booked by the next start, if the app ends before they are saved', async () => {
  const wallet = await walletWith(network, 100_000)
  const payees = await Promise.all([stranger(), stranger()])
  const payments = payees.map((to) => [{ lockingScript: lockTo(to), satoshis: 1_000 }])
  let handedOver = 0
  // The miners take all transactions, but only the answer for the one that makes the coins arrives. Then the app ends.
  const end = useRequest(async (url, init) => {
    // The request is passed on before its answer is held back, so the payments do reach the
    // miners.
    const answer = await fetch(url, init)
    return url.startsWith(hosts.arc) && ++handedOver > 1 ? new Promise(() => {}) : answer
  })
  void wallet.payMany(payments, { arcFirst: true })
  // The run hangs without its answers, so the test watches the chain for the payments instead.
  await expect.poll(() => payees.map((to) => paidTo(network, to))).toEqual([1_000, 1_000])
  end()
  const file = structuredClone(wallet.export())

  // Eleven minutes pass for the wallets opened below. Only Date is faked, because real timers must
  // go on for requests and waits to finish.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  const { results } = await (await openWallet(structuredClone(file))).payMany(payments)
  // The payments are reported as already gone instead of being made a second time.
  expect(results).toEqual(payees.map(() => ({ error: expect.stringContaining('went out after all') })))
  // Opening the file is enough to book them: this wallet never calls payMany.
  expect(inWallet(await openWallet(file))).toEqual(onLedger(network, wallet))
})

test.each([
  ['a lost answer', new TypeError('fetch failed')],
  ['a miner kept the payment until its coin comes', new Failure('refused', 'Missing inputs')],
])('a refusal after %s does not say that nothing went out', async (_, first) => {
  const wallet = await walletWith(network)
  wallet.woc.txKnown = async () => null
  // The first answer leaves it open whether the payment is out, and sendPatiently keeps that in
  // mind over later tries. So the conflict that may follow cannot turn the outcome into a plain
  // refusal.
  const answers = [first, new Failure('refused', 'txn-mempool-conflict')]
  const send = async () => {
    throw answers.shift()
  }
  const sending = sendPatiently(wallet, new Transaction(), send, { tries: 3, waitMs: 0 })
  await expect(sending).rejects.toMatchObject({ code: 'outcome-unknown' })
})

test('clicks are paid from coins made for them', async () => {
  const wallet = await walletWith(network, 200_000)
  const house = await stranger()
  // Only the first tip counts. 11 satoshis is over the limit of 10, and 'nobody' is not an
  // address. So 25 coins bring 25 × 10 = 250.
  const tips = [
    { address: house, sats: 10 },
    { address: house, sats: 11 },
    { address: 'nobody', sats: 5 },
  ]
  // The character without width turns into a space, and double spaces shrink to one, which gives
  // "to the moon". Numbering starts at 7.
  const first = await wallet.clicks(' to\u200bthe  moon ', 5, 7, tips)
  expect(first).toMatchObject({ failed: 0, tipped: 250, left: 20 })
  expect(paidTo(network, house)).toBe(250)
  const { outputs } = readTxHex(first.raws[0] ?? '')
  const record = Buffer.from(outputs[0]?.script ?? '', 'hex').toString()
  expect(record).toContain('"p":"morvik-blast","m":"to the moon","i":7,')

  // The 20 clicks use up exactly the coins that were left, so none are made and no tip is paid.
  const again = await wallet.clicks('moon', 20, 1, tips)
  expect(again).toMatchObject({ failed: 0, tipped: 0, left: 0 })
  expect(again.txids).toHaveLength(20)
  expect(paidTo(network, house)).toBe(250)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))

  // "Everything" includes the coins that wait for the next clicks.
  expect((await wallet.clicks('moon', 1)).left).toBeGreaterThan(0)
  await wallet.send({ to: house, sweep: true })
  expect(inWallet(wallet)).toEqual({})

  // But a sweep leaves out coins that are being clicked with: otherwise both would spend the same coins.
  await fund(network, wallet, 100_000)
  const run = wallet.clicks('moon', 5)
  // The sweep must start only after the run has reserved its coins, or it could take them first.
  await vi.waitUntil(() => wallet.busyCoins.size > 0, { interval: 1 })
  expect((await wallet.send({ to: house, sweep: true })).satoshisSent).toBeGreaterThan(90_000)
  expect((await run).failed).toBe(0)
})

test('a batch takes the other route if the first one fails, and its payments go one by one if both fail', async () => {
  const wallet = await walletWith(network, 100_000)
  network.fault('arc', { refuse: { status: 503 }, only: '/v1/txs' })
  expect(await wallet.clicks('a', 3)).toMatchObject({ failed: 0 })
  // ARC still refuses batches here, so now neither route takes one, and single sends to ARC are
  // what is left.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  expect(await wallet.clicks('b', 3)).toMatchObject({ failed: 0 })
  // This time ARC loses its answer to the batch, and the clicks still must not count as failed
  // when they are sent again.
  network.fault('arc', { loseAnswer: true, only: '/v1/txs' })
  expect(await wallet.clicks('c', 3)).toMatchObject({ failed: 0 })
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

// Invisible characters become spaces before spaces are joined and trimmed. So a word of nothing
// else ends up empty, and a long one is cut to 40 characters.
test.each([
  ['  a\u0000b  ', 'a b'],
  ['x'.repeat(50), 'x'.repeat(40)],
  ['\u200b\u2060', ''],
])('the word %j of a click is written as %j', (text, word) => expect(clickWord(text)).toBe(word))

test('a click needs a word', () => expect(() => clickOutput('\u200b', 1, 1)).toThrow('Pick a word first.'))

test('clicks are paid by the wallet that was open at the start, even if the user switches to another one', async () => {
  const { wallet, other } = await twoInOne(network)
  const run = wallet.clicks('tea', 3)
  // The switch comes while the run is still under way, so coins and keys must not be looked up in
  // the newly chosen wallet.
  wallet.setIdentitySource(other)
  expect((await run).txids).toHaveLength(3)
  // The other wallet still has its one coin of 100,000 satoshis, so it paid neither clicks nor
  // fees.
  expect(heldBy(wallet, other)).toEqual([100_000])
})
