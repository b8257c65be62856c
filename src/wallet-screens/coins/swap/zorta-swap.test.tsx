// @vitest-environment happy-dom
import { P2PKH, Transaction } from '@bsv/sdk'
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chainById } from '#chains/catalogue/coins.ts'
import { type KeptZortaSwap, keepZortaSwap, openZortaSwapFor, ZORTA_SWAPS_KEY } from '#chains/swap/kept-swaps.ts'
import { zortaSwapQuote } from '#chains/swap/swap.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { type FacadeAnswers, type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleState } from '../../../../test/samples.ts'
import { playServices, type Services } from '../services.testing.ts'
import { startSwap } from './start-swap.ts'
import { ZortaSwapPanel } from './zorta-swap-panel.tsx'

/**
 * The lookup may give undefined as far as the types know, hence the `if (!SOL)` checks further
 * down.
 */
const SOL = chainById('sol')
/**
 * The secret comes with the order and must be sent back to cancel it, which the tests on
 * cancelling check.
 */
const ORDER = { payment_id: 'p1', pay_to: 'zorta', secret: 'hush' }
const OTHER_SIGNER = { pub: '', address: 'somebody else', via: 'quenrix' } as const
/**
 * `needs_acceptance` makes the form show a checkbox, which has to be ticked before the swap button
 * works.
 */
const QUOTE = { receive_min: 5.83, price_impact_pct: 2.31, needs_acceptance: true }

/**
 * `status` and `quote` are read again at each request, so a test can change what the partner says
 * halfway through by assigning to them.
 */
let services: Services
let status: object
let quote: object
/** Each test has its own address, since swaps are kept on the device. */
let address = 0
// The new number goes into both the wallet's address and the order id, so a swap kept by an
// earlier test is not found by the next one.
beforeEach(() => {
  address += 1
  status = { status: 'waiting' }
  quote = QUOTE
  services = playServices({
    '/pay/swap-quote': () => quote,
    '/pay/create': () => ({ ...ORDER, payment_id: `p${address}`, amount: 1.5 }),
    // A function, not the value: `status` must be looked up when the request comes, or later
    // assignments would go unnoticed.
    [`/pay/p${address}`]: () => status,
    [`/pay/p${address}/cancel`]: {},
    [`/pay/p${address}/bsv-sent`]: {},
    '/launch/pools': { pools: [] },
  })
})
// One test uses fake timers. Real ones are put back here, so that they return even if that test
// fails midway.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  services.stop()
})

/**
 * Holds the `busy` state that the panel expects its parent to own. The wallet has 2 SOL and
 * 500,000,000 satoshis, which is 5 BSV; the tests on limits rely on both.
 */
function Panel({ onDone, payBsv = false }: { onDone: () => void; payBsv?: boolean }) {
  const [busy, setBusy] = useState(false)
  if (!SOL) return null
  return (
    <ZortaSwapPanel
      coin={{ ...SOL, id: 'sol' }}
      address={`sol ${address}`}
      sourceId={MAIN_ID}
      balance="2"
      bsvSats={500_000_000}
      rate={2000}
      startAmount=""
      startPayBsv={payBsv}
      onLaunched={() => {}}
      busy={busy}
      setBusy={setBusy}
      onDone={onDone}
    />
  )
}

/**
 * Mounts the panel over a fake wallet. `answers.wallet` is merged into the defaults, so a test
 * that sets only `send` or `signer` still has a receive address and a refresh. Calling this again
 * after unmounting stands for opening the dialog later, with the same kept swaps.
 */
function show(answers: FacadeAnswers) {
  const target = { address: IDENTITY.address, path: '', sourceId: MAIN_ID }
  const facade = fakeFacade({
    ...answers,
    wallet: { receiveAddress: target, refresh: sampleState(), ...answers.wallet },
  })
  const onDone = vi.fn()
  const { unmount } = render(<Panel onDone={onDone} />)
  return { facade, onDone, unmount }
}

const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } })
/**
 * Goes through the whole form: amount, checkbox, swap button, and the question that follows. It
 * waits for the checkbox because that appears only when the quote has come, so the quote must need
 * acceptance.
 */
async function swap(label = 'SOL to pay') {
  type(label, '1.5')
  fireEvent.click(await screen.findByRole('checkbox'))
  fireEvent.click(screen.getByRole('button', { name: /^Swap 1.5 / }))
  fireEvent.click(await screen.findByRole('button', { name: 'Swap now' }))
}

// Covers the whole way: order, payment, closing the dialog, and the end that is seen on return.
// The first dialog is left through "Another swap", which must not make the app forget a swap under
// way.
test('SOL is swapped into a fresh address, and followed until the BSV is there', async () => {
  const sent = { chain: 'sol', id: 'signature', to: 'zorta', amount: '1.5', fee: '0' } as const
  const { facade, unmount } = show({ chains: { send: sent } })
  type('SOL to pay', '1.5')
  const go = await screen.findByRole<HTMLButtonElement>('button', { name: /^Swap 1.5 SOL for at least 5.83 BSV/ })
  // The quote has arrived, but its price impact has not been accepted yet.
  expect(go.disabled).toBe(true)
  await swap()
  expect(await screen.findByText('Paid. Zorta is waiting to see your SOL arrive.')).toBeTruthy()
  // The quoted impact of 2.31 percent goes out as an accepted slippage of 3.
  expect(services.posted('/pay/create')).toMatchObject([
    { accepted_slippage_pct: 3, amount: 1.5, from_address: `sol ${address}`, to_address: IDENTITY.address },
  ])
  // The BSV goes to a fresh address of the wallet that owns the SOL, and the payment carries the
  // order's id along.
  expect(facade.argsOf('wallet.receiveAddress')).toEqual([[MAIN_ID, { fresh: true }]])
  expect(facade.argsOf('chains.send')).toEqual([['sol', 'zorta', '1.5', 'p1']])
  // Another swap can start while the first one is still under way.
  fireEvent.click(await screen.findByRole('button', { name: 'Another swap' }))
  expect(screen.getByLabelText('SOL to pay')).toBeTruthy()

  unmount()
  // No raw transaction is played for this payout id, so the amount stays unknown and the text
  // names none.
  status = { status: 'completed', payout_txid: 'ab'.repeat(32) }
  const later = show({})
  expect(await screen.findByText('Done: Zorta paid the BSV.')).toBeTruthy()
  expect(later.onDone).toHaveBeenCalledTimes(1)
  expect(later.facade.argsOf('wallet.refresh')).toEqual([[undefined, { coins: 'moved', delivered: IDENTITY.address }]])
  // Showing a good end is enough to close the swap: the panel stores it as done, and there is
  // nothing left to follow.
  expect(openZortaSwapFor(`sol ${address}`)).toBeNull()
})

// `receive_min` is a guarantee and must read "at least"; `receive_about` is an estimate and must
// read "about". Both the button and the terms have to agree on this, in either direction. These
// quotes need no acceptance, so there is no checkbox.
test.each([
  ['SOL to pay', { receive_min: 5.83 }, 'at least', 'At least 5.83 BSV, guaranteed by Zorta, to an address'],
  ['SOL to pay', { receive_about: 5.83 }, 'about', 'About 5.83 BSV, priced when your SOL reaches Zorta, to an address'],
  ['BSV to pay', { receive_min: 5.83 }, 'at least', "At least 5.83 SOL, guaranteed by Zorta, to this wallet's Solana"],
  [
    'BSV to pay',
    { receive_about: 5.83 },
    'about',
    'About 5.83 SOL, priced when your BSV reaches Zorta, to this wallet',
  ],
])('%s: the terms promise what the price does (%j)', async (label, price, promised, terms) => {
  quote = price
  show({})
  if (label === 'BSV to pay') fireEvent.click(screen.getByRole('button', { name: 'Swap the other way' }))
  type(label, '1.5')
  expect(await screen.findByRole('button', { name: new RegExp(`for ${promised} 5.83`) })).toBeTruthy()
  expect(screen.getByText(terms, { exact: false })).toBeTruthy()
})

// The payment is still on its way when the wallet locks and the panel goes away. Its result must
// be kept all the same, or the user could pay a second time without knowing of the first.
test('if the wallet was locked during a swap, the user sees how it ended before they can begin another', async () => {
  const sent = { chain: 'sol', id: 'signature', to: 'zorta', amount: '1.5', fee: '0' } as const
  // Replaced by the fake `send` with the function that settles its promise, so the test decides
  // when the payment returns.
  let arrive = () => {}
  const { facade, unmount } = show({
    wallet: { signer: OTHER_SIGNER },
    chains: { send: () => new Promise((done) => (arrive = () => done(sent))) },
  })
  await swap()
  await waitFor(() => expect(facade.argsOf('chains.send')).toHaveLength(1))
  announce('quenrix:locking')
  unmount()
  // The payment returns with no panel mounted, so the result can reach the next dialog only
  // through the kept swaps.
  await act(async () => arrive())
  status = { status: 'completed', payout_txid: 'ab'.repeat(32) }
  show({})
  // Checked without waiting: the panel reads the kept swap in its first render, so the form must
  // not appear even for a moment.
  expect(screen.queryByLabelText('SOL to pay')).toBeNull()
  expect(await screen.findByText('Done: Zorta paid the BSV.')).toBeTruthy()
})

test('a swap under way is shown to its end, even if the browser loses its note', async () => {
  const swap = { id: `p${address}`, chain: 'sol', from: 'BSV', to: 'SOL', amount: '0.5', createdAt: 1 }
  const at = { fromAddress: IDENTITY.address, toAddress: `sol ${address}`, paidTxid: 'ab'.repeat(32) }
  keepZortaSwap({ ...swap, ...at, status: 'waiting', payoutTxid: null, done: false } as KeptZortaSwap)
  // Deletes the kept swaps while the request is being answered. `keepHeard` then has no note to
  // update, and the panel has to go on from the copy in its own state.
  services.answers[`/pay/p${address}`] = () => {
    localStorage.removeItem(ZORTA_SWAPS_KEY)
    return { status: 'completed', payout_txid: 'signature' }
  }
  show({})
  expect(await screen.findByText('Done: Zorta paid the SOL.')).toBeTruthy()
})

// Unlike a good end, a bad one is not closed by being shown. It returns at each opening until
// "Another swap" marks it as read.
test('if an order ended too early, the user who paid reads that, with the order number, until they go on', async () => {
  const sent = { chain: 'sol', id: 'signature', to: 'zorta', amount: '1.5', fee: '0' } as const
  show({ chains: { send: sent } })
  await swap()
  await screen.findByText('Paid. Zorta is waiting to see your SOL arrive.')
  status = { status: 'expired' }
  // Opens the dialog anew each time. The second call proves that the first showing did not use up
  // the message.
  const look = async () => {
    cleanup()
    show({})
    expect(await screen.findByText(/^Your 1.5 SOL went out, but Zorta says that the order ended/)).toBeTruthy()
    expect(screen.getByRole('button', { name: "Copy Zorta's order number" })).toBeTruthy()
  }
  await look()
  await look()
  fireEvent.click(screen.getByRole('button', { name: 'Another swap' }))
  cleanup()
  show({})
  expect(screen.getByLabelText('SOL to pay')).toBeTruthy()
})

// The quote promises 5.83 BSV. A payout of 583,000,000 satoshis is exactly that and counts as
// good; 500,000,000 is 5 BSV and falls short, although the partner says "completed" in both cases.
test.each([
  ['all that was promised', 583_000_000, /^Done: Zorta paid the BSV\. 5\.83 BSV arrived\.$/],
  ['less', 500_000_000, /5 BSV arrived\. It had promised at least 5\.83: ask Zorta for the rest/],
])('what a swap brought is read from the chain, not from the partner: %s', async (_, satoshis, told) => {
  const payout = new Transaction()
  payout.addOutput({ satoshis, lockingScript: new P2PKH().lock(IDENTITY.address) })
  const sent = { chain: 'sol', id: 'signature', to: 'zorta', amount: '1.5', fee: '0' } as const
  status = { status: 'completed', payout_txid: payout.id('hex') }
  // Makes the payout readable by its id, so the panel can count what reached the address.
  services.answers[`/api/rawtx/${payout.id('hex')}`] = { hex: payout.toHex() }
  show({ chains: { send: sent } })
  await swap()
  expect(await screen.findByText(told)).toBeTruthy()
})

// The payout is in SOL, which `useCame` does not read, so the text falls back on `least`, the
// amount kept from the quote.
test('a finished swap into another coin shows the promised amount, because the real one is not read', async () => {
  const swap = { id: `p${address}`, chain: 'sol', from: 'BSV', to: 'SOL', amount: '0.5', least: '0.08', createdAt: 1 }
  const at = { fromAddress: IDENTITY.address, toAddress: `sol ${address}`, paidTxid: 'ab'.repeat(32) }
  keepZortaSwap({ ...swap, ...at, status: 'waiting', payoutTxid: null, done: false } as KeptZortaSwap)
  status = { status: 'completed', payout_txid: 'signature' }
  show({})
  expect(await screen.findByText('Done: Zorta paid the SOL. It promised at least 0.08 SOL.')).toBeTruthy()
})

// This is how the home leaves a swap that went well: completed, but not done. The dialog shows it
// as done at once, then stores that, so the second opening goes straight to the form.
test('that a swap went well is shown once, even if the home heard of it first', async () => {
  const swap = { id: `p${address}`, chain: 'sol', from: 'BSV', to: 'SOL', amount: '0.5', createdAt: 1 }
  const at = { fromAddress: IDENTITY.address, toAddress: `sol ${address}`, paidTxid: 'ab'.repeat(32) }
  keepZortaSwap({ ...swap, ...at, status: 'completed', payoutTxid: null, done: false } as KeptZortaSwap)
  const { unmount } = show({})
  screen.getByText('Done: Zorta paid the SOL.')
  unmount()
  show({})
  expect(screen.getByLabelText('SOL to pay')).toBeTruthy()
})

// Calls `startSwap` directly, since the panel's `busy` check would stop a second press. Both calls
// start before either has finished, so the second must join the first order instead of making its
// own.
test('a swap that is pressed again while it is under way is one order, paid once', async () => {
  const sent = { chain: 'sol', id: 'signature', to: 'zorta', amount: '1.5', fee: '0' } as const
  const { facade } = show({ chains: { send: sent } })
  const press = async () => {
    const seen = await zortaSwapQuote('SOL', 'BSV', '1.5')
    if (!SOL) throw new Error('no SOL')
    await startSwap(
      { coin: { ...SOL, id: 'sol' }, address: `sol ${address}`, sourceId: MAIN_ID, quote: seen, accepted: true },
      () => {},
    )
  }
  await Promise.all([press(), press()])
  expect(services.posted('/pay/create')).toHaveLength(1)
  expect(facade.argsOf('chains.send')).toHaveLength(1)
})

// 1.5 SOL for 0.0001 BSV, which at 50 dollars is worth half a cent. The quote itself asks for no
// acceptance, so there is no checkbox, and the question alone stands between the press and the
// payment.
test('the user is asked before they swap much for next to nothing', async () => {
  quote = { receive_min: 0.0001 }
  services.answers['/api/price'] = { usd: 50, at: Date.now() / 1000 }
  const { facade } = show({})
  // Make the app read the price of BSV again.
  window.dispatchEvent(new Event('online'))
  type('SOL to pay', '1.5')
  fireEvent.click(await screen.findByRole('button', { name: /^Swap 1.5 SOL/ }))
  expect(await screen.findByRole('button', { name: 'Swap now' })).toBeTruthy()
  // The question is open but not answered, so nothing may have been sent.
  expect(facade.argsOf('chains.send')).toEqual([])
})

// Consent is tied to the impact as the user reads it. 2.3096 rounds to the same 2.31 as before, so
// the tick stays, even though the amount moved to 5.84. 2.4 reads differently, and the tick must
// go.
test('an accepted price impact stays accepted while it reads the same', async () => {
  vi.useFakeTimers()
  show({})
  type('SOL to pay', '1.5')
  // Runs inside `act`, so that React has applied the updates of one second before the next begins.
  const second = () => act(async () => void (await vi.advanceTimersByTimeAsync(1000)))
  // Moves on 35 seconds, in which the form has to fetch a new quote. Single steps let the timers
  // that a render sets up take part.
  const nextPrice = async () => {
    for (let past = 0; past < 35; past++) await second()
  }
  const box = () => screen.getByRole<HTMLInputElement>('checkbox')
  await second()
  fireEvent.click(box())
  quote = { ...QUOTE, receive_min: 5.84, price_impact_pct: 2.3096 }
  await nextPrice()
  expect(screen.getByText(/^At least 5.84 BSV/)).toBeTruthy()
  expect(box().checked).toBe(true)
  quote = { ...QUOTE, price_impact_pct: 2.4 }
  await nextPrice()
  expect(box().checked).toBe(false)
})

// The price moves after the question was asked but before it is answered. The swap must compare a
// new quote with the one the user saw: 5.1 is below 5.83, so it stops before an order is even
// made.
test('if the price falls while the question is open, nothing is swapped', async () => {
  const { facade } = show({})
  type('SOL to pay', '1.5')
  fireEvent.click(await screen.findByRole('checkbox'))
  fireEvent.click(screen.getByRole('button', { name: /^Swap 1.5 / }))
  const yes = await screen.findByRole('button', { name: 'Swap now' })
  quote = { ...QUOTE, receive_min: 5.1 }
  fireEvent.click(yes)
  expect(await screen.findByText(/now gives 5.1 BSV for that, not the 5.83 you saw, so nothing was paid/)).toBeTruthy()
  expect(services.posted('/pay/create')).toEqual([])
  expect(facade.argsOf('chains.send')).toEqual([])
})

// The order exists, but the money has not left yet. If the wallet in front changes or locks in
// that gap, the payment must not go out, and the order is cancelled.
test.each([
  ['another wallet came to the front', (facade: FakeFacade) => facade.set({ wallet: { signer: OTHER_SIGNER } })],
  ['the wallet was locked, and opened again', () => announce('quenrix:locking')],
])('a swap is not paid when %s while the order was made', async (_, happen) => {
  // Starts with the signer at the wallet's own address, so that `OTHER_SIGNER` is a real change in
  // the first case.
  const { facade } = show({ wallet: { signer: { ...OTHER_SIGNER, address: IDENTITY.address } } })
  // The event happens inside the answer to the order request, which places it between making the
  // order and paying.
  services.answers['/pay/create'] = () => {
    happen(facade)
    return { ...ORDER, payment_id: `p${address}`, amount: 1.5 }
  }
  await swap()
  expect(await screen.findByText(/, so nothing was paid\.$/)).toBeTruthy()
  expect(facade.argsOf('chains.send')).toEqual([])
  // Waits, because the cancellation may reach the partner after the user has read the message.
  await waitFor(() => expect(services.posted(`/pay/p${address}/cancel`)).toEqual([{ secret: 'hush' }]))
})

// Without a note on the device, a paid swap could not be found again after closing the dialog, so
// keeping it has to succeed before any money leaves.
test('a swap that the device has no room to keep is not paid', async () => {
  const { facade } = show({})
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('No room.')
  })
  await swap()
  expect(await screen.findByText(/^This device has no room left to keep your swap/)).toBeTruthy()
  expect(facade.argsOf('chains.send')).toEqual([])
  // Storage must work again for the tests that follow.
  full.mockRestore()
})

// This failure is certain: nothing left the wallet. The order can therefore be cancelled and
// forgotten, and the form comes back with the text that the panel kept while the form was gone.
test('a refused payment cancels the order of a swap, and the form keeps what was typed', async () => {
  const { facade } = show({ wallet: { send: new Failure('short-of-coins', 'Not enough BSV.') } })
  fireEvent.click(screen.getByRole('button', { name: 'Swap the other way' }))
  await swap('BSV to pay')
  expect(await screen.findByText('Not enough BSV.')).toBeTruthy()
  expect(screen.getByLabelText<HTMLInputElement>('BSV to pay').value).toBe('1.5')
  // 1.5 BSV is 150,000,000 satoshis.
  expect(facade.argsOf('wallet.send')).toEqual([[{ to: 'zorta', satoshis: 150_000_000, noCover: true }]])
  await waitFor(() => expect(services.posted(`/pay/p${address}/cancel`)).toEqual([{ secret: 'hush' }]))
  expect(openZortaSwapFor(`sol ${address}`)).toBeNull()
})

// If the money may have left, cancelling could strand it. An error of an unexpected kind, such as
// the TypeError, has to count as doubt as well, not as proof that nothing was paid.
test.each([
  ['SOL', 'SOL to pay', { chains: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } }],
  ['BSV', 'BSV to pay', { wallet: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } }],
  [
    'anything, for a reason nobody foresaw,',
    'SOL to pay',
    { chains: { send: new TypeError('Nobody knows whether it went.') } },
  ],
] satisfies [string, string, FacadeAnswers][])(
  'a payment of %s that may have gone out keeps its order open, here and after the dialog was closed',
  async (_, label, answers) => {
    const { unmount } = show(answers)
    if (label.startsWith('BSV')) fireEvent.click(screen.getByRole('button', { name: 'Swap the other way' }))
    await swap(label)
    expect(await screen.findByText('Nobody knows whether it went.')).toBeTruthy()
    expect(services.posted(`/pay/p${address}/cancel`)).toEqual([])
    unmount()

    const { unmount: close } = show({})
    // "Another swap" marks only a done swap as read. This one is not done, so it leaves the screen
    // but stays kept.
    fireEvent.click(await screen.findByRole('button', { name: 'Another swap' }))
    expect(await screen.findByLabelText('SOL to pay')).toBeTruthy()
    close()

    // The partner has now seen the money. The next opening finds the order again and asks about
    // it, which settles the doubt.
    status = { status: 'seen' }
    show({})
    expect(await screen.findByText(/^Zorta has seen your /)).toBeTruthy()
  },
)

// Three tries end in doubt, certain failure, and doubt. The middle one must not cancel the order
// or start a new one, since the first payment may still arrive there. So there is one order, and
// each try pays the same amount to the same place.
test('BSV that may have gone out is paid into the same order when the swap is made again', async () => {
  const { facade } = show({})
  // Each try asks for its own quote and must fail with the very error that the wallet gave, not a
  // wrapped one.
  const press = async (failure: Failure) => {
    facade.set({ wallet: { send: failure } })
    const seen = await zortaSwapQuote('BSV', 'SOL', '1.5')
    if (!SOL) throw new Error('no SOL')
    const choice = { coin: { ...SOL, id: 'sol' }, address: `sol ${address}`, sourceId: MAIN_ID, quote: seen } as const
    await expect(startSwap({ ...choice, accepted: true }, () => {})).rejects.toBe(failure)
  }
  await press(new Failure('outcome-unknown', 'Nobody knows whether it went.'))
  // This try surely paid nothing, but nobody knows about the earlier one.
  await press(new Failure('short-of-coins', 'Not enough BSV.'))
  await press(new Failure('outcome-unknown', 'Nobody knows whether it went.'))
  expect(services.posted('/pay/create')).toHaveLength(1)
  expect(facade.argsOf('wallet.send')).toEqual(Array(3).fill([{ to: 'zorta', satoshis: 150_000_000, noCover: true }]))
})

// A repeat must reuse the order whether the clock has moved ten minutes forward or two hours back.
// Once the partner reports the money as seen, a further press pays nothing and returns the earlier
// swap.
test('SOL that may have gone out is paid into the same order, however late, until the partner says that it came', async () => {
  const { facade } = show({ chains: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } })
  const seen = await zortaSwapQuote('SOL', 'BSV', '1.5')
  if (!SOL) throw new Error('no SOL')
  const choice = { coin: { ...SOL, id: 'sol' }, address: `sol ${address}`, sourceId: MAIN_ID, quote: seen } as const
  const press = () => startSwap({ ...choice, accepted: true }, () => {})
  await expect(press()).rejects.toThrow('Nobody knows whether it went.')
  // The second time, the clock has been set back.
  for (const minutes of [10, -120]) {
    // The spy still calls the real clock while the argument is worked out, so this is the true
    // time plus the offset.
    const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + minutes * 60_000)
    await expect(press()).rejects.toThrow('Nobody knows whether it went.')
    // Restored in each round, or the next offset would be added to a clock that stands still.
    clock.mockRestore()
  }
  status = { status: 'seen' }
  expect(await press()).toMatchObject({ swap: { status: 'seen' }, isFromBefore: true })
  expect(services.posted('/pay/create')).toHaveLength(1)
  const [first, ...others] = facade.argsOf('chains.send')
  // Four presses, three payments, with identical arguments. The fourth press found the order
  // already seen.
  expect(others).toEqual([first, first])
})

/** Presses Swap for an amount of SOL, as if the form were open. */
async function pressFor(amount: string) {
  const quote = await zortaSwapQuote('SOL', 'BSV', amount)
  if (!SOL) throw new Error('no SOL')
  const choice = { coin: { ...SOL, id: 'sol' }, address: `sol ${address}`, sourceId: MAIN_ID, quote } as const
  return startSwap({ ...choice, accepted: true }, () => {})
}

// The partner asks for 1.505 when 1.5 was typed. The repeat of 1.5 must still match its order, so
// the typed amount counts, while 1.54 is a different swap. Three presses therefore make two
// orders.
test('a second swap of nearly the same amount gets an order of its own', async () => {
  show({ chains: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } })
  // The partner may ask for a little more than was typed.
  services.answers['/pay/create'] = () => ({ ...ORDER, payment_id: `p${address}`, amount: 1.505 })
  for (const amount of ['1.5', '1.5', '1.54']) await expect(pressFor(amount)).rejects.toThrow('Nobody knows')
  expect(services.posted('/pay/create')).toMatchObject([{ amount: 1.5 }, { amount: 1.54 }])
})

// `before` in the wallet's answer says that the payment had already gone out earlier. The result
// carries that on as `isFromBefore`, on which the panel tells the user that the swap was already
// paid.
test('a user who repeats a swap that had gone out is told so', async () => {
  const { facade } = show({ chains: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } })
  await expect(pressFor('1.5')).rejects.toThrow('Nobody knows')
  facade.set({ chains: { send: { chain: 'sol', id: 'signature', to: 'zorta', amount: '1.5', fee: '0', before: 1 } } })
  expect(await pressFor('1.5')).toMatchObject({ swap: { paidTxid: 'signature' }, isFromBefore: true })
})

// The 404 has the partner's own form, yet for a recent order it proves nothing. The press is
// refused as still in doubt: it pays nothing, does not call the earlier payment failed, and makes
// no second order.
test('an earlier swap is not called unpaid because the partner does not know its order just now', async () => {
  show({ chains: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } })
  await expect(pressFor('1.5')).rejects.toThrow('Nobody knows')
  services.answers[`/pay/p${address}`] = () => new Response('{"detail":"No such payment."}', { status: 404 })
  await expect(pressFor('1.5')).rejects.toMatchObject({
    code: 'outcome-unknown',
    message: expect.stringContaining('Your 1.5 SOL may have gone out, so nothing was paid now'),
  })
  expect(services.posted('/pay/create')).toHaveLength(1)
})

// The order lasts 200 seconds. At 100 it is still open, but too near its end for another payment,
// so the press is refused. At 301 it has been over for 101 seconds, and a new order may be made.
test('nothing is paid into an order that ends before the money could arrive', async () => {
  const { facade } = show({ chains: { send: new Failure('outcome-unknown', 'Nobody knows whether it went.') } })
  const start = Date.now()
  const clock = vi.spyOn(Date, 'now')
  // Sets the clock to so many seconds after the start, then presses. A failure comes back as its
  // text, so the caller can compare it or ignore it.
  const pressAt = (seconds: number) => {
    clock.mockReturnValue(start + seconds * 1000)
    return pressFor('1.5').catch(messageOf)
  }
  // Reads the mocked clock, so each order ends 200 seconds after the press that made it.
  services.answers['/pay/create'] = () => ({
    ...ORDER,
    payment_id: `p${address}`,
    amount: 1.5,
    expires_at: Date.now() / 1000 + 200,
  })
  await pressAt(0)
  expect(await pressAt(100)).toMatch(/may have gone out, so nothing was paid now/)
  expect(facade.argsOf('chains.send')).toHaveLength(1)
  await pressAt(301)
  expect(services.posted('/pay/create')).toHaveLength(2)
})

// The fee comes on top. Paying 2 of 2 SOL leaves nothing for it and gets a hint, while 2.5 is more
// than is held and disables the button. The same holds for paying 5 BSV out of 500,000,000
// satoshis.
test('users cannot swap more than they hold, and the panel can begin with paying BSV', async () => {
  const { unmount } = show({})
  type('SOL to pay', '2')
  expect(await screen.findByText("Swap a little less: Solana's fee comes out of your SOL, too.")).toBeTruthy()
  type('SOL to pay', '2.5')
  expect(await screen.findByText('That is more than the 2 SOL you hold.')).toBeTruthy()
  expect((await screen.findByRole<HTMLButtonElement>('button', { name: /^Swap 2.5 SOL/ })).disabled).toBe(true)
  unmount()
  render(<Panel payBsv onDone={() => {}} />)
  type('BSV to pay', '5')
  expect(await screen.findByText("Swap a little less: the network's fee comes out of your BSV, too.")).toBeTruthy()
})

// Keeping a swap must start from what storage holds now, not from a list read earlier, or one tab
// would erase the other's swaps.
test('a swap that another tab has started is not forgotten over one of this tab', () => {
  const swap = (id: string) => ({ id, fromAddress: id, toAddress: '', createdAt: 1, done: false }) as KeptZortaSwap
  keepZortaSwap(swap('one'))
  // Writes past `keepZortaSwap`, as another tab would. It also replaces whatever earlier tests had
  // kept, so the list at the end can be compared exactly.
  localStorage.setItem(ZORTA_SWAPS_KEY, JSON.stringify([swap('one'), swap('of another tab')]))
  keepZortaSwap(swap('two'))
  const kept: KeptZortaSwap[] = JSON.parse(localStorage.getItem(ZORTA_SWAPS_KEY) ?? '')
  expect(kept.map(({ id }) => id)).toEqual(['one', 'of another tab', 'two'])
})
