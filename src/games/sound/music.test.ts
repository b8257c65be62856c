// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'

/** The music players that the page has made, in order. */
let songs: FakeAudio[] = []
let pressed = true

class FakeAudio {
  src = ''
  volume = 1
  paused = true
  constructor() {
    songs.push(this)
  }
  async play() {
    this.paused = false
  }
  pause() {
    this.paused = true
  }
}

/**
 * Cuts `./maze/music/` (13 characters) and `.mp3` (4) from the address, so `./maze/music/dust.mp3`
 * becomes `dust`.
 */
const playing = () => songs.filter(({ paused }) => !paused).map(({ src, volume }) => [src.slice(13, -4), volume])

beforeEach(() => {
  songs = []
  pressed = true
  // Both music modules read their switches from storage while they load, so clear it before a test
  // imports them.
  localStorage.clear()
  vi.resetModules()
  vi.useFakeTimers()
  vi.stubGlobal('Audio', FakeAudio)
  vi.stubGlobal('navigator', {
    userActivation: {
      // A getter, so that a test can change `pressed` after the modules have loaded.
      get hasBeenActive() {
        return pressed
      },
    },
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('each kind of place has its own music', async () => {
  const { musicForPlace } = await import('./place-music.ts')
  // Some lands match two rows, and the earlier one wins: `alpine tundra` is `frostbite`, not
  // `summit`. Heights 0 and 170 are decided before the land is looked at.
  const cases = [
    ['Coral Reef', 5, 'the-deep'],
    ['alpine tundra', undefined, 'frostbite'],
    ['ash desert', 9, 'magma'],
    ['temperate-rainforest', 9, 'canopy'],
    ['grassland', 9, 'descent'],
    ['', 9, 'descent'],
    ['coral reef', 0, 'genesis'],
    ['coral reef', 170, 'monument'],
  ] as const
  for (const [biome, height, track] of cases) expect(musicForPlace(biome, height), biome).toBe(track)
})

test('one track fades into the next, and a track that is already playing goes on', async () => {
  const { playPlaceMusic, stopPlaceMusic } = await import('./place-music.ts')
  playPlaceMusic('dust')
  vi.advanceTimersByTime(1000)
  playPlaceMusic('dust')
  vi.advanceTimersByTime(1500)
  // The fade ends 2.5 seconds after the first call. Had the second call started it again, the
  // volume would be about 0.16 here.
  expect(playing()).toEqual([['dust', 0.26]])
  playPlaceMusic('summit')
  vi.advanceTimersByTime(1250)
  expect(playing()).toEqual([
    ['dust', 0.13],
    ['summit', 0.13],
  ])
  // A new fade replaces one that is still running.
  stopPlaceMusic()
  // `summit` fades out in 0.8 seconds, but `dust` keeps its earlier fade of 2.5 seconds. After
  // 1,250 + 800 = 2,050 ms it still plays, and the next 450 ms end it.
  vi.advanceTimersByTime(800)
  expect(playing().map(([track]) => track)).toEqual(['dust'])
  vi.advanceTimersByTime(450)
  expect(playing()).toEqual([])
  expect(songs.map(({ volume }) => volume)).toEqual([0, 0])
})

test('an iPhone plays music no louder than others, although it ignores the volume of a file', async () => {
  const gain = { value: 1 }
  const connect = <Next>(next: Next) => next
  vi.stubGlobal(
    'GainNode',
    class {
      gain = gain
      connect = connect
    },
  )
  vi.stubGlobal(
    'AudioContext',
    class {
      createMediaElementSource = () => ({ connect })
      resume = async () => {}
      suspend = async () => {}
    },
  )
  vi.stubGlobal(
    'Audio',
    class extends FakeAudio {
      constructor() {
        super()
        // The field in `FakeAudio` puts `volume` on each object, which would hide a getter on the
        // class, so it is replaced here. Setting 0 still reads as 1, and that makes `volumeOf` use
        // the gain node.
        Object.defineProperty(this, 'volume', { get: () => 1, set() {} })
      }
    },
  )
  const { playPlaceMusic } = await import('./place-music.ts')
  playPlaceMusic('dust')
  vi.advanceTimersByTime(2500)
  expect([playing().length, gain.value]).toEqual([1, 0.26])
})

test('music that is switched on fits the place, and pauses while the app is in the background', async () => {
  const { playPlaceMusic, setPlaceMusicOn } = await import('./place-music.ts')
  setPlaceMusicOn(false)
  // Nothing plays, but the track is kept as `wanted`, so the switch can start it below.
  playPlaceMusic('canopy')
  expect(playing()).toEqual([])
  setPlaceMusicOn(true)
  vi.advanceTimersByTime(2500)
  expect(playing()).toEqual([['canopy', 0.26]])
  announce('quenrix:front', false)
  expect(playing()).toEqual([])
  announce('quenrix:front', true)
  expect(playing()).toEqual([['canopy', 0.26]])
})

test("a world's music waits for its switch and the first press, and does not stop another world's", async () => {
  const { placeMusicTrack, playPlaceMusic } = await import('./place-music.ts')
  const { toggleWorldMusic, useWorldMusic } = await import('./world-music.ts')
  pressed = false
  const world = renderHook(() => useWorldMusic('magma'))
  expect(songs).toEqual([])
  // This makes the song, but it stays paused because `pressed` is still false.
  toggleWorldMusic()
  expect(localStorage.getItem('world.music')).toBe('on')
  expect(playing()).toEqual([])
  pressed = true
  window.dispatchEvent(new Event('pointerup'))
  // The press resumes the song that was already made. Its volume is 0 because the fake clock has
  // not moved since the fade began.
  expect(playing()).toEqual([['magma', 0]])

  playPlaceMusic('monument', true)
  world.unmount()
  // The closing world stops the music only if its own track is the current one, and `monument` has
  // replaced `magma`.
  expect(placeMusicTrack()).toBe('monument')
  renderHook(() => useWorldMusic('monument')).unmount()
  expect(placeMusicTrack()).toBe(null)
})
