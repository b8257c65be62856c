// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { keepPurchase } from '#people/market/buying/purchases.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, sampleSent } from '../../../../test/samples.ts'
import { Orders } from './orders.tsx'

// The first two tests use fake timers. Without the reset, the later tests would wait on a clock
// that nobody moves on.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

// The component is rendered once and never touched again, so the new text can only come from the
// repeated read.
test('a seller who keeps the page open sees that their parcel arrived', async () => {
  vi.useFakeTimers()
  const order = { txid: 'c'.repeat(64), listing: null, title: 'Mug', total: 5, ts: 0, escrow: false, buyer: 'somebody' }
  // The answer below reads this variable at each request, so assigning to it changes what the next
  // read finds.
  let status = 'shipped'
  // Only the address of the order lists gets an answer with content; all other requests end in a
  // 404.
  const putBack = answerRequests(async (url) =>
    url.includes('/orders/')
      ? Response.json({ buying: [], selling: [{ ...order, status, seller: IDENTITY.address }] })
      : Response.json({}, { status: 404 }),
  )
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const work = { busy: false, run: vi.fn() }
  render(<Orders me={IDENTITY.address} work={work as never} tell={() => {}} places={null} />)
  // Advancing inside `act` lets the answers arrive and React render before the next expectation
  // runs.
  const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  await pass(1_000)
  expect(screen.getByText('Waiting for the buyer to say that it arrived.')).toBeTruthy()
  status = 'complete'
  // 25 seconds is longer than the 20 seconds between two reads, so at least one new read falls
  // within it.
  await pass(25_000)
  expect(screen.getByText('It arrived.')).toBeTruthy()
  putBack()
})

test('a buyer who keeps the page open signs for a refund once the seller has raised a problem', async () => {
  vi.useFakeTimers()
  const { address: me } = IDENTITY
  const order = {
    txid: 'd'.repeat(64),
    listing: null,
    title: 'Mug',
    total: 5,
    ts: 0,
    escrow: true,
    buyer: me,
    seller: '1Ann',
  }
  let status = 'paid'
  const asked: string[] = []
  const putBack = answerRequests(async (url) => {
    // Every address is noted, because the test recognises the signing by the request for this
    // order's escrow.
    asked.push(url)
    return Response.json({ buying: [{ ...order, status }], selling: [] })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  render(<Orders me={me} work={{ busy: false, run: vi.fn() }} tell={() => {}} places={null} />)
  const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  const isSigning = () => asked.some((url) => url.endsWith(`/escrow/${order.txid}`))
  await pass(1_000)
  // Without this check, a page that asks for the escrow of every paid order would pass as well.
  expect(isSigning()).toBe(false)
  status = 'disputed'
  await pass(25_000)
  expect(isSigning()).toBe(true)
  putBack()
})

test('a buyer whose address did not reach the seller is warned, also after a second try', async () => {
  // The wallet's payment succeeds, but every request fails, so the sealed address cannot be
  // delivered.
  const putBack = answerRequests(async () => Response.json({}, { status: 404 }))
  const { address: me } = IDENTITY
  const sent = sampleSent({ txid: 'b'.repeat(64), satoshisSent: 900 })
  fakeFacade({ wallet: { identityAddress: IDENTITY, send: sent } })
  // `me` has to match the user of the page, and there is no txid: both are needed for the page to
  // offer 'Send it again'.
  const order = { id: 'd', me, listing: 'a'.repeat(64), title: 'Mug', seller: null, at: unixNow(), shipTo: 'sealed' }
  keepPurchase({ ...order, total: 900, toSeller: 882, inEscrow: false, request: { to: '1Ann', satoshis: 900 } })
  const tell = vi.fn()
  // Starts the task without waiting for it, so the test itself has to wait until `tell` is called.
  const work = { busy: false, run: (task: () => Promise<void>) => void task() }
  render(<Orders me={me} work={work} tell={tell} places={null} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Send it again' }))
  await waitFor(() => expect(tell).toHaveBeenCalled())
  // The purchase must be reported as made and the tone must still be bad, since the buyer now has
  // to act.
  expect(tell).toHaveBeenCalledWith({ tone: 'bad', text: expect.stringMatching(/^Bought\. .*could not be sent/) })
  putBack()
})

test('a buyer sees whether an arbiter gave them their money back', async () => {
  const { address: me } = IDENTITY
  const order = { listing: null, total: 1_000, ts: 0, escrow: true, status: 'resolved', buyer: me, seller: '1Ann' }
  // The title doubles as the state of the escrow: 'refunded' gets a txid of 64 zeros and
  // 'released' one of 64 ones. The title is also the label by which the card is found.
  const buying = ['refunded', 'released'].map((title, at) => ({ ...order, title, txid: `${at}`.repeat(64) }))
  const putBack = answerRequests(async (url) => {
    // A request for the escrow of one of the two orders gets its state; any other request gets the
    // order lists.
    const moved = buying.find(({ txid }) => url.endsWith(`/escrow/${txid}`))
    return Response.json(moved ? { state: moved.title, sats: 1_000, fee: 60 } : { buying, selling: [] })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  render(<Orders me={me} work={{ busy: false, run: vi.fn() }} tell={() => {}} places={null} />)
  const shown = async (title: string) => (await screen.findByRole('article', { name: title })).textContent
  // 1,000 sats less the fee of 60 leaves 940 sats, which is 0.0000094 BSV.
  await waitFor(async () => expect(await shown('refunded')).toContain('You got 0.0000094 BSV back.'))
  // 'released' neither starts with 'refund' nor equals 'held', so `proceedsText` falls through to
  // its last text for buyers.
  await waitFor(async () => expect(await shown('released')).toContain('The money went to the seller.'))
  putBack()
})
