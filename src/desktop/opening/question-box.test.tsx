// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { QuestionBox } from './question-box.tsx'
import { answerForClosed, ask } from './questions.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

test('questions are asked one by one, a hasty press answers none, and a closed window gets a "no"', async () => {
  render(<QuestionBox />)
  const answers: string[] = []
  const put = (window: number, title: string, danger = false) =>
    ask(window, { title, detail: '', danger }).then((yes) => answers.push(`${title} ${yes}`))
  await act(async () => {
    void put(1, 'Show a picture?')
    void put(2, 'Pay?', true)
    void put(3, 'Post?')
  })
  press('Yes')
  await act(() => vi.advanceTimersByTimeAsync(500))
  expect(answers).toEqual([])
  press('Yes')
  await act(() => vi.advanceTimersByTimeAsync(100))
  // This press was meant for the first question.
  press('Yes, do it')
  await act(async () => answerForClosed((id) => id !== 3))
  expect(answers).toEqual(['Show a picture? true', 'Post? false'])
  await act(() => vi.advanceTimersByTimeAsync(500))
  press('No')
  await act(async () => {})
  expect(answers.at(-1)).toBe('Pay? false')
  expect(screen.queryByRole('dialog')).toBeNull()
})
