// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { AddressExplained } from '#common/types/facade-wallet.ts'
import type { ReceiveTarget } from '#common/types/payments.ts'
import { forgetWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleSources, sampleState, YOURS_ID } from '../../../test/samples.ts'
import ReceiveScreen from './receive-screen.tsx'

/**
 * Does nothing until `beforeEach` stores the function that undoes its fake answers.
 */
let putBack = () => {}
beforeEach(() => {
  // By default each request fails with 503. A test that needs an answer, such as a price, gives
  // its own.
  putBack = answerRequests(async () => new Response(null, { status: 503 }))
})
afterEach(() => {
  cleanup()
  // The list of waiting payments can be read without a component, so unmounting the screen is not
  // enough to clear it for the next test.
  forgetWaitingPayments()
  putBack()
  vi.useRealTimers()
})

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
/** The address as text. Its groups on the screen must not add spaces. */
const shownAddress = () => document.querySelector('code')?.textContent

/**
 * The balance is the sum of both fields, so it makes no difference that all of it is unconfirmed
 * here.
 */
const at = (satoshis: number) => ({ chainConfirmed: 0, chainUnconfirmed: satoshis }) as AddressExplained
const OWN = { address: IDENTITY.address, path: 'identity', sourceId: MAIN_ID }

/**
 * Answers for `wallet` are merged with the defaults one by one. The other groups are replaced as a
 * whole: a test that passes `pay` must name `waiting` itself.
 */
function show({ wallet, ...answers }: FacadeAnswers, focusSourceId: string | null = null) {
  const facade = fakeFacade({
    paymail: { mine: [], take: { taken: [], failed: [] } },
    pay: { waiting: [] },
    ...answers,
    wallet: { receiveAddress: OWN, explainAddress: at(0), state: sampleState(), ...wallet },
  })
  const onArrival = vi.fn()
  render(
    <ReceiveScreen
      sources={sampleSources()}
      selected={[MAIN_ID, YOURS_ID]}
      identitySourceId={MAIN_ID}
      focusSourceId={focusSourceId}
      funnel
      onArrival={onArrival}
      onDone={() => {}}
    />,
  )
  return { facade, onArrival }
}

test('the address of one wallet is never shown under the name of another', async () => {
  // Keeps the open question of each wallet, so that the test decides when and in which order the
  // addresses come.
  const answers = new Map<string, (target: ReceiveTarget) => void>()
  show({ wallet: { receiveAddress: (id) => new Promise((resolve) => answers.set(String(id), resolve)) } })
  const answer = (sourceId: string, address: string) =>
    act(async () => answers.get(sourceId)?.({ address, path: 'm/0', sourceId }))
  await answer(MAIN_ID, IDENTITY.address)
  expect(shownAddress()).toBe(IDENTITY.address)

  fireEvent.click(button('Receive into an older wallet instead'))
  fireEvent.change(screen.getByLabelText('Older wallet'), { target: { value: YOURS_ID } })
  // The older wallet has not answered yet. Until then there must be no address, rather than that
  // of the identity wallet.
  expect(shownAddress()).toBeUndefined()
  fireEvent.click(button('Back to your Quenrix address'))
  await answer(YOURS_ID, '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo')
  // The older wallet answers after the user has left it. The identity wallet was asked again and
  // is still silent, so nothing may be shown.
  expect(shownAddress()).toBeUndefined()
})

test('a payment can be accepted or declined, but not both', async () => {
  const payment = { messageId: '7', sender: IDENTITY.pub, token: { amount: 1200 } }
  let taken = () => {}
  let waiting = [payment]
  const { facade } = show({
    pay: {
      waiting: () => waiting,
      // Stays open until the test calls `taken`, which keeps the payment in work while the other
      // button is tried.
      accept: () =>
        new Promise<void>((resolve) => {
          taken = resolve
        }),
      decline: null,
    },
  })
  await screen.findByText('1,200 sats')
  fireEvent.click(button('Accept'))
  expect(button('Decline').disabled).toBe(true)
  fireEvent.click(button('Decline'))
  // The list must be empty before `accept` ends, so that a new read no longer finds the payment.
  waiting = []
  await act(async () => taken())
  expect(await screen.findByText('1,200 sats are yours.')).toBeTruthy()
  expect(facade.argsOf('pay.decline')).toEqual([])
})

test('more than five dollars are only sent back after a question, and then leave the list though nobody was told yet', async () => {
  // At 25 dollars per BSV, 1,000,000 sats are $0.25 and 50,000,000 sats are $12.50. Only the
  // second is above five dollars.
  const stop = answerRequests(async () => Response.json({ usd: 25, at: Date.now() / 1000 }))
  const waiting = [1_000_000, 50_000_000].map((amount) => ({
    messageId: `${amount}`,
    sender: IDENTITY.pub,
    token: { amount },
  }))
  // This failure means that the money went back, but the payee does not know yet. The card must go
  // in spite of the error.
  const { facade } = show({ pay: { waiting, decline: new Failure('payee-untold', 'It is paid.') } })
  await screen.findByText('50,000,000 sats')
  window.dispatchEvent(new Event('online'))
  await screen.findByText('$12.50')
  const [small, large] = screen.getAllByRole('button', { name: 'Decline' })
  if (!small || !large) throw new Error('Not two of them wait.')
  fireEvent.click(large)
  expect(screen.getByRole('dialog').textContent).toMatch(/^Send 0\.5\sBSV \(\$12\.50\) back to /)
  fireEvent.click(small)
  // The small payment goes back without a question, even while the dialog for the large one is
  // open. The large one must not be among the calls yet.
  await waitFor(() => expect(facade.argsOf('pay.decline')).toEqual([[expect.any(String), waiting[0]]]))
  facade.set({ pay: { waiting: [] } })
  fireEvent.click(button('Send back'))
  await screen.findByText('Sent back, but they could not be told yet. Quenrix keeps trying.')
  expect(screen.queryByText('$12.50')).toBeNull()
  stop()
})

test.each([
  ['which has moved to its place', 2],
  ['which comes only then', 1],
])('a second tap on "Decline" does not send back the next payment, %s', async (_, seen) => {
  // With `seen` 2 both payments are listed and the second moves up when the first is gone. With
  // `seen` 1 the second is first listed after the decline.
  let waiting = [1_000, 2_000].map((amount) => ({ messageId: `${amount}`, sender: IDENTITY.pub, token: { amount } }))
  const later = waiting.slice(1)
  waiting = waiting.slice(0, seen)
  const decline = () => {
    waiting = later
  }
  const { facade } = show({ pay: { waiting: () => waiting, decline } })
  await screen.findByText('1,000 sats')
  fireEvent.click(screen.getAllByRole('button', { name: 'Decline' })[0] as HTMLElement)
  await waitFor(() => expect(screen.queryByText('1,000 sats')).toBeNull())
  await screen.findByText('2,000 sats')
  fireEvent.click(button('Decline'))
  // The second tap hit the button of the 2,000 sats, which must not react so soon after the list
  // has moved.
  expect(facade.argsOf('pay.decline')).toHaveLength(1)
  // The block is only for a moment: the user can still decline this payment later.
  await waitFor(() => expect(button('Decline').disabled).toBe(false), { timeout: 3_000 })
})

test.each([
  ['was too little to send back', false],
  ['no miner takes', new Failure('refused', 'There was nothing to send back.')],
])('a user who looks away for a minute still reads that nothing went back of a payment that %s', async (_, decline) => {
  // With `shouldAdvanceTime` the fake clock also runs along with the real one. Without it,
  // `findByText` could wait forever between the jumps.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  show({ pay: { waiting: [{ messageId: '7', sender: IDENTITY.pub, token: { amount: 1_500 } }], decline } })
  await screen.findByText('1,500 sats')
  fireEvent.click(button('Decline'))
  await screen.findByText(/to send back/)
  // A minute holds six looks for new money, each of which reads the waiting payments again. None
  // of them may wipe the text.
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  expect(screen.getByText(/to send back/)).toBeTruthy()
  // Leaving the screen ends the message; a screen opened afterwards starts without it.
  cleanup()
  show({})
  expect(screen.queryByText(/to send back/)).toBeNull()
})

test("the user's own money that comes back is named as such", async () => {
  show({
    pay: { waiting: [{ messageId: '7', sender: IDENTITY.pub, token: { amount: 49_999_000 }, isReturned: true }] },
  })
  await screen.findByText('Your 0.49999 BSV came back')
})

test('money that comes while the code is shown is announced within ten seconds, once, with its own amount', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const { facade, onArrival } = show({ wallet: { explainAddress: at(5_000) } })
  await screen.findByText('Your Quenrix address')
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  // The first balance is only the start to compare with. The 5,000 sats were there before, so they
  // are no news.
  expect(onArrival).not.toHaveBeenCalled()
  // 30,005,000 less the known 5,000 gives 30,000,000 sats, the 0.3 BSV expected below.
  facade.set({ wallet: { explainAddress: at(30_005_000) } })
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(screen.getByText('Received')).toBeTruthy()
  expect(screen.getByText('0.3 BSV · Just now')).toBeTruthy()
  expect(screen.getByText('It may not be final yet.')).toBeTruthy()
  // Two more looks find the same balance, so the payment must not be announced again.
  await act(() => vi.advanceTimersByTimeAsync(20_000))
  expect(onArrival).toHaveBeenCalledTimes(1)
})

test("the change of the user's own payment is not shown as received money", async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // Matches the growth below: 5,977 less 5,000 is 977, at the same address and marked as pending
  // change.
  const change = {
    txid: 'c'.repeat(64),
    vout: 1,
    satoshis: 977,
    path: '',
    sourceId: MAIN_ID,
    pendingChange: true as const,
  }
  const state = sampleState({ utxos: [{ ...change, address: IDENTITY.address }] })
  const { facade, onArrival } = show({ wallet: { explainAddress: at(5_000), state } })
  await screen.findByText('Your Quenrix address')
  facade.set({ wallet: { explainAddress: at(5_977) } })
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(onArrival).not.toHaveBeenCalled()
  // The change was not announced but must count as known. The growth is measured from 5,977, which
  // gives exactly 0.3 BSV.
  facade.set({ wallet: { explainAddress: at(30_005_977) } })
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(screen.getByText('0.3 BSV · Just now')).toBeTruthy()
})

test('an address that could not be read for a moment does not count as paid', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const { facade, onArrival } = show({ wallet: { explainAddress: at(5_000) } })
  await screen.findByText('Your Quenrix address')
  // If the missing answer counted as a balance of zero, the 5,000 sats of the next look would seem
  // to be new.
  for (const told of [{ ...at(0), chainConfirmed: null }, at(5_000)]) {
    facade.set({ wallet: { explainAddress: told } })
    await act(() => vi.advanceTimersByTimeAsync(10_000))
  }
  expect(onArrival).not.toHaveBeenCalled()
})

test('an older payment is not announced as new while it gets into a block', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // Each look that sees a new balance asks twice. The first pair agrees on 5,000; then 10,000 and
  // 0 are each followed by 5,000, so neither is believed. After that the balance stays at 5,000.
  const counted = [5_000, 5_000, 10_000, 5_000, 0, 5_000]
  const explainAddress = () => at(counted.shift() ?? 5_000)
  const { onArrival } = show({ wallet: { explainAddress } })
  await screen.findByText('Your Quenrix address')
  for (let looks = 0; looks < 6; looks++) await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(onArrival).not.toHaveBeenCalled()
})
