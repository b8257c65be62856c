import { expect, test } from 'vitest'
import type { Spot } from '../../map/projection.ts'
import { follower } from './follow.ts'

test('the map goes along with the troops, and leaves the player a look elsewhere', () => {
  const follow = follower()
  let looksAt: Spot = { x: 10, y: 10 }
  const troops = { x: 30, y: 20 }
  const away = () => Math.hypot(troops.x - looksAt.x, troops.y - looksAt.y)
  const watch = (from: number, to: number) => {
    for (let now = from; now < to; now += 16) looksAt = follow(looksAt, troops, now, 16) ?? looksAt
  }
  watch(0, 5_000)
  expect(away()).toBeLessThan(2)
  looksAt = { x: 50, y: 50 }
  watch(5_000, 12_000)
  expect(looksAt).toEqual({ x: 50, y: 50 })
  watch(12_000, 18_000)
  expect(away()).toBeLessThan(2)
})
