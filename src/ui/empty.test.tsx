// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { NothingYet } from './empty.tsx'

afterEach(() => void vi.restoreAllMocks())

test('an empty list does not say that there is nothing while there is no connection', () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  render(<NothingYet title="You have no sites yet" />)
  expect(screen.queryByText('You have no sites yet')).toBeNull()
  // The changed property alone renders nothing anew. The `online` event does that, and `act`
  // applies the update before the text is looked for.
  online.mockReturnValue(true)
  act(() => void window.dispatchEvent(new Event('online')))
  expect(screen.getByText('You have no sites yet')).toBeTruthy()
})
