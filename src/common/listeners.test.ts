import { expect, test, vi } from 'vitest'
import { newListeners } from './listeners.ts'

test("a listener that fails is reported to the app's log, and the others still hear the news", () => {
  const report = vi.fn()
  vi.stubGlobal('reportError', report)
  const listeners = newListeners<string>()
  const heard = vi.fn()
  const failure = new Error('broken screen')
  listeners.subscribe(() => {
    throw failure
  })
  listeners.subscribe(heard)
  listeners.tell('news')
  expect([report.mock.calls, heard.mock.calls]).toEqual([[[failure]], [['news']]])
})
