// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { runCity } from './run-city.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a city behind another app asks for no frames, and looks for other devices when its player comes back', () => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance', 'setInterval'] })
  let see = (_: boolean) => {}
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (seen: { isIntersecting: boolean }[]) => void) {
        see = (isIntersecting) => tell([{ isIntersecting }])
      }
      /**
       * Reports the element as seen at once, which is what starts the frames in this test.
       */
      observe = () => see(true)
      disconnect() {}
    },
  )
  const ask = vi.spyOn(globalThis, 'requestAnimationFrame')
  const host = {
    container: document.createElement('div'),
    // While time is held no weeks go by, so the bare `sim` below is never ticked; frames are asked
    // for all the same.
    isHeld: () => true,
    onWeek() {},
    onFigures() {},
    keep: vi.fn(),
    onBack: vi.fn(),
    onEnd() {},
  }
  const stop = runCity({ sim: { tick: 0, events: [] }, speed: 'normal' } as unknown as CityInPlay, host)
  vi.advanceTimersByTime(1000)
  expect(ask.mock.calls.length).toBeGreaterThan(50)

  see(false)
  ask.mockClear()
  vi.advanceTimersByTime(1000)
  expect(ask).not.toHaveBeenCalled()
  // Only 2 of the 15 seconds between regular keeps have passed, so this call comes from going out
  // of sight.
  expect(host.keep).toHaveBeenCalledWith(false)
  expect(host.onBack).not.toHaveBeenCalled()

  see(true)
  vi.advanceTimersByTime(1000)
  expect(ask).toHaveBeenCalled()
  // The first sighting was no return, since the city had not been away; only the second one
  // counts.
  expect(host.onBack).toHaveBeenCalledOnce()
  stop()
})
