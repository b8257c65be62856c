/*
 * Runs the simulated players on every floor for two minutes of fake time, checking at each step
 * where they are and what they do.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { walkGrid } from '#apps/casino/floor/map.ts'
import { FLOORS, floorByNumber } from '#apps/casino/floor/records.ts'
import { Careers } from './careers.ts'
import { CasinoCompany } from './casino-company.ts'
import { Room } from './room.ts'

beforeEach(() => void vi.useFakeTimers())

test.each(FLOORS.map(({ n }) => n))('on floor %i the simulated players keep to free tiles, and also sit down', (n) => {
  const room = new Room(`casino-${n}`, new Careers(), { back: 0, countdown: 0, round: 0, results: 0 })
  room.join({ id: 'me', signed: false, name: null, number: null, pfp: null }, () => {})
  const me = room.members.get('me')
  if (me) room.move(me, { x: 14.5, y: 0, z: 2.75, yaw: 0, anim: 'stand' })
  const company = new CasinoCompany(room)
  const grid = walkGrid(floorByNumber(n))
  const done = new Set<string>()
  for (let tick = 0; tick < 600; tick++) {
    vi.advanceTimersByTime(200)
    company.step(4)
    for (const { pose } of room.members.values()) {
      // Undoes poseAt: row 2 is at z 2.75, and 2.75 - 0.125 floors back to 2. Outside the grid the
      // value is undefined, which fails too.
      expect(grid[Math.floor((pose?.z ?? 0) - 0.125)]?.[Math.floor(pose?.x ?? 0)]).toBe(false)
      done.add(pose?.anim ?? '')
    }
  }
  // Sorted, because a set keeps the order in which things were first seen.
  expect([...done].sort()).toEqual(['sit', 'stand', 'walk'])
})
