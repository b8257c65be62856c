// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { SendResult } from '#common/types/payments.ts'
import { faceList } from '#people/faces.ts'
import { holderList } from '#people/holders.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleSent, sampleSources, sampleState, YOURS_ID } from '../../../test/samples.ts'
import SendScreen from './send-screen.tsx'

let putBack = () => {}
beforeEach(() => {
  held = HELD
  putBack = answerRequests(async () => new Response(null, { status: 503 }))
})
afterEach(() => {
  cleanup()
  putBack()
  vi.useRealTimers()
})

const HELD: Readonly<Record<string, number>> = { [MAIN_ID]: 251_500_000, [YOURS_ID]: 10_000_000 }
let held = HELD

const type = (label: string, text: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value: text } })
/** Pays, and confirms the payment. The app asks each time, because it has no price of BSV in these tests. */
const pay = (name: string) => {
  fireEvent.click(button(name))
  fireEvent.click(button('Send now'))
}
const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name })

const refuse = async (): Promise<SendResult> => {
  throw new Failure('refused', 'The miners refused it.')
}

function show(answers: FacadeAnswers = {}, sourceIds = [MAIN_ID], send: () => Promise<SendResult> = refuse) {
  const facade = fakeFacade({ ...answers, wallet: { feeRate: 100, ...answers.wallet } })
  const onSend = vi.fn(send)
  const onNote = vi.fn()
  render(
    <SendScreen
      spendableOf={(ids) => ids.reduce((sum, id) => sum + (held[id] ?? 0), 0)}
      sourceIds={sourceIds}
      shownSourceIds={sourceIds}
      identitySourceId={MAIN_ID}
      sources={sampleSources()}
      busy={false}
      refreshing={false}
      onSend={onSend}
      onState={() => {}}
      onNote={onNote}
    />,
  )
  return { facade, onSend, onNote }
}

test('an address is paid from the chosen wallets, and a failure keeps what was typed', async () => {
  const { onSend } = show()
  type('Send to', ` ${IDENTITY.address} `)
  type('Amount', '0.5')
  pay('Send 0.5 BSV')
  await waitFor(() => expect(onSend).toHaveBeenCalledTimes(1))
  expect(onSend).toHaveBeenCalledWith({
    to: IDENTITY.address,
    satoshis: 50_000_000,
    fromSourceIds: [MAIN_ID],
    sweep: false,
  })
  await waitFor(() => expect(button('Send 0.5 BSV').disabled).toBe(false))
})

test("several wallets can pay an address together, but a person is only paid from the user's identity", () => {
  show({}, [MAIN_ID, YOURS_ID])
  expect(screen.getByText(/^Paid from Quenrix, Old Yours wallet together/)).toBeTruthy()
  expect(screen.getByText('2.615 BSV ready to spend.')).toBeTruthy()
  type('Send to', '$ann')
  expect(screen.getByText(/^Paid from Quenrix only\./)).toBeTruthy()
  expect(
    screen.getByText(
      /^2\.515 BSV ready to spend\. Another 0\.1 BSV is in your other wallets: people are paid from Quenrix only\.$/,
    ),
  ).toBeTruthy()
  type('Amount', '2.6')
  expect(button('Send 2.6 BSV').disabled).toBe(true)
  type('Send to', IDENTITY.address)
  expect(button('Send 2.6 BSV').disabled).toBe(false)
})

test('an amount with a comma is shown as it was read, on the button and under the field', () => {
  show()
  type('Send to', IDENTITY.address)
  type('Amount', '2,5')
  expect(button('Send 2.5 BSV').disabled).toBe(false)
  type('Amount', '2,500.0')
  expect(button('Send 2,500 BSV').disabled).toBe(true)
  expect(
    screen.getByText(/This is 2,500 BSV\..*That is more than the 2\.515 BSV you have ready to spend\./),
  ).toBeTruthy()
  type('Amount', '0,1')
  expect(screen.getByText('This is 0.1 BSV.')).toBeTruthy()
  type('Amount', '.2')
  expect(button('Send 0.2 BSV').disabled).toBe(false)
  type('Amount', '0,1')
  fireEvent.click(button('Send 0.1 BSV'))
  expect(screen.getByRole('dialog').textContent).toMatch(/Send 0\.1 BSV( \(\S+\))? to/)
})

test('a user who types their whole balance is told to press "Max"', async () => {
  show()
  type('Send to', IDENTITY.address)
  type('Amount', '2.515')
  expect(await screen.findByText('That leaves nothing for the fee. Press Max to send all there is.')).toBeTruthy()
  expect(button('Send 2.515 BSV').disabled).toBe(true)
  fireEvent.click(button('Max'))
  expect(button('Send everything').disabled).toBe(false)
})

test('while a payment is under way, its amount is not called too much, though the balance is already without it', () => {
  show({}, [MAIN_ID], () => {
    held = { [MAIN_ID]: 1_500_000 }
    return new Promise(() => {})
  })
  type('Send to', IDENTITY.address)
  type('Amount', '2.5')
  pay('Send 2.5 BSV')
  expect(button('Sending…').getAttribute('aria-busy')).toBe('true')
  expect(screen.queryByText(/That is more than/)).toBeNull()
})

test('a payment that went out earlier is not reported as made now', async () => {
  const before = new Date(2026, 0, 1, 8, 51).getTime()
  show({ paymail: { send: { txid: 'ab', to: 'ann@example.com', satoshis: 50_000_000, told: true, before } } })
  type('Send to', 'ann@example.com')
  type('Amount', '0.5')
  pay('Send 0.5 BSV')
  expect((await screen.findByText(/^It already went out at/)).textContent).toMatch(/8:51.* on Jan 1/)
  expect(screen.getByText('Nothing was paid now. Send it again to pay a second time.')).toBeTruthy()
})

test('a paymail is paid though its host does not answer, but "Max" only works for an address', async () => {
  const { facade } = show({
    paymail: { send: { txid: 'ab', to: 'ann@example.com', satoshis: 50_000_000, told: false, why: 'busy' } },
  })
  type('Send to', 'ann@example.com')
  fireEvent.click(button('Max'))
  expect(button('Send everything').disabled).toBe(true)
  expect(screen.getByText('To send everything, use an address.')).toBeTruthy()
  fireEvent.click(button('Max'))
  fireEvent.change(screen.getByLabelText('Unit'), { target: { value: 'sats' } })
  type('Amount', '50000000')
  pay('Send 50000000 sats')
  expect(await screen.findByText(/it yet \(busy\); it is on chain all the same/)).toBeTruthy()
  expect(facade.argsOf('paymail.send')).toEqual([
    [expect.any(String), 'ann@example.com', 50_000_000, { isExact: true }],
  ])
  fireEvent.click(button('Send something else'))
  expect(button('Send 0 sats').disabled).toBe(true)
})

test('a user who leaves during a payment is told how it ended', async () => {
  let fail = (_: Error) => {}
  const { onNote } = show({
    pay: {
      send: () =>
        new Promise((_, reject) => {
          fail = reject
        }),
    },
  })
  type('Send to', '$ann')
  type('Amount', '0.5')
  pay('Send 0.5 BSV')
  cleanup()
  fail(new Failure('not-found', 'Nobody is ann.'))
  await waitFor(() => expect(onNote).toHaveBeenCalledWith('Nobody is ann. Nothing was sent.', true))
})

test('if a payment went out after the user had left, the next press says so, and only the one after that pays again', async () => {
  const send = vi.fn(async () => sampleSent({ txid: 'ab'.repeat(32), satoshisSent: 40_000_000 }))
  const open = () => {
    const shown = show({}, [MAIN_ID], send)
    type('Send to', IDENTITY.address)
    type('Amount', '0.4')
    pay('Send 0.4 BSV')
    return shown
  }
  const { onNote } = open()
  cleanup()
  await waitFor(() => expect(onNote).toHaveBeenCalledTimes(1))
  open()
  expect(await screen.findByText(/Nothing was paid now/)).toBeTruthy()
  expect(send).toHaveBeenCalledTimes(1)
  cleanup()
  open()
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2))
})

test('if a payment to a person ended during a lock, the next press goes to the wallet, which knows of it', async () => {
  const to = { identityKey: '', name: 'ann', number: null }
  const send = vi.fn(async () => ({ to, amount: 30_000_000 }))
  const open = () => {
    const shown = show({ pay: { send } })
    type('Send to', '$ann')
    type('Amount', '0.3')
    pay('Send 0.3 BSV')
    return shown
  }
  const { onNote } = open()
  cleanup()
  announce('quenrix:locking')
  await waitFor(() => expect(onNote).toHaveBeenCalledTimes(1))
  open()
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2))
})

test('if a person was paid but could not be told yet, they are named, and the same payment is not offered again', async () => {
  const stop = answerRequests(async () =>
    Response.json({ faces: [{ a: IDENTITY.address, n: 'Kofi' }], holders: [{ n: 42, at: IDENTITY.address, ids: [] }] }),
  )
  await Promise.all([faceList.load(true), holderList.load(true)])
  show({ pay: { send: new Failure('payee-untold', 'It is paid: do not pay again.', { paid: IDENTITY.pub }) } })
  type('Send to', '#٤٢')
  type('Amount', '0.5')
  pay('Send 0.5 BSV')
  await screen.findByText('It is paid: do not pay again.')
  screen.getByRole('heading', { name: 'Sent 0.5 BSV to Kofi, #42' })
  expect(screen.queryByRole('button', { name: 'Send 0.5 BSV' })).toBeNull()
  stop()
})

test('a number that has changed hands shows its new owner: soon while it is typed, and always once it is paid', async () => {
  vi.useFakeTimers()
  const emil = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
  const kofi = IDENTITY.address
  let owner = emil
  const stop = answerRequests(async () =>
    Response.json({
      faces: [
        { a: emil, n: 'Emil' },
        { a: kofi, n: 'Kofi' },
      ],
      holders: [{ n: 42, at: owner, ids: [] }],
    }),
  )
  await Promise.all([faceList.load(true), holderList.load(true)])
  show({ pay: { send: { to: { identityKey: IDENTITY.pub, name: 'Kofi', number: 42 }, amount: 50_000_000 } } })
  type('Send to', '#42')
  expect(screen.getByText('Emil')).toBeTruthy()
  owner = kofi
  await act(() => vi.advanceTimersByTimeAsync(1_000))
  expect(screen.getByText('Kofi')).toBeTruthy()
  owner = emil
  await act(() => holderList.load(true))
  type('Amount', '0.5')
  pay('Send 0.5 BSV')
  await act(() => vi.advanceTimersByTimeAsync(1_000))
  expect(screen.getByText(/^Sent 0\.5 BSV to Kofi/)).toBeTruthy()
  stop()
})

test('a user who pays another of their wallets reads that the money stays with them', () => {
  show()
  type('Send to', sampleSources()[1]?.keys[1]?.address ?? '')
  screen.getByText(/^That is your own address/)
})

test('for a test address, the app looks for test coins, and says if there are none', async () => {
  const state = sampleState()
  const { facade } = show({
    wallet: { findTestCoins: state, sendTestCoins: { txid: 'ab'.repeat(32), fee: 100, sent: 1500, state } },
  })
  type('Send to', 'mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn')
  expect(screen.queryByLabelText('Amount')).toBeNull()
  fireEvent.click(button('Check again'))
  expect(await screen.findByText('No test BSV in any of your wallets.')).toBeTruthy()
  expect(facade.argsOf('wallet.findTestCoins')).toHaveLength(1)
})

test('dollars that may have gone out are sent again as the same satoshis, though the price has moved', async () => {
  const price = { usd: 25, at: Date.now() / 1000 }
  const stop = answerRequests(async () => Response.json(price))
  const { onSend } = show()
  onSend.mockRejectedValue(new Failure('outcome-unknown', 'No answer from the network. It may have gone out.'))
  const readPrice = () => window.dispatchEvent(new Event('online'))
  readPrice()
  await screen.findByText('in $')
  fireEvent.change(screen.getByLabelText('Unit'), { target: { value: 'usd' } })
  type('Send to', IDENTITY.address)
  type('Amount', '3')
  fireEvent.click(button('Send 0.12 BSV ($3.00)'))
  await screen.findByText('No answer from the network.')
  price.usd = 30
  readPrice()
  await screen.findByText('3.60')
  fireEvent.click(button('Send 0.12 BSV'))
  await waitFor(() => expect(onSend).toHaveBeenCalledTimes(2))
  expect(onSend.mock.calls[1]).toEqual(onSend.mock.calls[0])
  stop()
})

test('dollars only mean the payment that may have gone out if they go to the same address', async () => {
  const stop = answerRequests(async () => Response.json({ usd: 25, at: Date.now() / 1000 }))
  const before = { txid: 'ab', sent: 12_000_000, to: IDENTITY.address }
  show({ wallet: { state: sampleState({ unsure: [before] }) } })
  window.dispatchEvent(new Event('online'))
  await screen.findByText('in $')
  fireEvent.change(screen.getByLabelText('Unit'), { target: { value: 'usd' } })
  type('Amount', '3.05')
  type('Send to', IDENTITY.address)
  await screen.findByRole('button', { name: 'Send 0.12 BSV ($3.00)' })
  type('Send to', '1BoatSLRHtKNngkdXEeobR76b53LETtpyT')
  button('Send 0.122 BSV ($3.05)')
  stop()
})

test('an error about the receiver only shows once the user stops typing', async () => {
  vi.useFakeTimers()
  show()
  for (const text of ['1', '1abc', '1abc d']) {
    type('Send to', text)
    await act(() => vi.advanceTimersByTimeAsync(1_000))
    expect(screen.queryByRole('alert')).toBeNull()
  }
  await act(() => vi.advanceTimersByTimeAsync(1_000))
  expect(screen.getByRole('alert').textContent).toContain('not a Bitcoin SV address or a person')
})
