// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { playServices, type Services } from '../services.testing.ts'
import { isDollarsToBuy, swapAmountAfterBuy } from './amounts.ts'
import { CardBuyPanel } from './card-buy-panel.tsx'

// Both ends of the range are allowed, and an empty field too. More than two decimal places are
// refused, not rounded.
test.each([
  ['', true],
  ['1', true],
  ['99999.99', true],
  ['0.5', false],
  ['100000', false],
  ['12.345', false],
])('the field for dollars takes "%s": %s', (text, allowed) => expect(isDollarsToBuy(text)).toBe(allowed))

test.each([
  ['0.5', '0.498'],
  ['1.234567891', '1.232567'],
  ['0.003', ''],
  ['a lot', ''],
])('of %s SOL bought, "%s" are swapped', (bought, swapped) => expect(swapAmountAfterBuy(bought)).toBe(swapped))

let services: Services | undefined
// A purchase is remembered in the browser's storage, so without clearing it, another test could
// start in the middle of this one's purchase.
afterEach(() => {
  cleanup()
  services?.stop()
  localStorage.clear()
})

test('a purchase is followed after the dialog was closed, until the SOL is there to be swapped', async () => {
  // The fake service reads this variable on each request, so the test can move the purchase along
  // by assigning to it.
  let status: object = { status: 'requires_payment' }
  services = playServices({
    '/api/onramp': { publishable: 'pk', ready: true },
    '/api/onramp/session': { id: 's1', clientSecret: 'a secret' },
    '/api/onramp/session/s1': () => status,
  })
  // Keeps a real window from opening, and records the address for the check below.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const onSwap = vi.fn()
  const panel = (
    <CardBuyPanel
      coin="sol"
      sym="BSV"
      chainName="Solana"
      address="mine"
      forBsv
      explorer={String}
      onArrived={() => {}}
      onSwap={onSwap}
    />
  )
  const first = render(panel)
  fireEvent.change(await screen.findByLabelText('Dollars of BSV, bought as SOL to buy'), { target: { value: '50' } })
  fireEvent.click(screen.getByRole('button', { name: 'Buy SOL for BSV with Stripe' }))
  await screen.findByRole('button', { name: "Open Stripe's page again" })
  expect(services.posted('/api/onramp/session')).toEqual([{ coin: 'sol', address: 'mine', usd: '50' }])
  // The client secret travels in the part after the hash, which browsers don't send to a server,
  // and it must not be written to storage.
  expect(open.mock.calls[0]?.[0]).toMatch(/\/buy\.html#cs=a%20secret&pk=pk$/)
  expect(JSON.stringify(localStorage)).not.toContain('a secret')
  // Unmounting stands for closing the dialog. The panel rendered next shares no React state with
  // the first, so it has to find the purchase again by itself.
  first.unmount()

  status = { status: 'fulfillment_complete', amount: '0.5', transaction: 'tx' }
  render(panel)
  expect(await screen.findByText(/^0\.5 SOL arrived in this wallet\./)).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Swap to BSV' }))
  // 0.5 SOL less the 0.002 kept for fees. The press also forgets the purchase, which is why the
  // empty form is back afterwards.
  expect(onSwap).toHaveBeenCalledWith('0.498')
  expect(await screen.findByLabelText('Dollars of BSV, bought as SOL to buy')).toBeTruthy()
})
