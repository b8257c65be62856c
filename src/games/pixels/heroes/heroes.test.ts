/*
 * Checks the pixel hero with hand-computed values: its look, sheet loading, recolouring, facing
 * and choice of frame. Times are passed in as plain numbers, so only the loading test needs a fake
 * clock. The frame tests share state between calls: a hurt or an action is recorded first, and
 * later calls with a larger time read it back.
 */
import { describe, expect, test, vi } from 'vitest'
import { HERO_FRAMES, heroAct, heroFacing, heroFrameFor, heroHurt, newHeroFrameState } from './frames.ts'
import { describeHeroLook, type HeroLook, heroLookFor } from './looks.ts'
import { recolour } from './recolour.ts'
import { heroSheetReady, loadHeroSheets } from './sheets.ts'

test('a player has the same look everywhere', () => {
  // Pins the seed text, the order of the random draws and the tables' weights. Changing one of
  // these can give existing players another look.
  expect(describeHeroLook(heroLookFor('abc'))).toBe('black hair, hazel eyes, a purple shirt and black trousers')
})

test('sheets that failed to load are asked for again, but not with every frame', async () => {
  vi.useFakeTimers()
  let isOffline = true
  vi.stubGlobal(
    'Image',
    class {
      /**
       * Reads the flag at each call, so the same stub can fail first and succeed later.
       */
      decode = async () => {
        if (isOffline) throw new Error('offline')
      }
    },
  )
  await heroSheetReady()
  isOffline = false
  await heroSheetReady()
  // The fake clock has not moved since the failure, so being online again is not enough yet.
  expect(loadHeroSheets().in).toBe(false)
  vi.advanceTimersByTime(10_000)
  await heroSheetReady()
  expect(loadHeroSheets().in).toBe(true)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

describe('recolouring', () => {
  const plain = { name: '', paint: null }
  const own: HeroLook = { hair: plain, eyes: plain, shirt: plain, legs: plain }
  const none = { shirt: 0, hair: 0, legs: 0, eyes: 0 }
  const white: HeroLook = { ...own, shirt: { name: 'white', paint: [220, 0.04, 0.97] } }

  test('without a paint the sheet stays as it is', () => {
    expect(recolour([0.675, 0.1, 0.1], { ...none, shirt: 1 }, own)).toEqual([0.675, 0.1, 0.1])
  })

  // At 0.675, the sheet's own shirt brightness, the value stays 0.97, and smoothstep(0.9, 1.25,
  // 0.97) is 0.104, which leaves 0.896 of the saturation. At 0.9 the value would be 1.29, so it is
  // capped at 1 and the colour fades to pure white.
  const shirts = [
    [0.675, 0.97, 0.04 * 0.896],
    [0.9, 1, 0],
  ] as const
  test.each(shirts)('a white shirt on a pixel of brightness %f', (bright, value, saturation) => {
    const painted = recolour([bright, 0.1, 0.1], { ...none, shirt: 1 }, white)
    expect(Math.max(...painted)).toBeCloseTo(value, 5)
    expect(1 - Math.min(...painted) / value).toBeCloseTo(saturation, 4)
  })

  test('glowing eyes are bright on a dark pixel', () => {
    const glowing: HeroLook = { ...own, eyes: { name: 'glowing gold', paint: [45, 0, 1] } }
    expect(Math.max(...recolour([0.05, 0.02, 0.02], { ...none, eyes: 1 }, glowing))).toBeGreaterThanOrEqual(0.75)
  })
})

describe('facing', () => {
  const seen = (degrees: number, previous: Parameters<typeof heroFacing>[5]) =>
    heroFacing((degrees * Math.PI) / 180, 0, 0, 0, 5, previous)
  // At 130 degrees, sideways 0.766 is less than 1.3 times 0.643, so "down" stays. At 120 degrees,
  // 0.866 beats 1.3 times 0.5. Left to right needs no such lead.
  const cases = [
    [180, null, 'down'],
    [0, null, 'up'],
    [90, null, 'left'],
    [-90, null, 'right'],
    [130, 'down', 'down'],
    [120, 'down', 'left'],
    [-90, 'left', 'right'],
  ] as const
  test.each(cases)('turned by %i after %s: %s', (degrees, previous, facing) => {
    expect(seen(degrees, previous)).toBe(facing)
  })
})

describe('frames', () => {
  const person = { anim: 'stand' }

  test('a player who goes down after a burn falls burnt, and stays down', () => {
    const state = newHeroFrameState(0)
    heroHurt(state, 1000, 'molotov')
    expect(heroFrameFor(state, { anim: 'down' }, 1500).frame).toBe('burn-3')
    // 200 ms after the fall began, at 160 ms a frame, is step 1. Later steps stop at the last
    // frame.
    expect(heroFrameFor(state, { anim: 'down' }, 1700).frame).toBe('char-0')
    expect(heroFrameFor(state, { anim: 'down' }, 9000).frame).toBe('char-5')
  })

  test('a player who goes down after a punch falls over', () => {
    const state = newHeroFrameState(0)
    heroHurt(state, 1000, 'fists')
    expect(heroFrameFor(state, { anim: 'down' }, 1500).frame).toBe('hit-0')
    expect(heroFrameFor(state, { anim: 'down' }, 9000).frame).toBe('fall-2')
  })

  test('punches alternate between both hands', () => {
    const state = newHeroFrameState(0)
    expect(heroAct(state, 1000, 'swing')).toBe(true)
    // Half of the 360 ms swing is over, which is when the frame depends on the hand.
    expect(heroFrameFor(state, person, 1180).frame).toBe('punch-1')
    heroAct(state, 2000, 'swing')
    expect(heroFrameFor(state, person, 2180).frame).toBe('punch-3')
    expect(heroAct(state, 3000, 'wave')).toBe(false)
  })

  const stances = [
    [{ anim: 'stand' }, 'idle'],
    [{ anim: 'stand', fight: true }, 'guard'],
    [{ anim: 'stand', fight: true, weapon: 'smg' }, 'gun-0'],
    [{ anim: 'walk' }, 'walk-2'],
  ] as const
  test.each(stances)('a player in the state %j shows %s', (shown, frame) => {
    expect(heroFrameFor(newHeroFrameState(0), shown, 300).frame).toBe(frame)
  })

  test('every frame that can be chosen is on the sheet', () => {
    // Update this count when frames are added to or removed from the table.
    expect(HERO_FRAMES.size).toBe(43)
    expect(HERO_FRAMES.get('idle')).toMatchObject({ x: 188, y: 322, w: 142, h: 270, anchorX: 70, anchorY: 270 })
  })
})
