/*
 * Checks how simulated players walk and fight, with a real Room and Company on a fake clock. The
 * first test leads a guest through several places and replays the others' steps through each
 * place's own movement function, which must arrive at about the same spot. The second compares a
 * guest who swings at the air with the same guest after landing a hit. Both move time on by 200 ms
 * a step and renew the guest's heardAt each time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { hallsMove } from '#apps/halls/collisions.ts'
import { HALLS_START, hallsSeedHash } from '#apps/halls/layout.ts'
import { arenaSlide } from '#apps/ravid/arena/walking.ts'
import { buildHall } from '#apps/ravid/halls/hall.ts'
import { hallSlide, hallSpawn } from '#apps/ravid/halls/walking.ts'
import { layOutOasis } from '#apps/ravid/layout/layout.ts'
import { slideMove } from '#apps/ravid/layout/walking.ts'
import { now } from '#common/clock.ts'
import { worldRoomName } from '#games/rooms/room-name.ts'
import { Careers } from './careers.ts'
import { Company } from './company.ts'
import { Room } from './room.ts'

beforeEach(() => void vi.useFakeTimers())

// The city of somebody who has other apps than the network thinks.
const city = layOutOasis(
  Array.from({ length: 70 }, (_, at) => ({ id: `app ${at}`, district: 'play', name: '', glyph: '', note: '' })),
)
const nodes = Array.from({ length: 30 }, (_, at) => ({ id: `${at}`, label: `${at}`, kind: 'cluster', at: `${at}` }))
const hall = buildHall({ at: 'x', title: 'X', trail: [], more: 0, links: [], nodes }, 1, { back: 'Back' })
interface Spot {
  x: number
  z: number
}
type Move = (x: number, z: number, dx: number, dz: number) => Spot
/**
 * Binds a seed to the movement function. The same seed goes into the room's name, so that guest
 * and company walk through the same galleries.
 */
const galleries =
  (seed: string): Move =>
  (x, z, dx, dz) =>
    hallsMove(hallsSeedHash(seed), x, z, dx, dz)

test.each<[string, string, Move, Spot]>([
  ['the city', 'oasis', (x, z, dx, dz) => slideMove(city, x, z, dx, dz), { x: 0, z: 22 }],
  ['the arena', 'arena', (x, z, dx, dz) => arenaSlide(x, z, dx, dz, false), { x: 0, z: 37 }],
  ['the galleries', worldRoomName('halls', 'quenrix'), galleries('quenrix'), HALLS_START],
  ['galleries of another seed', worldRoomName('halls', 'a visit'), galleries('a visit'), HALLS_START],
  ['a hall of doors', 'in-1', (x, z, dx, dz) => hallSlide(hall, x, z, dx, dz), hallSpawn(hall, null)],
])('in %s the simulated players stay near their guest and walk through no wall', (_, name, move, start) => {
  const room = new Room(name, new Careers(), { back: 0, countdown: 0, round: 0, results: 0 })
  room.join({ id: 'me', signed: false, name: null, number: null, pfp: null }, () => {})
  const me = room.members.get('me')
  const company = new Company(room)
  let at = { x: start.x, z: start.z }
  for (let tick = 0; tick < 1_500; tick++) {
    // Turn a little further each time, to get round corners.
    const angle = Math.floor(tick / 40) * 2.4
    // Asks for 0.6 units a tick, or 3 a second, and turns by 2.4 radians every 40 ticks, which is
    // 8 seconds. The place's own function decides how far the guest gets.
    at = move(at.x, at.z, 0.6 * Math.sin(angle), 0.6 * Math.cos(angle))
    if (me) me.heardAt = now()
    if (me) room.move(me, { ...at, y: 0, yaw: 0, anim: 'walk' })
    const before = new Map([...room.members].map(([id, { pose }]) => [id, pose]))
    vi.advanceTimersByTime(200)
    room.tick()
    company.step(3)
    for (const [id, { pose }] of room.members) {
      const from = before.get(id)
      // Somebody without an earlier pose has no step to follow, and a jump of more than 2 units
      // within one tick is not judged as walking.
      if (id === 'me' || !from || !pose || Math.hypot(pose.x - from.x, pose.z - from.z) > 2) continue
      // Their own step may have gone round a corner, so it is followed in several parts.
      let end: Spot = from
      // Each try asks only for the distance still missing, so a step that was cut short at a
      // corner can go on from there.
      for (let tries = 0; tries < 4; tries++) end = move(end.x, end.z, pose.x - end.x, pose.z - end.z)
      expect(Math.hypot(end.x - pose.x, end.z - pose.z)).toBeLessThan(0.3)
    }
  }
  // The guest and three simulated players.
  expect(room.members.size).toBe(4)
  for (const { pose } of room.members.values())
    expect(Math.hypot((pose?.x ?? 99) - at.x, (pose?.z ?? 99) - at.z)).toBeLessThan(26)
})

test('the simulated players only fight a guest who has hit somebody', () => {
  const room = new Room('oasis', new Careers(), { back: 60_000, countdown: 0, round: 0, results: 0 })
  room.join({ id: 'me', signed: true, name: null, number: null, pfp: null }, () => {})
  const me = room.members.get('me')
  if (!me) throw new Error('Nobody came in.')
  const company = new Company(room)
  const pose = { x: 0, z: 22, y: 0, yaw: 0, anim: 'stand', fight: true, weapon: 'fists' } as const
  room.move(me, pose)
  const pass = (seconds: number) => {
    for (let tick = 0; tick < 5 * seconds; tick++) {
      me.heardAt = now()
      vi.advanceTimersByTime(200)
      company.step(3)
    }
  }
  pass(1)
  // A swing that hits nobody: 20 seconds later the guest must still have full health.
  room.act(me, { hand: 'fists', hits: [], fx: [{ k: 'swing', w: 'fists' }] })
  pass(20)
  expect(me.hp).toBe(100)

  const other = room.others(me)[0]
  if (!other?.pose) throw new Error('Nobody is here.')
  // Puts the guest one unit from the target, so that the blow lands. The harm in the answer proves
  // that it counted, before the same 20 seconds are allowed to cost health.
  room.move(me, { ...pose, x: other.pose.x + 1, z: other.pose.z })
  expect(room.act(me, { hand: 'fists', hits: [{ to: other.id, w: 'fists' }], fx: [] })).toEqual([
    { harm: expect.any(Number) },
  ])
  pass(20)
  expect(me.hp).toBeLessThan(100)
})
