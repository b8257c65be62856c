/*
 * Lets a `Drifter` walk through a generated maze for a simulated hour, and compares the colours
 * that `dreamColors` derives from hashes and heights. The walk uses a seeded random generator, so
 * each run takes the same way.
 */
import { expect, test } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { mazeOf } from '../layout/build.ts'
import { toCell } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { Drifter } from './drifter.ts'
import { dreamColors } from './paint.ts'

test('the dream drifts through the rooms for an hour without going through a wall', () => {
  const { grid } = mazeOf(someDistricts(200))
  const at = { x: 0, z: 0, yaw: 0 }
  const drifter = new Drifter(grid, at, mulberry32(7))
  const seen = new Set<number | undefined>()
  let walls = 0
  let farthest = 0
  for (let frame = 0; frame < 30 * 3600; frame++) {
    // `step` changes `at` in place, so the old position must be copied first.
    const { x, z } = at
    drifter.step(1 / 30)
    farthest = Math.max(farthest, Math.hypot(at.x - x, at.z - z))
    if (!grid.isOpen(toCell(at.x), toCell(at.z))) walls++
    seen.add(grid.at(toCell(at.x), toCell(at.z)).district?.height)
  }
  expect(walls).toBe(0)
  expect(seen.size).toBeGreaterThan(100)
  // At 9 units per second, a frame of 1/30 second covers 0.3 units.
  expect(farthest).toBeCloseTo(0.3)
})

test('blocks get different colours, even though all their hashes begin alike', () => {
  const hues = ['1f', 'a7', '3c'].map(
    (end) => dreamColors({ height: 1, hash: `${'0'.repeat(52)}${end}21b4e09f2a` }).wall[0],
  )
  expect(new Set(hues).size).toBe(3)
  // Without a hash, the hue comes from the height: 7 * 7 = 49, and 49 / 360 is about 0.136. A NaN
  // would fail here.
  expect(dreamColors({ height: 7 }).wall[0]).toBeLessThan(1)
})
