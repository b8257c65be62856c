/*
 * Renders Timeline with a page of two versions and presses both buttons, to check which one is
 * marked CURRENT and what onView receives. The mark follows the txid of page.current, not the
 * largest ts.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Version } from './pages.ts'
import { Timeline } from './versions.tsx'

afterEach(cleanup)

test('the version that the page shows is the current one, even if the clock of another author is ahead', () => {
  const version = (title: string, ts: number): Version => ({ txid: title, ts, title, parent: null })
  const early = version('By a fast clock', 9_000)
  const shown = version('Shown', 5_000)
  const page = { subject: 'kiln', current: shown, history: [early, shown], edges: [], body: '', network: null }
  const view = vi.fn()
  render(<Timeline page={page} viewed={null} onView={view} />)
  const buttons = screen.getAllByRole('button')
  for (const button of buttons) fireEvent.click(button)
  expect(buttons.map(({ textContent }) => textContent?.endsWith('CURRENT'))).toEqual([false, true])
  // Pressing the current version hands over null, the older one itself.
  expect(view.mock.calls).toEqual([[early], [null]])
})
