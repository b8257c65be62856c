/*
 * Plays effects through a fake audio output with a stubbed `fetch`, and checks the listed sound
 * files against the disk. `effects.ts` keeps its output, switch, count and loads in module
 * variables, so the first three tests import a fresh copy through `newPage`. `playSound` counts a
 * call at once, but the sound starts after its load settles, so the tests wait for `heard.played`.
 */
import { existsSync, readFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeAudio } from '#ui/sounds/audio.testing.ts'
import { SOUND_FILES } from './sound-files.ts'
import { SOUNDTRACK } from './soundtrack.ts'

beforeEach(() => void vi.resetModules())
afterEach(() => void vi.unstubAllGlobals())

async function newPage() {
  const heard = fakeAudio()
  const asked: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    return new Response()
  })
  return { heard, asked, ...(await import('./effects.ts')) }
}

test('sound effects wait for the first press, are loaded once, and keep within their limits', async () => {
  const { heard, asked, playSound, soundsPlayed, startSounds } = await newPage()
  playSound('pistol')
  expect(soundsPlayed()).toBe(0)

  startSounds()
  // Volume 3 is clamped to 2 and pan -2 to -1, while the rate passes unchanged. The second call
  // shares the first one's load, so one address is asked for.
  playSound('pistol', { volume: 3, pan: -2, rate: 1.12 })
  playSound('pistol')
  await vi.waitFor(() => expect(heard.played).toHaveLength(2))
  expect(soundsPlayed()).toBe(2)
  expect(asked).toEqual(['./maze/sounds/pistol.mp3'])
  expect(heard.played[0]).toMatchObject({ gain: 2, pan: -1, playbackRate: 1.12 })
})

test('a sound effect whose file did not load is heard the next time', async () => {
  const { heard, playSound, startSounds } = await newPage()
  startSounds()
  const lost = vi.fn(async () => Promise.reject(new TypeError('fetch failed')))
  vi.stubGlobal('fetch', lost)
  playSound('pistol')
  await vi.waitFor(() => expect(lost).toHaveBeenCalledOnce())
  // `lost` was called, but its rejection may not have reached the `catch` that forgets the load.
  // Without this wait, the next call could share the failed load and stay silent.
  await new Promise((done) => setTimeout(done))
  vi.stubGlobal('fetch', async () => new Response())
  playSound('pistol')
  await vi.waitFor(() => expect(heard.played).toHaveLength(1), 1_000)
})

test('the sound switch silences the effects that are playing, and those that would follow', async () => {
  const { heard, playSound, setSoundsOff, soundsPlayed, startSounds } = await newPage()
  startSounds()
  const [master] = heard.gains
  expect(master?.value).toBe(1)
  setSoundsOff(true)
  expect(master?.value).toBe(0)
  playSound('pistol')
  expect(soundsPlayed()).toBe(0)
  setSoundsOff(false)
  expect(master?.value).toBe(1)
})

test('every sound effect and every track has its file', () => {
  const files = [...Object.values(SOUND_FILES), ...SOUNDTRACK.map(({ file }) => file)]
  expect(files).toHaveLength(52)
  // Effects that are part of the script can have a `data:` address, which has no file in `public`.
  const missing = files.filter((file) => !file.startsWith('data:') && !existsSync(`public/${file}`))
  expect(missing).toEqual([])
})

test.each(SOUNDTRACK)('the track $name is as long as the soundtrack says', ({ file, seconds }) => {
  const bytes = readFileSync(`public/${file}`)
  // The file's first frame tells how many frames follow. Each has 576 samples, at 24,000 a second.
  const frames = bytes.readUInt32BE(Math.max(bytes.indexOf('Xing'), bytes.indexOf('Info')) + 8)
  // For example, 2,667 frames last 64.008 seconds, which rounds to 64.
  expect(seconds).toBe(Math.round((frames * 576) / 24_000))
})
