/*
 * Renders the log three times with the same conversation: before, during and at the end of an
 * answer. Between the last two, the user scrolls up.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { type AssistantState, NOTHING_YET } from '../core/state.ts'
import { Said } from './said.tsx'

afterEach(cleanup)

test('a user who has scrolled up to read stays there when the answer ends', () => {
  const state = (a: string, answering: string | null): AssistantState => ({
    ...NOTHING_YET,
    isReady: true,
    selected: 'a',
    answering,
    convos: [{ id: 'a', title: 'Bread', t: 0, persona: 'oramel', said: [{ q: 'How long?', a, pages: [] }], swaps: [] }],
  })
  const said = (a: string, answering: string | null) => (
    <Said state={state(a, answering)} name="Oramel" onAgain={() => {}} />
  )
  const { rerender } = render(said('', null))
  const log = screen.getByRole('log')
  // Fixed heights make the distances below exact.
  Object.defineProperties(log, { scrollHeight: { value: 900 }, clientHeight: { value: 100 } })
  rerender(said('Three', 'a'))
  expect(log.scrollTop).toBe(900)
  // 900 - 200 - 100 leaves 600 px to the end, far more than the 40 px within which the log still
  // follows.
  log.scrollTop = 200
  fireEvent.scroll(log)
  rerender(said('Three months.', null))
  expect(log.scrollTop).toBe(200)
})
