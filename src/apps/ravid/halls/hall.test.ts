/*
 * Checks how a level of the map becomes a hall, and how a player moves and looks around in it. The
 * helpers build small levels, `buildHall` turns them into slots with a side and a place along the
 * wall, and the walking functions take the finished hall together with a position. Nothing is
 * shared between tests, and no network or drawing is involved. Many expected numbers follow from
 * the hall's measures, so a change to the spacing or the page size in `hall.ts` changes them too.
 */
import { expect, test } from 'vitest'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import type { SumarisLevel, SumarisNode } from '../data/level.ts'
import { buildHall, dravoSubject, slotNote } from './hall.ts'
import { insideStart } from './starts.ts'
import { hallBlocked, hallDoorwayAt, hallFacing, hallRayHit, hallSlide, hallSpawn } from './walking.ts'

/**
 * A cluster with `at` becomes a door; an item usually hangs in a frame.
 */
const cluster = (id: string, at = id): SumarisNode => ({ id, label: id, kind: 'cluster', at })
const item = (id: string): SumarisNode => ({ id, label: id, kind: 'item' })
const level = (nodes: SumarisNode[], more: Partial<SumarisLevel> = {}): SumarisLevel => ({
  at: 'posts',
  title: 'Posts',
  trail: [],
  more: 0,
  links: [],
  nodes,
  ...more,
})
const options = { back: 'Out' }

test('a large level of the map is split into several halls', () => {
  const many = (count: number) => level(Array.from({ length: count }, (_, at) => item(`thing ${at}`)))
  // The columns are entries, page asked for, page given, pages, slots and length. With 80 entries,
  // page 1 holds 40 and a door to page 2: 41 slots make 21 rows, and 9 + 21 × 3.6 = 84.6. Page 2
  // has no such door, so 20 rows give 81. Short halls are stretched to 16.
  const cases = [
    [0, 1, 1, 1, 0, 16],
    [2, 1, 1, 1, 2, 16],
    [80, 1, 1, 2, 41, 84.6],
    [80, 2, 2, 2, 40, 81],
    [81, 9, 3, 3, 1, 16],
    [81, -1, 1, 3, 41, 84.6],
  ] as const
  for (const [count, asked, page, pages, slots, length] of cases) {
    const hall = buildHall(many(count), asked, options)
    // Multiples of 3.6 are not exact in floating point, hence the rounding.
    expect([hall.page, hall.pages, hall.slots.length, Math.round(hall.length * 10) / 10]).toEqual([
      ...[page, pages, slots, length],
    ])
  }
  // The sign for opening the app belongs to page 1 only, even when `lobby` is set.
  const second = buildHall(many(80), 2, { ...options, lobby: 'Morvik' })
  expect([second.back, second.ahead]).toEqual(['Back to Posts (1 of 2)', null])
  expect(buildHall(many(80), 1, options).slots.at(-1)).toMatchObject({
    label: 'More of Posts',
    note: '2 of 2',
    to: { at: 'posts', page: 2 },
  })
})

test('doors come before other things in a hall, and the lines between things connect the same ones as on the map', () => {
  const nodes = [{ id: 'nameless' }, cluster('a'), item('b'), item('c')]
  // Links use indexes in the level, where the nameless node is 0; the result uses slots, where
  // "Boards" is 0. A link to the nameless node and a link from a thing to itself are dropped, and
  // a strength of 0 becomes 1.
  const links = [
    [1, 2],
    [2, 3, 0],
    [0, 1],
    [3, 3, 5],
  ]
  const hall = buildHall(level(nodes, { links }), 1, {
    ...options,
    lobby: 'Morvik',
    also: [{ label: 'Boards', at: 'boards' }],
  })
  expect(hall.slots.map(({ label, to, side }) => [label, to?.at, side])).toEqual([
    ['Boards', 'boards', -1],
    ['a', 'a', 1],
    ['b', undefined, -1],
    ['c', undefined, 1],
  ])
  expect(hall.ahead).toBe('Open Morvik')
  expect(hall.links).toEqual([
    { a: 1, b: 2, w: 1 },
    { a: 2, b: 3, w: 1 },
  ])
})

test('things in the encyclopedia lead to what they are tied to', () => {
  // The subject in the centre gets no door, because it would lead to this same hall.
  const hall = buildHall(
    level(
      [
        { ...item('tea'), center: true },
        { ...item('water'), about: 'made of' },
      ],
      { at: 'ties/tea' },
    ),
    1,
    options,
  )
  expect(hall.slots.map(({ to, note }) => [to?.at, note])).toEqual([
    [undefined, 'everything here is tied to it'],
    ['ties/water', 'tied by: made of'],
  ])
  // A name has at most 121 characters, so 122 is one too many. It must also begin with a letter or
  // digit, which rules out "~" and "../x".
  const subjects = ['tea', 'part:tea', '~', 'quenrix', 'x'.repeat(122), '../x'].map((id) => dravoSubject('', item(id)))
  expect(subjects).toEqual(['tea', null, null, null, null, null])
  expect(dravoSubject('posts', item('tea'))).toBeNull()
  const notes: [SumarisNode, string][] = [
    [{ ...cluster('a'), n: 1234 }, '1,234 inside'],
    [cluster('a'), 'a way in'],
    [{ ...item('a'), sub: 'related, in Dravo' }, 'related, from elsewhere'],
    [{ ...item('a'), open: 'https://a.example' }, 'on chain'],
    [item('a'), ''],
  ]
  for (const [node, note] of notes) expect(slotNote(node, 'posts')).toBe(note)
})

test('every app has an inside', () => {
  // Ids without a start of their own get a lobby named after them, even "constructor", which plain
  // objects inherit.
  const starts = ['dravo', 'morvik', 'twetch', ZORTA_APP_ID, 'mail', 'constructor'].map((id) => insideStart(id).at)
  expect(starts).toEqual(['', 'posts', 'lobby/twetch', 'lobby/zorta', 'lobby/mail', 'lobby/constructor'])
})

test('players can walk along the walls of a hall and through its doors', () => {
  const hall = buildHall(level([cluster('a'), item('b')]), 1, { ...options, lobby: 'Morvik' })
  const [door, thing] = hall.slots
  if (!door || !thing) throw new Error('The hall is empty.')
  // One row in a hall of length 16 lies at 8 − 4.5 − 1.8 = 1.7, with the door at x = -6 and the
  // frame opposite.
  expect([door.z, hallBlocked(hall, 0, 0), hallBlocked(hall, 5.9, 0)]).toEqual([1.7, false, true])
  // The wall stops the movement along x, but the whole step along z must remain, or players would
  // stick to walls.
  const along = hallSlide(hall, 5.5, 0, 2, -3)
  expect([along.x <= 5.65, Math.round(along.z)]).toEqual([true, -3])
  // The player can walk through the door, but not through the frame on the opposite wall.
  const through = hallSlide(hall, -5, door.z, -3, 0)
  expect(hallDoorwayAt(hall, through.x, through.z)?.slot).toBe(door)
  expect(hallSlide(hall, 5, thing.z, 3, 0).x).toBeLessThan(5.7)
  // Being just past the wall line at -6 is not enough to count as having gone through.
  expect(hallDoorwayAt(hall, -6.5, door.z)).toBeNull()
  const out = hallSlide(hall, 0, 7, 0, 3)
  expect(hallDoorwayAt(hall, out.x, out.z)).toEqual({ back: true })
  expect(hallDoorwayAt(hall, 0, -9)).toEqual({ app: true })
})

test('players face the nearest thing ahead, and come back through the door that they took', () => {
  const hall = buildHall(level([cluster('a'), item('b')]), 1, options)
  const [door, thing] = hall.slots
  // A yaw of 0 looks toward -z and -π/2 toward +x. The frame is 2.5 away, while the door on the
  // other side is 9.5 away, too far to face.
  expect(hallFacing(hall, 3.5, 1.7, -Math.PI / 2)?.slot).toBe(thing)
  expect(hallFacing(hall, 3.5, 1.7, Math.PI / 2)).toBeNull()
  expect(hallFacing(hall, 0, 6, Math.PI)).toEqual({ back: true })
  // The player stands 1.6 inside the wall with their back to the door.
  expect(hallSpawn(hall, { at: 'a', page: 1 })).toEqual({ x: -4.4, z: door?.z, yaw: -Math.PI / 2 })
  // People who enter a short hall look at its first door. In a long hall, they look straight ahead.
  const { x, z, yaw } = hallSpawn(hall, null)
  // Walking 5 straight ahead from the start must bring the player in front of the door.
  expect(hallFacing(hall, x - 5 * Math.sin(yaw), z - 5 * Math.cos(yaw), yaw)?.slot).toBe(door)
  const long = buildHall(level(Array.from({ length: 20 }, (_, at) => cluster(`${at}`))), 1, options)
  expect(hallSpawn(long, null)).toEqual({ x: 0, z: long.length / 2 - 2, yaw: 0 })
  // The direction has length 1, so `t` is the distance to the wall, and `n` points back into the
  // hall.
  expect(hallRayHit(hall, { x: 0, y: 1.6, z: 0 }, { x: 1, y: 0, z: 0 })).toEqual({ t: 6, n: { x: -1, y: 0, z: 0 } })
})
