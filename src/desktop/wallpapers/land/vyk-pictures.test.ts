// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { showVyk } from './vyk-pictures.ts'

afterEach(() => vi.useRealTimers())

test.each([
  [false, 4],
  [true, 1],
])('the vyk breathes in and out, unless its user wants less motion (%s)', (matches, pictures) => {
  vi.useFakeTimers()
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches } as MediaQueryList)
  const canvas = document.createElement('canvas')
  const drawn: string[][] = []
  const pen = { fillRect: (x: number, y: number) => drawn.at(-1)?.push(`${x},${y}`) }
  Object.assign(canvas, {
    getContext: () => {
      drawn.push([])
      return pen
    },
  })
  const stop = showVyk(canvas, 'asleep')
  vi.advanceTimersByTime(16_000)
  stop()
  vi.advanceTimersByTime(60_000)
  expect(drawn).toHaveLength(pictures)
  expect(drawn[2]).toEqual(matches ? undefined : drawn[0])
})
