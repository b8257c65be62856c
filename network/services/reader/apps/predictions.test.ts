/*
 * Runs the betting client against a network opened in this process, from asking a question through
 * placing bets to settling it. All tests share that network, but each starts with cleared local
 * storage and a new question asked by 'zero'. A test acts as different people by swapping the
 * facade's wallet, then reads the question back to see what reached the pot. Several tests make
 * the reader or the wallet misbehave and expect the client to refuse the bet or to repeat it
 * exactly. Whatever they change on the shared network has to be put back for the next test.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { readQuestion, readQuestions } from '#apps/predictions/questions.ts'
import siteBet from '#apps/predictions/site-bet.ts'
import { askQuestion, placeBet, settleQuestion } from '#apps/predictions/wagers.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { type Network, openNetwork } from '../../../open.ts'

let network: Network
/** Each test has a question of its own. */
let txid: string
/**
 * The chain keeps the questions of earlier tests, so the counter gives each new one a text of its
 * own.
 */
let asked = 0
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  // The index is the number that the person holds, so these three get #0, #1 and #2, the seats of
  // the arbiters. The reader also needs their public keys, because arbiterKeys leaves out a holder
  // whose key is unknown.
  for (const [number, name] of ['zero', 'one', 'two'].entries()) {
    const { address, pub } = person(name)
    network.numbers.set(address, [number])
    network.reader.keys.set(address, pub)
  }
})
afterAll(() => network.close())
beforeEach(async () => {
  localStorage.clear()
  be('zero')
  txid = await askQuestion(`Will it rain on day ${++asked}?`, unixNow() + 3600)
})

const be = (name: string) => fakeFacade({ wallet: walletOf(network, person(name)) })

test('the odds follow the money in the pot, and a bet has a minimum', async () => {
  be('ann')
  await placeBet(txid, 'yes', 3000)
  be('bob')
  await placeBet(txid, 'no', 1000)
  // 3,000 of 4,000 is on yes, which makes 75 percent.
  expect(await readQuestion(txid)).toMatchObject({ total: 4000, yesPct: 75, open: true, bets: { length: 2 } })
  // One satoshi below the minimum.
  await expect(placeBet(txid, 'no', 999)).rejects.toThrow('at least 1,000')
})

test('a bet whose answer was lost is repeated with the same payment, unless another user makes it', async () => {
  const sent: unknown[] = []
  const own = walletOf(network, person('ann'))
  const facade = be('ann')
  facade.set({
    wallet: {
      payScripts: (outputs) => {
        sent.push(outputs)
        // Only the first payment fails, and in a way that leaves open whether it went through.
        // Later ones go to ann's real wallet.
        if (sent.length === 1) throw new Failure('outcome-unknown', 'No answer.')
        return typeof own.payScripts === 'function' ? own.payScripts(outputs) : new Error('no')
      },
    },
  })
  await expect(placeBet(txid, 'yes', 2000)).rejects.toThrow('No answer.')
  await placeBet(txid, 'yes', 2000)
  // Equal outputs show that the client repeated the first payment and did not make up a second
  // bet.
  expect(sent[1]).toEqual(sent[0])

  // If somebody else opens their wallet after a lost answer, they bet in their own name.
  sent.length = 0
  await expect(placeBet(txid, 'no', 2000)).rejects.toThrow('No answer.')
  const { signRecord, signer } = walletOf(network, person('bob'))
  // Only the signing changes to bob. Payments still pass through the recording wallet, so sent[1]
  // is his.
  facade.set({ wallet: { signRecord, signer } })
  await placeBet(txid, 'no', 2000)
  // The record holds the public key as text, so the script contains the hex of that text.
  expect(JSON.stringify(sent[1])).toContain(toHex(utf8(person('bob').pub)))
})

test('no bet is placed if the reader names other arbiters, and two arbiters can settle a question', async () => {
  be('bob')
  await placeBet(txid, 'no', 1000)
  // The reader now sends a pot script made for another txid, which differs from the one that
  // belongs to this question.
  network.apps.predictions.lies = true
  be('ann')
  await expect(placeBet(txid, 'yes', 5000)).rejects.toThrow('does not match its question')
  network.apps.predictions.lies = false
  // The reader is honest again, but the text that the bettor is said to have read is not that of
  // the question.
  await expect(placeBet(txid, 'yes', 5000, 'Will it stay dry?')).rejects.toThrow('does not match its question')
  const question = await readQuestion(txid)
  // Only bob's bet is in the pot, so neither refused bet was paid.
  expect(question.total).toBe(1000)

  // Two of the three arbiters are enough, so 'one' is never asked.
  for (const name of ['zero', 'two']) {
    be(name)
    await settleQuestion(question, 'no')
  }
  const settled = (await readQuestions()).find((one) => one.txid === txid)
  // The hour is not over yet, so the question is closed by its outcome and not by the clock.
  expect(settled).toMatchObject({ outcome: 'no', open: false })
  await expect(placeBet(txid, 'yes', 5000)).rejects.toThrow('is over')
})

test('the same bet more than a day after a lost answer is a new bet', async () => {
  be('zero')
  // The usual question closes after an hour. This one has to be open still at the last attempt.
  const long = await askQuestion('Will it snow?', unixNow() + 7 * 86_400)
  // This wallet returns the failure where the earlier one threw it. The bet is rejected either
  // way.
  const payScripts = vi.fn((_: unknown) => new Failure('outcome-unknown', 'No answer.'))
  be('ann').set({ wallet: { payScripts } })
  const bet = () => expect(placeBet(long, 'yes', 2000)).rejects.toThrow('No answer.')
  // Only Date is faked, so real timers keep working for the requests.
  vi.useFakeTimers({ toFake: ['Date'] })
  // The steps add up: the attempts are made at 0, 23 and 25 hours. The second falls within a day
  // of the first, the third does not.
  for (const hours of [0, 23, 2]) {
    vi.setSystemTime(Date.now() + hours * 3_600_000)
    await bet()
  }
  vi.useRealTimers()
  const [first, soon, late] = payScripts.mock.calls.map(([outputs]) => outputs)
  expect(soon).toEqual(first)
  expect(late).not.toEqual(first)
})

test('a site cannot bet for its user on another question than the one that they read', async () => {
  be('ann')
  // Changes the question's text in every answer, so the client first reads something that is not
  // on the chain.
  const putBack = answerRequests(async (url, init) => {
    const text = await (await fetch(url, init)).text()
    return new Response(text.replaceAll('Will it rain', 'Will it stay dry'))
  })
  // The true answers come back at the moment the user is asked. What they agreed to then differs
  // from what the client reads when it places the bet.
  const ask = vi.fn(async (_: { detail?: unknown }) => {
    putBack()
    return true
  })
  const page = {
    name: '"Shop"',
    address: `${txid}_0`,
    proven: true,
    ask,
    tell() {},
    gone: new AbortController().signal,
  }
  await expect(siteBet.answer({ question: txid, side: 'yes', sats: 5000 }, page)).rejects.toThrow('does not match')
  // Makes sure that the user really was shown the changed text, or the refusal would prove
  // nothing.
  expect(ask.mock.calls[0]?.[0].detail).toContain('Will it stay dry')
  expect((await readQuestion(txid)).total).toBe(0)
})
