import { expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { openStudio } from './studio.ts'

test('the network is not asked for the canvas while nobody sees the page', async () => {
  vi.useFakeTimers()
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1)
  const ask = vi.fn(async () => new Response(null, { status: 404 }))
  const restore = answerRequests(ask)
  const studio = openStudio(document.createElement('canvas'))
  await vi.advanceTimersByTimeAsync(1_000)
  ask.mockClear()

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).not.toHaveBeenCalled()
  hidden.mockReturnValue(false)
  await vi.advanceTimersByTimeAsync(5_000)
  expect(ask).toHaveBeenCalled()

  studio.end()
  restore()
  vi.useRealTimers()
})
