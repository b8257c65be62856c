/*
 * Drives the app's views through the DOM and checks what users keep, see or are told when
 * something changes midway: the page, a vote, the wallet or the choice to be anonymous. Tests that
 * need answers install a handler with `answerRequests` and keep the function it returns in
 * `putBack`, which `afterEach` calls. The wallet comes from `fakeFacade`, set up before the
 * render. Some handlers read a variable or object that the test changes later, so the same request
 * gets a different answer the second time.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { writingAt } from '#ui/controls/draft.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { ClaimView } from './claim/claim-view.tsx'
import { NO_REASON, ReasonForm } from './claim/reason-form.tsx'
import Declare from './declare.tsx'

/**
 * Starts as a no-op, so `afterEach` can call it before any handler is installed. It is not reset:
 * after a test that installs none, the previous function runs once more.
 */
let putBack = () => {}
afterEach(() => putBack())

test('a claim that is being written is kept while the user looks at a title', async () => {
  putBack = answerRequests(async (url) =>
    Response.json(url.includes('/titles') ? { titles: [{ slug: 'chess', title: 'chess' }] } : { title: 'chess' }),
  )
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  render(<Declare />)
  // A function and not a stored element, because the form leaves the DOM and a new textarea is
  // mounted later.
  const why = () => screen.getByLabelText<HTMLTextAreaElement>('Why (optional)')
  // Here, as in a wide window, the form is next to the titles from the start.
  fireEvent.change(why(), { target: { value: 'Nine years of early mornings.' } })
  fireEvent.click(await screen.findByText('chess'))
  // Without this check the last expectation could pass just because the form had never gone away.
  expect(screen.queryByLabelText('Why (optional)')).toBeNull()
  // The exact name picks the button beside the search, not the longer one on the title page. It
  // opens `declare` with an empty title, whose page key differs from that of `home`, so the form
  // is mounted anew and its text can't come from the old component's state.
  fireEvent.click(screen.getByRole('button', { name: 'Declare' }))
  expect(why().value).toBe('Nine years of early mornings.')
})

test('if the vote closes while the user writes a reason, they are told that their vote was not sent', async () => {
  const txid = 'cd'.repeat(32)
  // Closes a minute from now, so by the clock the vote stays open for the whole test; only
  // `status` ends it.
  const challenge = { txid, status: 'open', challenger: null, contender: { name: 'Bo' }, closes: unixNow() + 60 }
  const claim = { txid: 'ab'.repeat(32), slug: 'chess', title: 'chess', claimant: { name: 'Ann' }, backs: 0 }
  const written = vi.fn()
  putBack = answerRequests(async (url, init) => {
    if (init?.method === 'POST') written()
    return Response.json(url.includes('/me/') ? { number: 12 } : { ...claim, challenges: [challenge] })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  const tell = vi.fn()
  render(<ClaimView txid={claim.txid} title="chess" slug="chess" around={{ tell, go: () => {} }} />)
  fireEvent.click(await screen.findByRole('button', { name: /Bo/ }))
  fireEvent.change(await screen.findByLabelText('Your reason'), { target: { value: 'She never sleeps.' } })
  // The handler serializes this same object for each answer, so the page has shown an open vote
  // and the next read of the claim says it is closed.
  challenge.status = 'closed'
  fireEvent.click(screen.getByRole('button', { name: 'Vote for Bo' }))
  // Only the last call counts: `useWork`, for one, clears the news with `tell(null)` before it
  // runs a task.
  await vi.waitFor(() =>
    expect(tell).toHaveBeenLastCalledWith({ tone: 'bad', text: 'Voting is over. Your vote was not sent.' }),
  )
  expect(written).not.toHaveBeenCalled()
})

test('the message on a page is not removed by a late answer for the page before', async () => {
  let failLate = () => {}
  putBack = answerRequests(async (url, init) => {
    if (url.includes('/titles')) return Response.json({ titles: [{ slug: 'chess', title: 'chess' }] })
    if (url.includes('/declare/')) return Response.json({ title: 'chess' })
    if (init?.method === 'POST') return Response.json({ error: 'The house is asleep.' }, { status: 400 })
    // A request that no line above answers hangs here until the test calls `failLate`, which holds
    // the resolver of the latest such request. The chain button's request ends up here, so it can
    // fail after the user has moved on.
    await new Promise<void>((done) => (failLate = done))
    return Response.json({}, { status: 404 })
  })
  // Signs nothing: it copies the record and adds two fields. `as never` makes the result
  // assignable to whatever type the facade expects.
  const signRecord = (record: object) => ({ ...record, pub: IDENTITY.pub, sig: '' }) as never
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' }, signRecord } })
  render(<Declare />)
  fireEvent.click(await screen.findByText('chess'))
  // The same element is read again after the page change, so the button has to stay mounted while
  // `Top` switches branches.
  const onChain = screen.getByRole('button', { name: /straight from the chain/ })
  fireEvent.click(onChain)
  fireEvent.click(screen.getByRole('button', { name: 'every title' }))
  fireEvent.change(screen.getByLabelText('I am the best at'), { target: { value: 'chess' } })
  fireEvent.click(screen.getByRole('button', { name: 'Declare it' }))
  await screen.findByText(/The house is asleep/)
  // The failure belongs to the task begun on the title page, so its news should be filed under
  // `title chess` and leave the message under `home` alone.
  failLate()
  // `useWork` tells a failure before its action ends, so once the button is no longer busy, the
  // late news has been handed over and the check below means something.
  await vi.waitFor(() => expect(onChain.getAttribute('aria-busy')).toBe('false'))
  expect(screen.getByText(/The house is asleep/)).toBeTruthy()
})

test('a user who has backed a claim can back it with another wallet, too', async () => {
  const claim = { txid: 'ab'.repeat(32), slug: 'chess', title: 'chess', claimant: { name: 'Ann' }, backs: 0 }
  putBack = answerRequests(async (url, init) => {
    if (init?.method === 'POST') return Response.json({ txid: 'ef'.repeat(32) })
    return Response.json(url.includes('/me/') ? { number: 12 } : claim)
  })
  const signRecord = (record: object) => ({ ...record, pub: IDENTITY.pub, sig: '' }) as never
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' }, signRecord } })
  render(<ClaimView txid={claim.txid} title="chess" slug="chess" around={{ tell: () => {}, go: () => {} }} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Back it up' }))
  fireEvent.change(await screen.findByLabelText('Your reason'), { target: { value: 'She never sleeps.' } })
  // With the form open, more than one button can have this name; the last in document order is the
  // one that sends.
  fireEvent.click(screen.getAllByRole('button', { name: 'Back it up' }).at(-1) as HTMLElement)
  await screen.findByRole('button', { name: '✓ You backed it' })
  // The facade still holds the same identity, so it is the event alone that must make the page
  // forget the earlier backing.
  announce('quenrix:signer')
  await screen.findByRole('button', { name: 'Back it up' })
})

test('after switching wallets, a user whose number cannot be read is not told to get one', async () => {
  let isDown = false
  const claim = { txid: 'ab'.repeat(32), slug: 'chess', title: 'chess', claimant: { name: 'Ann' }, backs: 0 }
  putBack = answerRequests(async (url) => {
    if (!url.includes('/me/')) return Response.json(claim)
    // `number: null` is an answer, namely that the user has none. A 503 says nothing about the
    // number, and the page must keep the two apart.
    return isDown ? Response.json({}, { status: 503 }) : Response.json({ number: null })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  render(<ClaimView txid={claim.txid} title="chess" slug="chess" around={{ tell: () => {}, go: () => {} }} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Back it up' }))
  // Waits until the old wallet's message is really there; otherwise its absence at the end would
  // prove nothing.
  await screen.findByText(/^Only number holders/)
  isDown = true
  announce('quenrix:signer')
  await screen.findByLabelText('Your reason')
  expect(screen.queryByText(/^Only number holders/)).toBeNull()
})

test('somebody who turns anonymous after their wallet put a proof on chain reads that it leads back to them', async () => {
  const draft = writingAt('a reason with a proof', NO_REASON)
  // A `file` proof went on chain from the wallet, unlike a fingerprint. Putting it into the draft
  // directly spares the test the upload.
  draft.change({ proofs: [{ kind: 'file', ref: `${'ab'.repeat(32)}_0`, type: 'image/png', name: 'cup.png' }] })
  const work = { busy: false, run: () => {} }
  const rest = { heading: 'Why?', sendLabel: 'Crush it', isVote: false, onSend: () => {}, onCancel: () => {} }
  render(<ReasonForm draft={draft} work={work} {...rest} />)
  expect(screen.queryByText(/can be traced back to you/)).toBeNull()
  // `ProofPicker` gives its warning only while it asks about a new file. Here the choice comes
  // after the upload, so the form has to warn by itself.
  fireEvent.click(screen.getByRole('radio', { name: 'anonymously' }))
  await screen.findByText(/can be traced back to you/)
})
