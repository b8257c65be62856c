import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { ClaimView } from './claim/claim-view.tsx'
import Declare from './declare.tsx'

let putBack = () => {}
afterEach(() => putBack())

test('a claim that is being written outlasts a look at a title', async () => {
  putBack = answerRequests(async (url) =>
    Response.json(url.includes('/titles') ? { titles: [{ slug: 'chess', title: 'chess' }] } : { title: 'chess' }),
  )
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  render(<Declare />)
  const why = () => screen.getByLabelText<HTMLTextAreaElement>('Why (optional)')
  // Here, as in a wide window, the form is next to the titles from the start.
  fireEvent.change(why(), { target: { value: 'Nine years of early mornings.' } })
  fireEvent.click(await screen.findByText('chess'))
  expect(screen.queryByLabelText('Why (optional)')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Declare' }))
  expect(why().value).toBe('Nine years of early mornings.')
})

test('who gives a reason until the vote is over hears that it does not count', async () => {
  const txid = 'cd'.repeat(32)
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
  challenge.status = 'closed'
  fireEvent.click(screen.getByRole('button', { name: 'Vote for Bo' }))
  await vi.waitFor(() =>
    expect(tell).toHaveBeenLastCalledWith({ tone: 'bad', text: 'Voting is over. Your vote was not sent.' }),
  )
  expect(written).not.toHaveBeenCalled()
})
