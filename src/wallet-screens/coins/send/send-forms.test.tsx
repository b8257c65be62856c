// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { type ReactNode, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chainById } from '#chains/catalogue/coins.ts'
import { Failure } from '#common/errors.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { UnsurePayment } from '#common/types/wallet.ts'
import { faceList } from '#people/faces.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import type { CoinsHub, SendBsv } from '#ui/coins/coins-hub.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleState } from '../../../../test/samples.ts'
import { playServices, type Services } from '../services.testing.ts'
import { BsvSendForm } from './bsv-send-form.tsx'
import { ChainSendForm } from './chain-send-form.tsx'
import { MneeSendForm } from './mnee-send-form.tsx'
import { TokenSendForm } from './token-send-form.tsx'
import type { Busy } from './use-send-form.ts'

const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
const ANN = '1DhquSu6ky8QQnf88b1d3tRYeUkMLASZg9'
/**
 * These are atomic units, 100,000 to the dollar: up to $10 the fee is $0.01, above that $0.10. The
 * ranges meet without a gap, so that each amount in these tests finds one fee.
 */
const FEES = [
  { min: 1, max: 1_000_000, fee: 1000 },
  { min: 1_000_001, max: 9e15, fee: 10_000 },
]

let services: Services
// The answers are built anew for each test, because some tests overwrite them halfway. `%24` is
// the encoded `$` of a name. `$bob` gets an answer without an address, which differs from a path
// that has no answer at all.
beforeEach(() => {
  services = playServices({
    '/api/resolve/%24ann': { address: ANN },
    '/api/resolve/%24bob': {},
    '/api/mnee/config': { fees: FEES },
  })
})
// A form left in the document would give the next test two fields with the same label, and the
// lookups by label would fail.
afterEach(() => {
  cleanup()
  services.stop()
})

const active = { sourceId: MAIN_ID, label: 'Quenrix', identityAddress: IDENTITY.address, active: true }
/**
 * `rate` is in satoshis per dollar, so $1 is 2000 satoshis here. `change` comes last and replaces
 * whole properties: a test that passes `chains` has to pass all of it.
 */
const hubWith = (change: Partial<CoinsHub>): CoinsHub => ({
  state: sampleState(),
  total: 500_000,
  ids: [active],
  active,
  rows: [],
  rowsError: null,
  others: null,
  mnee: null,
  rate: 2000,
  chains: {
    accounts: null,
    balances: null,
    prices: {},
    tokens: { sol: null, eth: null, hype: null },
    tokensRead: false,
    reload: () => {},
  },
  reload: () => {},
  open: () => {},
  close: () => {},
  ...change,
})

/**
 * Sets the whole text in one change, as a paste does, and replaces what was there before.
 */
const type = (label: string, text: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value: text } })
/**
 * Looks at once and throws if the button is missing, whereas `press` waits for it to appear. A
 * click on a disabled button does nothing, so tests that depend on a late answer first wait until
 * the button is enabled.
 */
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

/**
 * Holds `busy` as the surrounding dialog would, and builds the hub from `rate` at each render, so
 * that a new rate reaches a form that is already filled in.
 */
function BsvForm({ rate, sendBsv }: { rate: number; sendBsv: SendBsv }) {
  const [busy, setBusy] = useState(false)
  const hub = hubWith({ rate })
  return (
    <BsvSendForm
      spendable={400_000}
      elsewhere={{ others: 0, watched: 0 }}
      sources={[]}
      onState={() => {}}
      hub={hub}
      sendBsv={sendBsv}
      busy={busy}
      setBusy={setBusy}
    />
  )
}

/**
 * `unsure` are earlier payments whose outcome is open; the form gets them from the wallet's state
 * and not from a prop. `rateIs` renders the same component again, so the typed text and the open
 * review survive until the form itself drops them.
 */
function showBsv(unsure: UnsurePayment[] = []) {
  fakeFacade({ wallet: { state: sampleState({ unsure }) } })
  const sendBsv = vi.fn<SendBsv>(async () => ({ txid: 'ab'.repeat(32) }))
  const { rerender } = render(<BsvForm rate={2000} sendBsv={sendBsv} />)
  return { sendBsv, rateIs: (rate: number) => rerender(<BsvForm rate={rate} sendBsv={sendBsv} />) }
}

test('a typed address is paid as it was typed, without asking anybody where it leads', async () => {
  const { sendBsv } = showBsv()
  // The spaces must be gone before the payment: the call below expects the bare address.
  type('Who it goes to', ` ${FRIEND} `)
  type('How much', '12.34')
  await press('Review')
  expect((await screen.findByRole('dialog')).textContent).toContain(`Send 0.0002468 BSV ($12.34) to ${FRIEND}?`)
  await press('Send now')
  expect(await screen.findByText('Sent 0.0002468 BSV ($12.34) to 1K6LZd…bYMc4f.')).toBeTruthy()
  // 12.34 dollars times 2000 make 24,680 satoshis, which is 0.0002468 BSV. The `false` says that
  // this is not everything.
  expect(sendBsv.mock.calls).toEqual([[FRIEND, 24_680, false]])
  expect(services.asked.filter((path) => path.includes('/resolve/'))).toEqual([])
})

test('a payment that went out earlier is not reported as sent now', async () => {
  const { sendBsv } = showBsv()
  // Only `before` tells this answer from that of a new payment; the transaction id looks the same
  // in both.
  sendBsv.mockResolvedValue({ txid: 'ab'.repeat(32), before: Date.now() })
  type('Who it goes to', FRIEND)
  type('How much', '12.34')
  await press('Review')
  await press('Send now')
  expect(await screen.findByText(/^It already went out at .* Nothing was paid now\./)).toBeTruthy()
  expect(screen.queryByText(/^Sent /)).toBeNull()
})

test('the same dollars mean the payment that may have gone out, though the price has moved', async () => {
  // At today's rate $12.34 is 24,680 satoshis, but the open payment to the same address was
  // 24,700. The form has to take over the old amount, or the second try would be a different
  // payment.
  const { sendBsv } = showBsv([{ txid: 'ab', sent: 24_700, to: FRIEND }])
  // Lets the pending effects and promises finish, so that the open payments are known before the
  // review is prepared.
  await act(async () => {})
  type('Who it goes to', FRIEND)
  type('How much', '12.34')
  await press('Review')
  await press('Send now')
  await waitFor(() => expect(sendBsv.mock.calls).toEqual([[FRIEND, 24_700, false]]))
})

test('a name is looked up before the review, which shows the address that is paid', async () => {
  const { sendBsv } = showBsv()
  type('Who it goes to', '$ann')
  type('How much', '1')
  await press('Review')
  expect((await screen.findByRole('dialog')).textContent).toContain(ANN)
  // The name now leads to another address. The payment still goes to the one that the user reviewed.
  services.answers['/api/resolve/%24ann'] = { address: FRIEND }
  await press('Send now')
  // $1 is 2000 satoshis. A lookup at the time of sending would give `FRIEND` here, so `ANN` proves
  // that the address was fixed during the review.
  await waitFor(() => expect(sendBsv.mock.calls).toEqual([[ANN, 2000, false]]))
})

test('if a name leads to another address than before, the user is asked whether it is still the same person', async () => {
  const { sendBsv } = showBsv()
  // The fake phone records the question instead of showing it. It has to be in place before the
  // first review, so that an unwanted question there would be recorded too.
  const fake = fakePhone()
  const putBack = usePhone(fake.phone)
  type('Who it goes to', '$ann')
  type('How much', '1')
  await press('Review')
  await screen.findByRole('dialog')
  services.answers['/api/resolve/%24ann'] = { address: FRIEND }
  // A changed amount needs a new review, and with it the name is looked up a second time.
  type('How much', '2')
  await press('Review')
  expect((await screen.findByRole('alert')).textContent).toContain('the network names somebody different this time')
  // Exactly one call is expected: the first lookup of the name, when there was nothing to compare
  // with, must not ask anything.
  expect(fake.calls).toEqual([['dialogs.confirm', expect.objectContaining({ title: 'Is this still $ann?' })]])
  expect(sendBsv).not.toHaveBeenCalled()
  // The phone is shared by the whole module, so the earlier one has to return for the tests that
  // follow.
  putBack()
})

test('the review shows the person who is paid, though the lists still show the earlier owner of the name', async () => {
  showBsv()
  // In the lists, the handle `ann` still belongs to `FRIEND`, while the name service already leads
  // to `ANN`. Whoever is found by the handle is the wrong person, so the review must find the
  // person by the address.
  const faces = [
    { a: FRIEND, n: 'Earlier Ann', h: 'ann' },
    { a: ANN, n: 'New Ann' },
  ]
  services.answers['/api/faces'] = { faces }
  // Loads the lists before anything is typed, so that the outdated owner is really known to the
  // form. Otherwise the last check would pass without proving anything.
  await act(() => faceList.load(true))
  type('Who it goes to', '$ann')
  type('How much', '1')
  await press('Review')
  const review = (await screen.findByRole('dialog')).textContent
  // These are also the words of the payment's details in the activity.
  expect(review).toContain('New Ann, 1DhquS…SZg9')
  expect(review).not.toContain('Earlier Ann')
})

test('a name without an address stops before the review', async () => {
  const { sendBsv } = showBsv()
  type('Who it goes to', '$bob')
  type('How much', '1')
  await press('Review')
  expect((await screen.findByRole('alert')).textContent).toContain('Could not find $bob')
  // The failed lookup must not leave a review behind that could still be confirmed.
  expect(screen.queryByRole('button', { name: 'Send now' })).toBeNull()
  expect(sendBsv).not.toHaveBeenCalled()
})

test('if the rate comes or goes, the typed amount is cleared, so that dollars never become BSV', async () => {
  const { rateIs } = showBsv()
  type('Who it goes to', FRIEND)
  type('How much', '12')
  // The review is open when the rate disappears, which is the riskiest moment: the unit falls back
  // to BSV, and the remaining "12" would mean 12 BSV instead of 12 dollars.
  await press('Review')
  await screen.findByRole('button', { name: 'Send now' })
  rateIs(0)
  expect(screen.getByLabelText<HTMLInputElement>('How much').value).toBe('')
  expect(button('Review').disabled).toBe(true)
  // Now the other direction: 0.001 BSV must not turn into a tenth of a cent when the field returns
  // to dollars.
  type('How much', '0.001')
  rateIs(2000)
  expect(screen.getByLabelText<HTMLInputElement>('How much').value).toBe('')
})

/** Holds the form's `busy`, as the dialog around a form does. */
function Frame({ form }: { form: (busy: Busy) => ReactNode }) {
  const [busy, setBusy] = useState(false)
  // The form comes in as a function because it needs the current `busy` at each render; a finished
  // element would keep the first value.
  return form({ busy, setBusy })
}

test('another coin is only sent with as many decimals as it has, and a failure keeps what was typed', async () => {
  const coin = chainById('sol')
  // `chainById` may find nothing. The check satisfies the types and gives a clear error if the
  // coin leaves the catalogue.
  if (!coin) throw new Error('no SOL')
  const lost = new Error('Solana could not be reached to say whether it went: look before you send again.')
  // An `Error` given as an answer is thrown by the fake call. The null preview leaves out the fee,
  // so this test concerns only the amount and the sending.
  const facade = fakeFacade({ chains: { preview: null, send: lost } })
  render(
    <Frame form={(busy) => <ChainSendForm coin={coin} balance="2" onSent={() => {}} onDone={() => {}} {...busy} />} />,
  )
  type('Solana address to send to', 'them')
  // Ten decimals are one more than SOL has. The form refuses them instead of cutting the last
  // digit off, and accepts the nine below.
  type('SOL to send', '0.1234567891')
  expect(button('Review').disabled).toBe(true)
  type('SOL to send', '0.123456789')
  await press('Review')
  await press('Send now')
  expect(await screen.findByText(/to say whether it went/)).toBeTruthy()
  expect(screen.getByLabelText<HTMLInputElement>('SOL to send').value).toBe('0.123456789')

  // The same form goes on after the failure. The balance is 2 but the receipt says 1.9, so the
  // message proves that the paid amount is shown and not the balance.
  facade.set({ chains: { send: { chain: 'sol', id: 'tx', to: 'them', amount: '1.9', fee: '0' } } })
  await press('Max')
  await press('Review')
  await press('Send now')
  expect(await screen.findByText('Sent 1.9 SOL to them.')).toBeTruthy()
  // The form has sent once before in this test, so only the last call is compared.
  expect(facade.argsOf('chains.send').at(-1)).toEqual(['sol', 'them', 'all'])
})

// Each row has the text to expect and the part of the preview that causes it. A keyless address is
// the graver case and gets its own wording, though both are doubtful. Null stands for no warning
// about the address.
test.each([
  ['looks empty on Solana, as a mistyped one would. Compare every letter.', { isDoubtful: true }],
  [/^.*wrong or missing letter.*lost.*Compare every letter/, { isDoubtful: true, isKeyless: true }],
  [/Waits\W*behind your earlier one, until fees fall/, { isDoubtful: false, waits: true }],
  [null, { isDoubtful: false }],
])('before a coin of another chain is sent, the user reads "%s"', async (text, doubt) => {
  const coin = chainById('sol')
  if (!coin) throw new Error('no SOL')
  fakeFacade({ chains: { preview: { fee: '0', feeIn: 'sol', ...doubt } } })
  render(
    <Frame form={(busy) => <ChainSendForm coin={coin} balance="2" onSent={() => {}} onDone={() => {}} {...busy} />} />,
  )
  type('SOL to send', '1')
  type('Solana address to send to', '975RWsKP3WakPMFWRND88ae3uYX8VV9Jg2G8WMy8BwA')
  await press('Review')
  const { textContent } = await screen.findByRole('dialog')
  // Without an expected text, the pattern matches only if "Compare every letter" occurs nowhere in
  // the dialog.
  expect(textContent).toMatch(text ?? /^((?!Compare every letter).)*$/)
})

test('a payment code is paid at its address, and one that asks for another network is not', async () => {
  const coin = chainById('eth')
  if (!coin) throw new Error('no ETH')
  const address = '0x52908400098527886E0F7030069857D2E4169EE7'
  // `as const` keeps 'eth' as a literal, which the type of the receipt needs; otherwise it would
  // widen to any string.
  const sent = { chain: 'eth', id: 'tx', to: address, amount: '1', fee: '0' } as const
  const facade = fakeFacade({ chains: { preview: null, send: sent } })
  render(
    <Frame form={(busy) => <ChainSendForm coin={coin} balance="2" onSent={() => {}} onDone={() => {}} {...busy} />} />,
  )
  type('ETH to send', '1')
  // The number after the @ is the network that the code asks for: 137 is not Ethereum's, 1 is. The
  // first must block the review although the address itself is fine.
  type('Ethereum address to send to', `ethereum:${address}@137`)
  expect(screen.getByText(/^This code asks for something other than a plain payment in ETH on Ethereum/)).toBeTruthy()
  expect(button('Review').disabled).toBe(true)
  type('Ethereum address to send to', `ethereum:${address}@1`)
  await press('Review')
  await press('Send now')
  // Only the bare address may reach the chain, without the scheme in front and the network behind.
  await waitFor(() => expect(facade.argsOf('chains.send')).toEqual([['eth', address, '1']]))
})

test('the question before another coin is sent has its value, network and fee, and only comes if it can be sent', async () => {
  const coin = chainById('sol')
  if (!coin) throw new Error('no SOL')
  // The preview fails first, which must stop the payment before the question appears. It is
  // replaced by a good one further down.
  const facade = fakeFacade({ chains: { preview: new Failure('invalid', 'That is not a Solana address.') } })
  render(
    <Frame
      form={(busy) => (
        <ChainSendForm coin={coin} balance="2.5" prices={{ sol: 150 }} onSent={() => {}} onDone={() => {}} {...busy} />
      )}
    />,
  )
  type('Solana address to send to', 'them')
  type('SOL to send', '3')
  expect(screen.getByText('That is more than the 2.5 SOL you hold.')).toBeTruthy()
  expect(button('Review').disabled).toBe(true)
  // The comma is read as a decimal point, as the question later shows with 0.5 SOL.
  type('SOL to send', '0,5')
  await press('Review')
  await screen.findByText('That is not a Solana address.')
  expect(screen.queryByRole('dialog')).toBeNull()
  // An edit of the address takes the old error away, since it was about the earlier text. The
  // right address is then typed again for the second try.
  type('Solana address to send to', 'them all')
  expect(screen.queryByText('That is not a Solana address.')).toBeNull()
  type('Solana address to send to', 'them')
  facade.set({ chains: { preview: { fee: '0.002044281', feeIn: 'sol', isDoubtful: false } } })
  await press('Review')
  const { textContent } = await screen.findByRole('dialog')
  expect(textContent).toContain('Send 0.5 SOL ($75.00) to them?')
  expect(textContent).toMatch(/Network\W*Solana/)
  // The fee of 0.002044281 is rounded to three significant digits. Its value is 0.002044281 × 150
  // = 0.3066, so $0.31. `\W*` allows for whatever stands between label and value.
  expect(textContent).toMatch(/Fee\W*at most 0\.00204 SOL \(\$0\.31\)/)
})

test('if the fee rises while the question is open, nothing is sent', async () => {
  const coin = chainById('eth')
  if (!coin) throw new Error('no ETH')
  // Builds a preview that differs only in its fee, so that the two answers in this test can be
  // compared directly.
  const costing = (fee: string) => ({ chains: { preview: { fee, feeIn: 'eth', isDoubtful: false } } }) as const
  const facade = fakeFacade(costing('0.0001'))
  render(
    <Frame form={(busy) => <ChainSendForm coin={coin} balance="2" onSent={() => {}} onDone={() => {}} {...busy} />} />,
  )
  type('ETH to send', '1')
  type('Ethereum address to send to', 'them')
  await press('Review')
  await screen.findByRole('dialog')
  facade.set(costing('0.003'))
  // Moves the clock ten minutes ahead, well past the minute for which a fee holds. This must come
  // after the dialog: the form has noted the real time by then. Without the jump the fee would not
  // be read again, and the payment would go out.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000)
  await press('Send now')
  // 0.003 is thirty times the reviewed 0.0001 and so far above the allowed factor. No dollars
  // follow, because this form was given no prices.
  await screen.findByText(/The fee is now at most 0\.003 ETH, so nothing was sent/)
  expect(facade.argsOf('chains.send')).toEqual([])
})

test('a user who sends all their SOL is warned that they need some to send their USDC', async () => {
  const coin = chainById('sol')
  if (!coin) throw new Error('no SOL')
  render(
    <Frame
      form={(busy) => (
        <ChainSendForm coin={coin} balance="2" needsFuel="20 USDC" onSent={() => {}} onDone={() => {}} {...busy} />
      )}
    />,
  )
  await press('Max')
  // The warning belongs to Max alone, because only then is nothing left for the next fee.
  expect(screen.getByText(/you cannot send your 20 USDC there/)).toBeTruthy()
})

test('for BELLS, an address that may belong to Dogecoin causes a warning, also in the last question', async () => {
  const coin = chainById('bells')
  if (!coin) throw new Error('no BELLS')
  // The chain itself has no doubt about the address, so the warning in the question can only come
  // from the coin's own check.
  fakeFacade({ chains: { preview: { fee: '0', feeIn: 'bells', isDoubtful: false } } })
  render(
    <Frame form={(busy) => <ChainSendForm coin={coin} balance="2" onSent={() => {}} onDone={() => {}} {...busy} />} />,
  )
  type('Bells address to send to', 'DH5yaieqoZN36fDVciNyRueRGvGLR3mr7L')
  expect(screen.getByText(/^Dogecoin addresses look just like this one, and BELLS sent to one are lost/)).toBeTruthy()
  type('BELLS to send', '1')
  await press('Review')
  expect((await screen.findByRole('dialog')).textContent).toContain('BELLS sent to one are lost')
  // This other form of a Bells address cannot be confused with one of Dogecoin, so the warning has
  // to vanish.
  type('Bells address to send to', 'bel1qw508d6qejxtdg4y5r3zarvary0c5xw7k8zcwmq')
  expect(screen.queryByText(/Dogecoin/)).toBeNull()
})

// Among these cases a comma before exactly three digits separates thousands, and any other is a
// decimal point. A misreading would pay a thousand times too much or too little: "1,000" must not
// become 1.
test.each([
  ['0,05', '0.05'],
  ['1,5', '1.5'],
  ['1,000', '1000'],
  ['1,000.5', '1000.5'],
])('a pasted "%s" SOL is %s', async (pasted, amount) => {
  const coin = chainById('sol')
  if (!coin) throw new Error('no SOL')
  // The fake receipt repeats the expected amount, so the message alone proves little. What counts
  // is the call that is compared at the end.
  const facade = fakeFacade({
    chains: { preview: null, send: { chain: 'sol', id: 'tx', to: 'them', amount, fee: '0' } },
  })
  render(
    <Frame
      form={(busy) => <ChainSendForm coin={coin} balance="2000" onSent={() => {}} onDone={() => {}} {...busy} />}
    />,
  )
  type('Solana address to send to', 'them')
  type('SOL to send', pasted)
  await press('Review')
  await press('Send now')
  await screen.findByText(`Sent ${amount} SOL to them.`)
  // The amount reaches the chain as plain text with a point and without separators.
  expect(facade.argsOf('chains.send')).toEqual([['sol', 'them', amount]])
})

test('MNEE can only be sent if its fee fits into the balance, too', async () => {
  fakeFacade({ mnee: {} })
  const hub = hubWith({ mnee: { dollars: 5, by: [{ address: IDENTITY.address, dollars: 5 }] } })
  render(<Frame form={(busy) => <MneeSendForm hub={hub} {...busy} />} />)
  type('Send MNEE to', FRIEND)
  // 4.99 is 499,000 units, and the fee of 1,000 brings it to exactly the 500,000 that are held.
  // The limit itself is still allowed.
  type('MNEE to send, in dollars', '4.99')
  // Waits because the fees are read from the service first, and the button stays disabled until
  // they are there.
  await waitFor(() => expect(button('Review').disabled).toBe(false))
  // An address without its last letter still begins with a 1, so this tells the warning for a
  // mistyped address from the one for a wrong kind of receiver.
  type('Send MNEE to', FRIEND.slice(0, -1))
  expect(screen.getByText(/a letter is wrong or missing/)).toBeTruthy()
  expect(button('Review').disabled).toBe(true)
  type('Send MNEE to', FRIEND)
  type('MNEE to send, in dollars', '5.00')
  expect(
    screen.getByText("That is more than the $5.00 MNEE in Quenrix, with MNEE's fee. At most $4.99 can go."),
  ).toBeTruthy()
  expect(button('Review').disabled).toBe(true)
  type('MNEE to send, in dollars', '4.99')
  await press('Review')
  // The search is limited to the dialog, because the help text of the form names the same fee.
  expect(within(await screen.findByRole('dialog')).getByText('$0.01')).toBeTruthy()
})

test('while the user is told to look at their MNEE balance, it is read again each minute', async () => {
  // Only intervals are faked, and before the form is rendered, so that the repeated reading runs
  // on the fake clock. Timeouts and promises go on as usual, which the waiting below relies on.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  // 'outcome-unknown' is the case in which the money may have left, so the balance is the only way
  // for the user to find out.
  fakeFacade({ mnee: { send: new Failure('outcome-unknown', 'It may have gone out: look at your MNEE balance.') } })
  const reload = vi.fn()
  const hub = hubWith({ reload, mnee: { dollars: 5, by: [{ address: IDENTITY.address, dollars: 5 }] } })
  render(<Frame form={(busy) => <MneeSendForm hub={hub} {...busy} />} />)
  type('Send MNEE to', FRIEND)
  type('MNEE to send, in dollars', '1')
  await vi.waitFor(() => expect(button('Review').disabled).toBe(false))
  await press('Review')
  await press('Send now')
  await screen.findByText(/look at your MNEE balance/)
  // After 45 seconds, there is still no second look: a slow service may need that long.
  vi.advanceTimersByTime(45_000)
  expect(reload).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(15_000)
  // 45 and 15 seconds complete the minute, and the second look is due exactly then.
  expect(reload).toHaveBeenCalledTimes(2)
  // Fake intervals would otherwise stay in place for the tests that follow.
  vi.useRealTimers()
})

// `before` marks a payment from an earlier press, and `txid` one that is on chain. With `before`
// but no `txid` it is still being sent; with both it went out earlier; with neither it counts as
// sent, even if the ticket is empty.
test.each([
  [
    'still on its way, even after a second press',
    { ticketId: 't1', txid: null, before: 1 },
    /^MNEE is still sending \$1\.00 to/,
  ],
  ['sent, though its answer was lost', { ticketId: '', txid: null }, /^Sent \$1\.00 MNEE to/],
  ['sent earlier', { ticketId: 't1', txid: 'ab', before: 1 }, /^It already went out at .* Nothing was paid now/],
])('the user is told what became of MNEE: %s', async (_, answer, told) => {
  // 100,000 units are the $1.00 in the expected texts. `answer` comes last, so that each row
  // decides the ticket, the transaction and the time.
  fakeFacade({ mnee: { send: { status: '', amount: 100_000, fee: 1000, to: FRIEND, ...answer } } })
  const hub = hubWith({ mnee: { dollars: 5, by: [{ address: IDENTITY.address, dollars: 5 }] } })
  render(<Frame form={(busy) => <MneeSendForm hub={hub} {...busy} />} />)
  type('Send MNEE to', FRIEND)
  type('MNEE to send, in dollars', '1')
  await waitFor(() => expect(button('Review').disabled).toBe(false))
  await press('Review')
  await press('Send now')
  await screen.findByText(told)
})

test('an amount of tokens with a comma is shown as it was read', async () => {
  const facade = fakeFacade({
    wallet: { sendToken: { txid: 'cd', rawTx: '', fee: 1, broadcast: true, reference: '' } },
  })
  // With two decimals, this address holds 2000.00 LEAF, while the row below has 9000.00 in all. So
  // 2,000.01 is too much although the total would cover it: only what the active address holds can
  // be sent.
  const by = [{ addr: IDENTITY.address, confirmed: '200000' }]
  const leaf: HeldToken = { id: 'leaf', protocol: 'bsv-21', sym: 'LEAF', dec: 2, confirmed: '900000', pending: '0', by }
  // The second row has the same symbol and amounts but another id and protocol. The form must
  // choose by id, or it could send the wrong token.
  const hub = hubWith({ rows: [leaf, { ...leaf, id: 'old', protocol: 'bsv-20' }] })
  render(<Frame form={(busy) => <TokenSendForm hub={hub} id="leaf" {...busy} />} />)
  type('Send $LEAF to', FRIEND)
  type('$LEAF to send', '2,000.01')
  expect(screen.getByText(/More than you hold here/)).toBeTruthy()
  type('$LEAF to send', '1,5')
  await press('Review')
  expect((await screen.findByRole('dialog')).textContent).toContain(`Send 1.5 $LEAF to ${FRIEND}`)
  await press('Send now')
  await screen.findByText(/^Sent 1\.5 \$LEAF to/)
  // 1.5 with two decimals is passed on as '150', a string in the token's smallest units.
  expect(facade.argsOf('wallet.sendToken')).toEqual([[{ id: 'leaf', amt: '150', dec: 2, to: FRIEND }]])
})

test('if the tokens could not be read, a missing one is not shown as none', () => {
  const oak: HeldToken = { id: 'oak', protocol: 'bsv-21', sym: 'OAK', dec: 0, confirmed: '5', pending: '0', from: 1 }
  // The list holds another token but not the wanted one, and carries an error. Together they mean
  // that nothing is known about `leaf`, which must not be presented as a holding of zero.
  const hub = hubWith({ rows: [oak], rowsError: 'No answer.' })
  render(<TokenSendForm hub={hub} id="leaf" busy={false} setBusy={() => {}} />)
  expect(screen.getByText('Your tokens could not be read just now.')).toBeTruthy()
})
