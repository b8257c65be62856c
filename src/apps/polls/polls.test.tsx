/*
 * Draws the whole app and uses it as a person would, with requests and the wallet replaced by
 * fakes. Both fakes must be in place before render, because the app reads from them as soon as it
 * is drawn. The tests cover what must outlast a change of page or a slow network: a half-written
 * election and a vote just cast.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import Polls from './polls.tsx'

/**
 * Holds the function that undoes the current test's fake requests. It starts as one that does
 * nothing, so the hook can call it even if no fake was set.
 */
let putBack = () => {}
afterEach(() => putBack())

test('an election that is being written is kept while the user looks at another poll', async () => {
  const poll = { txid: 'ab'.repeat(32), question: 'Rye or white?', options: ['Rye', 'White'], closes: unixNow() + 999 }
  putBack = answerRequests(async () => Response.json({ polls: [{ ...poll, mode: 'open', status: 'open' }] }))
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  render(<Polls walletName="Ann" />)
  const ask = () => fireEvent.click(screen.getByRole('button', { name: 'New election' }))
  // Looks the field up anew each time, because the form leaves the page when a poll is opened and
  // comes back as another element.
  const question = () => screen.getByLabelText<HTMLInputElement>('The question')
  await screen.findByText('Rye or white?')
  ask()
  fireEvent.change(question(), { target: { value: 'Who keeps the lantern money?' } })
  // In a wide window, the polls are next to the form.
  fireEvent.click(screen.getByText('Rye or white?'))
  ask()
  expect(question().value).toBe('Who keeps the lantern money?')
})

test('a vote counts and stays marked before the network shows it', async () => {
  const txid = 'cd'.repeat(32)
  const poll = { txid, question: 'Rye or white?', options: ['Rye', 'White'], closes: unixNow() + 999 }
  const shown = { ...poll, mode: 'open', status: 'open', ledger: [] }
  // Only a POST gets a new txid. Every other request, before and after the vote, gets the same
  // poll with an empty ledger, so the network never shows the vote here.
  putBack = answerRequests(async (_, init) =>
    Response.json(init?.method === 'POST' ? { txid: 'ef'.repeat(32) } : { ...shown, polls: [shown] }),
  )
  const signer = { ...IDENTITY, via: 'quenrix' as const }
  fakeFacade({
    wallet: { identityAddress: IDENTITY, signer, signRecord: (record) => ({ ...record, pub: '', sig: '' }) },
  })
  render(<Polls walletName="Ann" />)
  fireEvent.click(await screen.findByText('Rye or white?'))
  fireEvent.click(await screen.findByRole('radio', { name: /Rye/ }))
  fireEvent.click(screen.getByRole('button', { name: 'Vote' }))
  await screen.findByText('Voted.')
  expect(screen.getByRole<HTMLInputElement>('radio', { name: /Rye/ }).checked).toBe(true)
  expect(screen.queryByRole('button', { name: 'Vote' })).toBeNull()
  // The answers hold no counts, so this 1 can come only from the vote just cast.
  expect(screen.getByText('1 · 100%')).toBeTruthy()
})
