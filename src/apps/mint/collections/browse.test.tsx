/*
 * Renders the list of all collections with a faked network answer, and checks that a very long
 * name is cut before it is shown.
 */
import { render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { AllCollections } from './browse.tsx'

test('the list shows only the start of an endless name, which would take seconds to lay out', async () => {
  const collections = [{ id: 'owls', name: 'ب'.repeat(50_000), status: 'live' }]
  onTestFinished(answerRequests(async () => Response.json({ collections })))
  render(<AllCollections version={0} open={() => {}} create={() => {}} />)
  // Matches by the first letter only, as the full name is not expected on the page.
  expect((await screen.findByText(/^ب/)).textContent?.length).toBeLessThan(2_000)
})
