// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { WebAccountsPanel } from './web-accounts-panel.tsx'

afterEach(cleanup)

test('if the accounts cannot be read, the panel says so', async () => {
  // A 503 for each request makes the panel's first reading fail.
  const putBack = answerRequests(async () => new Response(null, { status: 503 }))
  const { pub: _pub, address, send: _send, ...wallet } = person('ann')
  fakeFacade({ wallet })
  render(<WebAccountsPanel address={address} />)
  // The button needs a list, so finding it shows that a failed reading ends in an empty list with
  // the error beside it, and not in an endless spinner.
  await screen.findByRole('button', { name: 'Make my web account' })
  expect(screen.getByRole('alert').textContent).not.toBe('')
  putBack()
})
