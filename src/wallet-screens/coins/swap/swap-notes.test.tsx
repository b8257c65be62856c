// @vitest-environment happy-dom
import { P2PKH, Transaction } from '@bsv/sdk'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { changeZortaSwap, type KeptZortaSwap, keepZortaSwap, openZortaSwapFor } from '#chains/swap/kept-swaps.ts'
import { type CoinsHub, CoinsHubContext } from '#ui/coins/coins-hub.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../../test/samples.ts'
import { playServices, type Services } from '../services.testing.ts'
import { SwapNotes } from './swap-notes.tsx'

const HOUR = 3_600_000
/**
 * A real transaction that pays 500,000,000 satoshis, or 5 BSV, to the wallet's own address. Its
 * computed id is used both as `payout_txid` and in the `/api/rawtx/` path, so a look at the payout
 * finds this hex.
 */
const payout = new Transaction()
payout.addOutput({ satoshis: 500_000_000, lockingScript: new P2PKH().lock(IDENTITY.address) })
const PAID_OUT = { status: 'completed', payout_txid: payout.id('hex') }
/**
 * Builds a new Response for each case, because the body of a Response can be read only once.
 */
const unknownOrder = () => Response.json({ detail: 'No such payment.' }, { status: 404 })

let services: Services
beforeEach(() => {
  localStorage.clear()
  services = playServices({ [`/api/rawtx/${payout.id('hex')}`]: { hex: payout.toHex() } })
})
afterEach(() => {
  cleanup()
  services.stop()
})

/**
 * Keeps a swap that is two hours old, paid, still waiting and promised at least 5 BSV. `change` is
 * spread last, so a case names just what differs.
 */
function keep(id: string, change: Partial<KeptZortaSwap> = {}): void {
  const sides = { from: 'SOL', to: 'BSV', chain: 'sol', amount: '1.5', least: '5' } as const
  const at = { payTo: 'there', fromAddress: 'mine', toAddress: IDENTITY.address, expiresAt: 0 }
  const stand = { paidTxid: 'paid', payoutTxid: null, status: 'waiting', done: false }
  keepZortaSwap({ id, ...sides, ...at, ...stand, createdAt: Date.now() - 2 * HOUR, ...change })
}

/**
 * Cleans up first, so a second call in a test stands for opening the home again: the components
 * start anew, but localStorage keeps the swaps.
 */
function openHome(sol = 'mine') {
  cleanup()
  const facade = fakeFacade({ wallet: { refresh: sampleState() } })
  const hub = { chains: { accounts: { sourceId: null, sol, evm: null, bells: null, saito: null } } }
  render(
    <CoinsHubContext value={hub as CoinsHub}>
      <SwapNotes />
    </CoinsHubContext>,
  )
  return facade
}

test.each<[string, Partial<KeptZortaSwap>, object, RegExp]>([
  ['ended too early', {}, { status: 'expired' }, /Your 1.5 SOL went out, but Zorta says that the order ended/],
  ['failed', {}, { status: 'failed' }, /Anything it took is sent back/],
  ['is no longer known', {}, unknownOrder(), /Your 1.5 SOL went out, but Zorta no longer knows the order/],
  [
    'is no longer known, and may not have been paid',
    { paidTxid: null },
    unknownOrder(),
    /Your 1.5 SOL may have gone out, but Zorta no longer/,
  ],
  ['brought less than promised', { least: '5.83' }, PAID_OUT, /5 BSV arrived. It had promised at least 5.83/],
])('the home shows a swap that %s until the user has read it', async (_, change, heard, told) => {
  keep('one', change)
  // The user has swapped again since then, but still has to hear about the first swap.
  keep('two', { createdAt: Date.now(), status: 'completed', done: true })
  // The kept swap still says "waiting". The notice can appear only after the look on mount has
  // heard this answer and stored it.
  services.answers['/pay/one'] = heard
  const facade = openHome()
  await screen.findByText(told)
  // `lookAt` reads the wallet again when it stores an end, so one ended swap means one refresh.
  expect(facade.argsOf('wallet.refresh')).toHaveLength(1)
  openHome()
  screen.getByText(told)
  // The unread bad end comes before the newer swap 'two', which is completed and done. After OK
  // sets `isRead`, neither is open.
  expect(openZortaSwapFor('mine')?.id).toBe('one')
  fireEvent.click(screen.getByRole('button', { name: 'OK' }))
  expect(screen.queryByText(told)).toBeNull()
  openHome()
  expect(screen.queryByText(told)).toBeNull()
  expect(openZortaSwapFor('mine')).toBeNull()
})

// In each case the order is not treated as badly ended: the first swap is too new, the second
// answer is a 404 without the partner's JSON, and the third brought 5 BSV against a promise of 5,
// which is not short.
test.each<[string, Partial<KeptZortaSwap>, object]>([
  ['a new swap that the restarted partner does not know', { createdAt: Date.now() }, unknownOrder()],
  ['a swap if something in front of the partner answers', {}, new Response('<html>Not found</html>', { status: 404 })],
  ['a swap that went well, which its own dialog says', {}, PAID_OUT],
])('the home says nothing about %s', async (_, change, heard) => {
  keep('one', change)
  services.answers['/pay/one'] = heard
  openHome()
  await waitFor(() => expect(services.asked).toContain('/pay/one'))
  await vi.waitFor(() => expect(openZortaSwapFor('mine')).toMatchObject({ done: false }))
  expect(screen.queryByRole('status')).toBeNull()
})

test('the home says nothing about the swaps of another wallet', () => {
  keep('one', { status: 'expired', done: true })
  openHome('another')
  expect(screen.queryByRole('status')).toBeNull()
})

test.each([
  ['failed', { status: 'failed' }],
  ['went well', PAID_OUT],
])('if its dialog has already said that a swap %s, the home does not say it again', async (_, heard) => {
  keep('one')
  services.answers['/pay/one'] = heard
  openHome()
  // Runs before the answer to the home's first look is handled. `lookAt` then finds the swap done
  // and returns without storing or showing anything.
  changeZortaSwap('one', { status: heard.status, done: true, isRead: true })
  // Nothing visible marks the end of the look, so the test gives it a moment before checking that
  // no notice came of it.
  await new Promise((done) => setTimeout(done, 100))
  expect(services.asked).toContain('/pay/one')
  expect(openZortaSwapFor('mine')).toBeNull()
})
