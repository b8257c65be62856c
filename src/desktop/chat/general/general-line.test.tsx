/*
 * Renders one line that is dated exactly a day back and checks that no text on the screen looks
 * like a clock time.
 */
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import type { Line } from '../lines/line.ts'
import { GeneralLine, type LineCalls } from './general-line.tsx'

test('a message of another day shows its day, not an hour that could be today', () => {
  const said = { words: 'Morning.', who: 'Kofi', from: null, pic: null, pics: [], own: false, reactions: {} }
  const line: Line = { id: 1, mid: '', ts: unixNow() - 86_400, ...said }
  // An empty `calls` is enough here, because drawing a line calls none of its handlers.
  render(<GeneralLine line={line} follows={false} me="" menu={null} calls={{} as LineCalls} />)
  expect(screen.queryByText(/\d:\d\d/)).toBeNull()
})
