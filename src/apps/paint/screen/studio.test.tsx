/*
 * Tests the studio through the calls it returns, with a stubbed network and animation frames that
 * never run, so only timers and direct calls move it on. Both tests end their studio, because its
 * reading timer would otherwise go on.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { easel } from '../canvas/easel.ts'
import { openStudio } from './studio.ts'

const ask = vi.fn(async () => new Response(null, { status: 404 }))
afterAll(answerRequests(ask))

test('the network is not asked for the canvas while nobody sees the page', async () => {
  vi.useFakeTimers()
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1)
  const studio = openStudio(document.createElement('canvas'))
  await vi.advanceTimersByTimeAsync(1_000)
  // Opening the studio reads at once, so the calls made up to here are forgotten before the page
  // is hidden.
  ask.mockClear()

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).not.toHaveBeenCalled()
  hidden.mockReturnValue(false)
  // One whole reading interval, so a reading has to fall due within it.
  await vi.advanceTimersByTimeAsync(5_000)
  expect(ask).toHaveBeenCalled()

  studio.end()
  vi.useRealTimers()
})

test('the zoom beside the keys is that of the canvas after the phone was turned', () => {
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1)
  const bounds = { x0: 0, y0: 0, x1: 255, y1: 159 }
  easel.take({ bounds, payees: null, keys: new Float64Array(), colours: new Uint32Array(), counts: new Uint32Array() })
  const canvas = document.createElement('canvas')
  const studio = openStudio(canvas)
  // One studio is resized twice, so the second scale shows that the state follows the canvas and
  // does not keep its first value.
  const shown = [900, 300].map((width) => {
    vi.spyOn(canvas, 'clientWidth', 'get').mockReturnValue(width)
    studio.resized()
    return studio.state().scale
  })
  expect(shown).toEqual([2, 1])
  studio.end()
})
