/*
 * Checks the figures as lists of rectangles, so no canvas is needed. The first tests look at where
 * colours and cells end up, the next at which figures share a cached shape, and the last runs a
 * raid layer over a battle whose clock the test sets by hand.
 */
import { expect, test } from 'vitest'
import type { Figure } from '../standing/draw-standing.ts'
import { figureScale, figureShape, lookHash } from './figure.ts'
import { GUN, mixHex } from './figure-colors.ts'
import { type RaidView, raidLayer } from './raid-layer.ts'

/**
 * Has no seed, so its skin and hair are the first of each list.
 */
const soldier = { era: 0, kind: 'militia', team: 0, dir: 3, pose: 'idle', frame: 0 } as const
const tank = { ...soldier, era: 2, kind: 'brute' } as const

/** The first and the last column in which the colour appears. */
function columns(figure: Parameters<typeof figureShape>[0], color: string): [number, number] {
  // Rectangles are flat runs of x, y, w and h. One with x 1 and w 4 ends in column 1 + 4 - 1 = 4.
  // A colour that isn't found gives Infinity and -Infinity.
  const { colors, rects } = figureShape(figure)
  const list = rects[colors.indexOf(color)] ?? []
  const starts = list.filter((_, at) => at % 4 === 0)
  const ends = starts.map((x, at) => x + (list[4 * at + 2] ?? 0) - 1)
  return [Math.min(...starts), Math.max(...ends)]
}

test('a soldier who faces left is the mirror image of one who faces right', () => {
  expect(columns(soldier, GUN)).toEqual([1, 4])
  // Mirroring turns column c into -1 - c, so 1 becomes -2 and 4 becomes -5.
  expect(columns({ ...soldier, dir: 1 }, GUN)).toEqual([-5, -2])
})

test('no two rectangles of a figure overlap', () => {
  // Shared by all colours, so an overlap between two colours fails as well.
  const seen = new Set<string>()
  for (const list of figureShape({ ...tank, pose: 'walk', frame: 1 }).rects)
    for (let at = 0; at < list.length; at += 4) {
      const [x = 0, y = 0, w = 0, h = 0] = list.slice(at, at + 4)
      for (let cell = 0; cell < w * h; cell++) {
        const key = `${x + (cell % w)} ${y + Math.floor(cell / w)}`
        expect(seen.has(key)).toBe(false)
        seen.add(key)
      }
    }
})

test('the gun of a tank recoils when it fires', () => {
  // Must equal the colour the barrel is painted in, or `columns` finds nothing.
  const gun = mixHex('#d23b2c', '#14110f', 0.78)
  const shot = (frame: number) => columns({ ...tank, pose: 'attack', frame }, gun)
  expect([shot(0), shot(1), shot(2)]).toEqual([
    [2, 11],
    [2, 10],
    [2, 11],
  ])
})

test('figures that look the same share one drawing', () => {
  const looksOf = (seed: number) => lookHash(seed) & 7
  const twin = Array.from({ length: 99 }, (_, at) => at + 2).find((seed) => looksOf(seed) === looksOf(1)) ?? 1
  // `toBe` asks for the very same object, which proves that the cache was used; equal contents
  // would not be enough.
  expect(figureShape({ ...soldier, seed: twin })).toBe(figureShape({ ...soldier, seed: 1 }))
  // An unknown kind falls back to the first one.
  expect(figureShape({ ...soldier, kind: 'dragon' as 'militia' })).toBe(figureShape(soldier))
  expect(figureShape({ ...tank, frame: 1 })).toBe(figureShape(tank))
  // A wreck alternates between frames 2 and 3: both 5 and 3 are odd, so both give 3.
  expect(figureShape({ ...tank, pose: 'fall', frame: 5 })).toBe(figureShape({ ...tank, pose: 'fall', frame: 3 }))
  expect([66, 44, 5, Number.NaN].map(figureScale)).toEqual([3, 2, 1, 1])
  // For the red channel, 210 * 0.55 = 115.5 rounds to 116, which is 74 in hexadecimal.
  expect(mixHex('#d23b2c', '#000000', 0.45)).toBe('#742018')
})

test('fallen troops stay on the map for twelve seconds', () => {
  let step = 10
  const unit = {
    id: 1,
    x: 3,
    y: 5,
    team: 0,
    kind: 'archer',
    era: 0,
    face: 0,
    moving: true,
    swung: -100,
    hp: 0,
  } as const
  const raid: RaidView = { t: () => step, units: () => [unit], shots: () => [], marks: () => [] }
  // One layer serves all the calls, because it remembers the step at which the troop was first
  // seen down.
  const layer = raidLayer(raid)
  const seen = (at: number) => {
    step = at
    const list: Figure[] = []
    layer.figures(list, 1)
    return list.map(({ depth, ax, ay }) => [depth, ax, ay])
  }
  // The call at step 10 has to come first, as it starts the count. At 130 the troop has lain for
  // 120 steps and is still listed; at 131 it is gone.
  expect([seen(10), seen(130), seen(131)]).toEqual([[[8.03, -64, 128]], [[8.03, -64, 128]], []])
})
