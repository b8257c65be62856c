import { expect, test } from 'vitest'
import { flagsOf, type MountainSkier, mountainOf, scaleTop } from './mountain.ts'

const skier = (addr: string, best: number, last?: number): MountainSkier => ({
  addr,
  who: addr,
  best,
  last,
  online: last !== undefined,
})

test.each([
  [[], 5],
  [[skier('a', 3)], 5],
  [[skier('a', 950)], 2_000],
  [[skier('a', 950), skier('b', 0, 1_900)], 5_000],
  [[skier('a', 1_000_000)], 1_100_000],
])('the mountain reaches further down than any skier (case %#)', (skiers, top) => {
  expect(scaleTop(skiers)).toBe(top)
})

test('the flags of skiers keep apart while there is room, and stay on the mountain', () => {
  const mountain = mountainOf(180, 75, 1_000)
  const flags = flagsOf(
    mountain,
    Array.from({ length: 6 }, (_, at) => skier(`skier ${at}`, 800)),
  )
  expect(flags[0]?.x).toBe(mountain.middle)
  for (const { x, row } of flags) expect(Math.abs(x - mountain.middle)).toBeLessThan(mountain.halfAt(row))
  expect(new Set(flags.map(({ x }) => x)).size).toBe(6)
})
