import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeAudio } from './audio.testing.ts'

// The modules keep their state as long as the page is open, so each test loads them again.
beforeEach(() => {
  vi.resetModules()
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('the app only plays sounds if the user has switched them on, or asks to hear one', async () => {
  const heard = fakeAudio()
  const { playUiSound, setUiSoundsOn } = await import('./ui-sounds.ts')
  expect(playUiSound('open')).toBe(false)
  expect(heard.played).toEqual([])
  expect(playUiSound('vyk', true)).toBe(true)
  setUiSoundsOn(true)
  expect(playUiSound('open')).toBe(true)
  expect(heard.played.map(({ frequency }) => frequency)).toEqual([520, 392, 587.3])
})

test('no sound plays before the first press, and the audio is suspended soon after the last sound', async () => {
  const heard = fakeAudio({ pressed: false })
  const { playUiSound } = await import('./ui-sounds.ts')
  expect(playUiSound('open', true)).toBe(false)
  expect(heard.state).toBe('none')

  heard.press()
  playUiSound('coin', true)
  vi.advanceTimersByTime(4000)
  playUiSound('open', true)
  vi.advanceTimersByTime(4000)
  expect(heard.state).toBe('running')
  vi.advanceTimersByTime(2000)
  expect(heard.state).toBe('suspended')
  playUiSound('open', true)
  expect(heard.state).toBe('running')
})
