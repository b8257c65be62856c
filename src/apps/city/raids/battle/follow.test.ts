/*
 * Runs the follower in frames of 16 ms on a made-up map and checks where the map ends up. `trial`
 * keeps one position, which the follower and the test both change through `center`. A test that
 * calls `center` between two `watch` calls therefore looks to the follower like a player moving
 * the map.
 */
import { expect, test } from 'vitest'
import type { Spot } from '../../map/projection.ts'
import { follower } from './follow.ts'

const EDGE = 28

/** A map that ends at EDGE. */
function trial(troops: Spot) {
  let at: Spot = { x: 10, y: 10 }
  const center = (x: number, y: number) => {
    at = { x: Math.min(EDGE, x), y }
  }
  const follow = follower({ looksAt: () => at, center })
  return {
    center,
    looksAt: () => at,
    away: () => Math.hypot(troops.x - at.x, troops.y - at.y),
    watch(from: number, to: number) {
      for (let now = from; now < to; now += 16) follow(troops, now, 16)
    },
  }
}

test('the map follows the troops, but waits a while after the player has moved it elsewhere', () => {
  const { center, looksAt, away, watch } = trial({ x: 25, y: 20 })
  watch(0, 5_000)
  expect(away()).toBeLessThan(2)
  center(5, 50)
  // The follower notices the move at 5,000 and waits until 13,000, so the map still stands at
  // 12,000.
  watch(5_000, 12_000)
  expect(looksAt()).toEqual({ x: 5, y: 50 })
  watch(12_000, 18_000)
  expect(away()).toBeLessThan(2)
})

test('on a slow phone that takes seconds to open the map, the map follows the troops at once', () => {
  const { center, away, watch } = trial({ x: 25, y: 20 })
  watch(0, 100)
  center(12, 12)
  // The opening is counted in `ms`, not by the clock: seven frames have used up 112 ms, so at
  // 4,000 it still goes on.
  watch(4_000, 8_000)
  expect(away()).toBeLessThan(2)
})

test('the map follows the troops as far as its edge, even if it was centred while it opened', () => {
  const { center, looksAt, watch } = trial({ x: 32, y: 20 })
  watch(0, 100)
  center(12, 12)
  watch(100, 6_000)
  expect(looksAt().x).toBe(EDGE)
  expect(looksAt().y).toBeGreaterThan(18)
})
