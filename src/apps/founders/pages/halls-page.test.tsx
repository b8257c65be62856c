/*
 * Renders the founders' page of pictures against a faked wallet and a canned answer, and checks
 * that a very long title reaches the screen cut short.
 */
import { render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { HallsPage } from './halls-page.tsx'

test('a reported picture with an endless title can still be taken down: only the start of the title is laid out', async () => {
  fakeFacade({ wallet: { signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: 's' }) } })
  // At 50,000 letters, a title laid out whole would break the limit of 2,000 below.
  const reported = [{ ref: '', title: 'ب'.repeat(50_000), reports: 1, whys: [] }]
  onTestFinished(answerRequests(async () => Response.json({ status: {}, reported, held: [] })))
  render(<HallsPage />)
  expect((await screen.findByText(/^ب/)).textContent?.length).toBeLessThan(2_000)
})
