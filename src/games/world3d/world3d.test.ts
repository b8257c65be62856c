// @vitest-environment happy-dom
import { Sprite, type WebGLRenderer } from 'three'
import { expect, test, vi } from 'vitest'
import { setFpsShown, watchFrameRate } from './frame-rate.ts'
import { gfxLevel, gfxPixelRatio, setGfxChoice } from './quality.ts'
import { endRenderer } from './track.ts'
import { fieldFor } from './view.ts'
import { newWalker, stepWalker, tapForward, tryJump } from './walker.ts'
import { firstSurface, slidePast } from './walls.ts'

test('the graphics level limits how sharply a screen is drawn', () => {
  setGfxChoice('auto')
  expect([gfxPixelRatio(false, 3), gfxPixelRatio(true, 3), gfxPixelRatio(true, 1), gfxPixelRatio(true, 0)]).toEqual([
    2, 1.5, 1, 1,
  ])
  setGfxChoice('medium')
  expect(gfxPixelRatio(true, 3)).toBe(1.25)
})

test('on an upright phone the view is taller, so that enough is seen from side to side', () => {
  expect([16 / 9, 1, 0.5, 0.3].map((aspect) => Math.round(fieldFor(70, aspect)))).toEqual([70, 70, 81, 88])
})

test('a slow device lowers its graphics level step by step, but one short delay changes nothing', () => {
  setGfxChoice('auto')
  let time = 0
  const setPixelRatio = vi.fn()
  const tick = watchFrameRate({ setPixelRatio }, false, { now: () => time, dpr: 3 })
  const draw = (seconds: number, fps: number) => {
    for (const end = time + seconds * 1000; time < end; ) {
      time += 1000 / fps
      tick()
    }
  }
  draw(10, 60)
  // The page was away for a minute, and its first frames are slow.
  time += 60_000
  tick()
  draw(0.4, 10)
  draw(10, 60)
  expect(setPixelRatio).not.toHaveBeenCalled()
  draw(20, 30)
  expect(setPixelRatio.mock.calls).toEqual([[1.5], [1]])
  expect(gfxLevel()).toBe('low')
  setGfxChoice('auto')
  expect(gfxLevel()).toBe('high')
})

test('the frame rate is only shown while a screen is drawn', () => {
  vi.useFakeTimers()
  setGfxChoice('high')
  setFpsShown(true)
  const tick = watchFrameRate({ setPixelRatio: vi.fn() }, false)
  for (let frame = 0; frame < 60; frame++) {
    vi.advanceTimersByTime(20)
    tick()
  }
  const reading = document.querySelector<HTMLElement>('.gfx-fps')
  expect([reading?.textContent, reading?.hidden]).toEqual(['50 a second · high', false])
  vi.advanceTimersByTime(2200)
  expect([reading?.hidden, vi.getTimerCount()]).toEqual([true, 0])
  setFpsShown(false)
  vi.useRealTimers()
})

test('a player runs after two quick taps on "forward", and is slower when they crouch', () => {
  const walker = newWalker()
  const go = (x: number, crouch = false) => {
    for (let step = 0; step < 60; step++) stepWalker(walker, { x, z: 0 }, 1 / 60, 2, crouch)
    const { dx, eye, anim } = stepWalker(walker, { x, z: 0 }, 1 / 60, 2, crouch)
    return [Math.round(dx * 600) / 10, eye, anim]
  }
  const press = (at: number) => {
    tapForward(walker, true, at)
    tapForward(walker, true, at + 50)
  }
  expect(go(0.5)).toEqual([1, 1.7, 'walk'])
  expect(go(3)).toEqual([2, 1.7, 'walk'])
  press(0)
  tapForward(walker, false, 100)
  press(300)
  expect(go(1)).toEqual([3.5, 1.7, 'run'])
  expect(go(1, true)).toEqual([1, 1.1, 'crouch'])
  expect(go(1)).toEqual([3.5, 1.7, 'run'])
  tapForward(walker, false, 350)
  press(700)
  expect(go(1)).toEqual([2, 1.7, 'walk'])
  expect(go(0)).toEqual([0, 1.7, 'stand'])
})

test('a player cannot jump again before they have landed', () => {
  const walker = newWalker()
  expect([tryJump(walker), tryJump(walker)]).toEqual([true, false])
  const heights: number[] = []
  do heights.push(stepWalker(walker, { x: 0, z: 0 }, 1 / 60, 2, false, false, 9).eye - 1.7)
  while (walker.h > 0)
  expect(Math.max(...heights)).toBeCloseTo(0.74, 2)
  expect(heights.length).toBe(46)
  expect([walker.landed, tryJump(walker)]).toEqual([9, true])
})

const WALL = [[2, -5, 3, 5]] as const
test.each([
  ['stops at a wall', [0, 0, 9, 0], { x: 1.7, z: 0 }],
  ['slides along it', [0, 0, 9, 1], { x: 1.7, z: 1 }],
  ['passes beside it', [0, 6, 9, 0], { x: 9, z: 6 }],
  ['gets out of one', [2.5, 0, 3, 0], { x: 5.5, z: 0 }],
] as const)('a step %s', (_, [x, z, dx, dz], end) => expect(slidePast(WALL, x, z, dx, dz)).toEqual(end))

test.each([
  ['a wall', { x: 1, y: 0, z: 0 }, 9, { t: 2, n: { x: -1, y: 0, z: 0 } }],
  ['nothing within reach', { x: 1, y: 0, z: 0 }, 1.9, null],
  ['nothing behind it', { x: -1, y: 0, z: 0 }, 9, null],
  ['the ground', { x: 0, y: -1, z: 0 }, 9, { t: 1.5, n: { x: 0, y: 1, z: 0 } }],
] as const)('a ray meets %s', (_, way, reach, met) =>
  expect(firstSurface(WALL, 3, { x: 0, y: 1.5, z: 0 }, way, reach)).toEqual(met),
)

test('the shape that all sprites share does not keep an ended view in memory', () => {
  const freed = vi.fn()
  new Sprite().geometry.addEventListener('dispose', freed)
  endRenderer({ dispose: () => {}, forceContextLoss: () => {} } as WebGLRenderer)
  expect(freed).toHaveBeenCalledTimes(1)
})
