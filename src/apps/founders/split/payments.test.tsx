/*
 * Tests how a payment survives lost answers, repeated presses, reloads and a full device without
 * being made twice. A fake wallet records each amount it is asked to send and takes its outcome
 * from `answers`, while `answerRequests` stands in for the chain lookup. The stores `unwritten`
 * and `sentToTwo` are shared by the whole module, so they are emptied before each test. Some tests
 * call the payment functions directly, others render `PayForm` or `Moves` and change the store
 * under them.
 */
import { Transaction } from '@bsv/sdk'
import { act, fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { phone, usePhone as putPhone } from '#phone/phone.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { PayForm } from './forms/pay-form.tsx'
import { Moves } from './moves.tsx'
import { forgetShown, forgetTurnedDown, payFounder, sentToTwo, unwritten } from './payments.ts'
import { sampleSplit } from './split.testing.ts'
import type { Books } from './use-books.ts'

const ONE = '1FounderNumberOne'
const TX = new Transaction()
/**
 * The real id of `TX`, so the hex that the fake chain returns belongs to the txid that the wallet
 * reports.
 */
const TXID = TX.id('hex')
const due = (sats: number) => ({ to: ONE, sats, body: { kind: 'other' } })
/**
 * One outcome for each send, taken from the front. An `Error` is thrown; anything else, including
 * an empty queue, means the payment succeeded.
 */
const answers: unknown[] = []
let sent: number[] = []

beforeEach(() => {
  unwritten.drop(() => true)
  sentToTwo.drop(() => true)
  sent = []
  fakeFacade({
    wallet: {
      signer: { ...IDENTITY, via: 'quenrix' },
      activity: async () => [],
      send: ({ satoshis, onSigned }) => {
        // Noted before the outcome is known, so `sent` counts tries that failed as well.
        sent.push(Number(satoshis))
        // Runs before the outcome, as when a transaction is signed and the answer is then lost.
        // The code under test thus knows the txid even if the send throws.
        onSigned?.({ txid: TXID, rawTx: TX.toHex() })
        const answer = answers.shift()
        if (answer instanceof Error) throw answer
        return { txid: TXID } as never
      },
    },
  })
})

test('a payment whose answer was lost is repeated with its old amount, and noted only once', async () => {
  answers.push(new Error('Failed to fetch'), new Failure('locked', 'The wallet is locked.'))
  await expect(payFounder(unwritten, due(5000))).rejects.toThrow('Failed to fetch')
  // A locked wallet says nothing about the first try, so the 5000 must remain noted.
  await expect(payFounder(unwritten, due(5000))).rejects.toThrow('locked')
  expect(unwritten.all()).toMatchObject([{ sats: 5000 }])
  // Asks for 7300 but gets the payment of 5000: the open one is settled first, and the new amount
  // is never sent.
  expect(await payFounder(unwritten, due(7300))).toMatchObject({ sats: 5000, txid: TXID })
  expect(sent).toEqual([5000, 5000, 5000])
  expect(unwritten.all()).toMatchObject([{ sats: 5000, txid: TXID }])
})

test.each([
  ['has is not made again', 200, [5000]],
  ['never had is made again', 404, [5000, 5000]],
])('days after a lost answer, a payment that the chain %s', async (_, status, times) => {
  // The status is the chain's answer: 200 means it has the transaction, 404 that it doesn't. Only
  // the 404 may lead to a second send.
  answerRequests(async () => Response.json({ hex: TX.toHex() }, { status }))
  answers.push(new Error('Failed to fetch'))
  await expect(payFounder(unwritten, due(5000))).rejects.toThrow('Failed to fetch')
  // Fakes nothing but `Date`, so the note looks two days old while timers and promises go on as
  // usual.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 })
  expect(await payFounder(unwritten, due(5000))).toMatchObject({ sats: 5000, txid: TXID })
  expect(sent).toEqual(times)
  vi.useRealTimers()
  // Put back by hand, since `beforeEach` doesn't reset the request function.
  answerRequests(fetch)
})

test.each([
  ['has is remembered', 2, 200, 1],
  ['still lacks after two days is forgotten', 2, 404, 0],
  ['still lacks after an hour is remembered', 0.04, 404, 1],
  ['cannot be asked about is remembered', 2, 503, 1],
])('a payment that the chain %s', async (_, days, status, left) => {
  answerRequests(async () => Response.json({ hex: TX.toHex() }, { status }))
  // 0.04 days are about 58 minutes, the "hour" of the third case. Only a 404 for an old enough
  // payment lets it go; a 503 is no answer about the payment, so it stays.
  sentToTwo.add({ ...due(5000), txid: TXID, at: Date.now() - days * 86_400_000 })
  await forgetTurnedDown()
  answerRequests(fetch)
  expect(sentToTwo.all()).toHaveLength(left)
})

test('a payment that was never written into the books is forgotten after a week', () => {
  // The age in days doubles as the amount, so the `sats: 6` expected below identifies the payment
  // of six days ago.
  const paid = (days: number) => ({ ...due(days), txid: `${days}`, at: Date.now() - days * 86_400_000 })
  unwritten.add(paid(6), paid(8))
  // No entries are passed, so age alone can remove a payment here.
  forgetShown([])
  expect(unwritten.all()).toMatchObject([{ sats: 6 }])
})

test('pressing Pay again during a payment does not make a second one, even with another amount', async () => {
  // Both calls start before either has finished. The second gets the first one's payment, and its
  // 7300 is never sent.
  const payments = await Promise.all([payFounder(unwritten, due(5000)), payFounder(unwritten, due(7300))])
  expect(payments).toMatchObject([{ sats: 5000 }, { sats: 5000 }])
  expect(sent).toEqual([5000])
})

test('if the last payment ends while the form waits for a yes, the form starts over', async () => {
  const pay = { to: ONE, books: { busy: null, error: null } as Books, onPaid: async () => {}, onClose: () => {} }
  // Has no txid, so the form treats it as in doubt and fixes the amount at 5000.
  unwritten.add({ ...due(5000), at: 1 })
  render(<PayForm split={sampleSplit()} viewer={2} {...pay} />)
  const press = (name: RegExp) => fireEvent.click(screen.getByRole('button', { name }))
  press(/^Pay #1/)
  screen.getByRole('button', { name: /^Yes, send 5,000 sats/ })
  // The txid ends the doubt, which changes the key of the second press. The button must ask from
  // the start again, not send on the next press.
  act(() => unwritten.replace(() => true, { ...due(5000), at: 1, txid: TXID }))
  expect(screen.queryByText(/they are paid once/)).toBeNull()
  screen.getByRole('button', { name: /^Pay #1/ })
})

test('a payment is not offered again until the books on the screen contain it', () => {
  const split = sampleSplit()
  const reload = vi.fn()
  const books = { busy: null, error: null, clear: () => {}, prove: async () => {} } as unknown as Books
  const moves = (shown = split) => <Moves split={shown} viewer={2} books={books} reload={reload} />
  const { rerender } = render(moves())
  fireEvent.click(screen.getByRole('button', { name: 'Pay #1' }))
  const isOffered = () => screen.queryByRole('group', { name: 'Pay #1' }) !== null
  expect(isOffered()).toBe(true)
  // From here the payment has a txid but is not written down, so the warning takes the place of
  // the form.
  act(() => void unwritten.add({ ...due(5000), at: 1, txid: TXID }))
  expect(isOffered()).toBe(false)
  // Another window of the app has written the payment into the books.
  act(() => unwritten.revise((payment) => ({ ...payment, written: Date.now() })))
  // Written down isn't enough: `split` still lacks the payment, so paying stays closed and one
  // reload is asked for.
  expect(isOffered()).toBe(false)
  expect(reload).toHaveBeenCalledOnce()
  const [move] = split.moves
  if (!move) throw new Error('A payment.')
  // With the txid in the books, the note is dropped. The form returns without a press because
  // `open` was 'pay' all along.
  rerender(moves({ ...split, moves: [{ ...move, id: 'new', txid: TXID }, ...split.moves] }))
  expect(isOffered()).toBe(true)
})

test('a payment that had gone out after all is written down with the amount that was paid', async () => {
  // The second failure carries a txid, which shows that the first try did go out. It therefore
  // counts as paid, with 5000 and not the 9000 asked for.
  answers.push(new Error('no answer'), new Failure('refused', 'It was paid before.', { txid: TXID }))
  await expect(payFounder(unwritten, due(5000))).rejects.toThrow()
  expect(await payFounder(unwritten, due(9000))).toMatchObject({ sats: 5000, txid: TXID })
})

test('nothing is paid if the device has no room to note it', async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  await expect(payFounder(unwritten, due(5000))).rejects.toThrow('no room left')
  full.mockRestore()
  // Both are empty, so the note is made before the wallet is asked to send. If noting fails, no
  // money moves.
  expect([sent, unwritten.all()]).toEqual([[], []])
})

test('a refused payment is not noted', async () => {
  // The fake wallet has already reported a signed transaction at this point, yet this failure
  // means it didn't go out. Keeping the note would hold the next payment to the old amount.
  answers.push(new Failure('short-of-coins', 'Not enough spendable BSV.'))
  await expect(payFounder(unwritten, due(5000))).rejects.toThrow('Not enough')
  expect(unwritten.all()).toEqual([])
})

test('if a founder has a new address, they are paid only after the user agrees', async () => {
  // `null` is not an `Error`, so this payment succeeds and makes `ONE` the address that was paid
  // before.
  answers.push(null)
  await payFounder(unwritten, due(5000))
  const questions: string[] = []
  const confirm = async ({ title }: { title: string }) => {
    questions.push(title)
    return false
  }
  const putBack = putPhone({ dialogs: { ...phone.dialogs, confirm } })
  await expect(payFounder(unwritten, { ...due(5000), to: '1Thief' })).rejects.toThrow('Nothing was paid')
  putBack()
  expect(questions).toEqual(['Does #2 have a new address?'])
  // Still the single first payment: answering no stops the second one before the wallet is asked.
  expect(sent).toEqual([5000])
})
