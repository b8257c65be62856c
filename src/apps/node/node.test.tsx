/*
 * Renders the whole page on its mining tab with a network that answers only half of the requests.
 * It checks that a good answer about the pool doesn't hide the missing one about the machines.
 */
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import Crask from './node.tsx'

afterEach(cleanup)

test('if the network answers about the pool but not about the machines, the page says so', async () => {
  // Must be set before the page renders, because the tab is read from storage only for the first
  // state.
  localStorage.setItem('crask.tab', 'mine')
  const putBack = answerRequests(async (url) =>
    url.endsWith('/api/pool') ? Response.json({ listening: true }) : new Response('', { status: 503 }),
  )
  fakeFacade({ wallet: { receiveAddress: { address: '1Ann' } as never } })
  render(<Crask />)
  expect(await screen.findByText('The network did not answer.', {}, { timeout: 3_000 })).toBeTruthy()
  putBack()
})
