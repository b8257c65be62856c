import { expect, test } from 'vitest'
import { ARENA_ENTRY, ARENA_FLOOR } from './floor.ts'
import { arenaRayDistance, arenaRayHit } from './rays.ts'
import { type RingKey, ringAt } from './ring.ts'
import { arenaBlocked, arenaSlide, freeSpotNear, outThroughGate, standsMove, standsPlace } from './walking.ts'

test('players can leave the floor of the arena only through the gate', () => {
  expect([ARENA_FLOOR.boxes.length, ARENA_FLOOR.posts[0]]).toEqual([31, { x: 7.65, z: -18.48, r: 1.2, h: 7 }])
  const out = arenaSlide(ARENA_ENTRY.x, ARENA_ENTRY.z, 0, 20)
  expect([outThroughGate(out.x, out.z), out.z > 45 && out.z <= 46]).toEqual([true, true])
  expect(arenaSlide(0, 37, 0, 20, false).z).toBeLessThanOrEqual(39.6)
  expect(arenaSlide(0, -20, 0, -30).z).toBeGreaterThanOrEqual(-39.6)
  expect([arenaBlocked(0, 14.5), arenaBlocked(0, 0), arenaBlocked(7.65, -18.48)]).toEqual([true, false, true])
})

test('watchers stay on the stands, players get a free place', () => {
  const far = ({ x, z }: { x: number; z: number }) => Math.round(Math.hypot(x, z) * 10) / 10
  expect([far(standsMove(42, 0, 9, 0)), far(standsMove(42, 0, -9, 0)), far(standsPlace(3, 4))]).toEqual([
    43.2, 41.1, 41.2,
  ])
  expect(freeSpotNear(7.65, 18.48)).toEqual({ x: 9.65, z: 18.48 })
  const beside = freeSpotNear(12.4, -29)
  expect(arenaBlocked(beside.x, beside.z)).toBe(false)
})

test('shots end at sand, wall, crates and posts', () => {
  const eye = { x: 0, y: 1.7, z: 0 }
  const toward = (x: number, y: number, z: number) => {
    const long = Math.hypot(x, y, z)
    return { x: x / long, y: y / long, z: z / long }
  }
  expect(arenaRayHit(eye, toward(0, -1, 0))).toEqual({ t: 1.7, n: { x: 0, y: 1, z: 0 } })
  expect(arenaRayHit(eye, toward(0, 0, 1))).toEqual({ t: 14, n: { x: 0, y: 0, z: -1 } })
  // The first shot passes over the walls on the floor and hits the stands. The second passes over the stands, too.
  expect(arenaRayDistance({ ...eye, y: 10 }, toward(1, 0, 0))).toBeCloseTo(40)
  expect(arenaRayDistance({ ...eye, y: 17 }, toward(1, 0, 0))).toBe(Number.POSITIVE_INFINITY)
  // A shot through the gate hits nothing.
  expect(arenaRayDistance({ ...eye, z: 30 }, toward(0, 0, 1))).toBe(Number.POSITIVE_INFINITY)
  expect(arenaRayDistance({ x: 7.65, y: 3, z: -30 }, toward(0, 0, 1))).toBeCloseTo(30 - 18.48 - 1.2)
  // A shot straight down from the stands hits their walkway.
  expect(arenaRayHit({ x: 42, y: 7.7, z: 0 }, toward(0, -1, 0))?.t).toBeCloseTo(1.7)
})

test('the ring of the arena waits, closes, and then stays as it is', () => {
  const schedule: RingKey[] = [
    [0, 0, 0, 40, 0],
    [30_000, 0, 0, 40, 2],
    [40_000, 4, -6, 20, 4],
  ]
  const told = (t: number) => {
    const { cx, r, dps, closing, until, next } = ringAt(schedule, t) ?? {}
    return [cx, r, dps, closing, until, next?.r]
  }
  expect(told(-5)).toEqual([0, 40, 0, false, 30_000, undefined])
  expect(told(10_000)).toEqual([0, 40, 0, false, 30_000, 20])
  expect(told(30_000)).toEqual([0, 40, 2, true, 40_000, 20])
  expect(told(35_000)).toEqual([2, 30, 2, true, 40_000, 20])
  expect(told(99_000)).toEqual([4, 20, 4, false, Number.POSITIVE_INFINITY, undefined])
  expect([ringAt([], 0), ringAt(null, 0)]).toEqual([null, null])
})
