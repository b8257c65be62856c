/*
 * Checks the rules for doors and the wording of records as plain functions, without a page or a 3D
 * scene. The door tests share one plan, laid out once from two made-up apps, and look places up in
 * it through `house` and `gate`, which throw if the plan lacks the place. The record tests need no
 * plan: they compare a kind and its fields with the expected words.
 */
import { expect, test } from 'vitest'
import { layOutOasis } from '../layout/layout.ts'
import type { OasisTarget } from '../layout/walking.ts'
import { recordWords } from './record-words.ts'
import { doorWords, farNote, placeBefore, targetOnMap, wayIn, wayOpen } from './targets.ts'

const app = (id: string, name = id) => ({ id, name, glyph: '', note: `about ${name}`, district: 'play' })
/**
 * Only two apps go in. The houses with ids that begin with 'oasis:', the gates and the arena come
 * from the layout itself.
 */
const layout = layOutOasis([app('maze', 'Velmora Maze'), app('varnok', 'Varnok')])
const house = (id: string): OasisTarget => {
  const building = layout.buildings.find((one) => one.app.id === id)
  if (!building) throw new Error(`No house for ${id}.`)
  return { building }
}
const gate = (to: string): OasisTarget => {
  const [first] = layout.gates.filter((one) => one.to === to)
  if (!first) throw new Error(`No gate to ${to}.`)
  return { gate: first }
}
const ARENA: OasisTarget = { arena: layout.arena }

test.each([
  // In each row: a place, where "Open" leads with other players and without, and where "Go in" leads with and without.
  [house('varnok'), { app: 'varnok' }, { app: 'varnok' }, 'inside', 'inside'],
  [house('maze'), { world: 'maze' }, { app: 'maze' }, { world: 'maze' }, 'inside'],
  [house('oasis:hall'), { app: 'vote' }, { app: 'vote' }, { civic: 'hall' }, { civic: 'hall' }],
  [house('oasis:lot'), { app: 'allapps' }, { app: 'allapps' }, { app: 'allapps' }, { app: 'allapps' }],
  [gate('maze'), { app: 'maze' }, { app: 'maze' }, { app: 'maze' }, { app: 'maze' }],
  [ARENA, { world: 'arena' }, { app: 'arena' }, { world: 'arena' }, { app: 'arena' }],
])('every door leads where it says (case %#)', (target, open, openAlone, enter, enterAlone) => {
  // An inside way carries the whole building, so it is cut down to a word that fits in the table.
  const told = (way: object) => ('inside' in way ? 'inside' : way)
  expect([wayOpen(target, true), wayOpen(target, false)]).toEqual([open, openAlone])
  expect([told(wayIn(target, true)), told(wayIn(target, false))]).toEqual([enter, enterAlone])
})

test('players who are placed in front of a door look at it', () => {
  for (const target of [house('varnok'), house('oasis:market'), gate('map'), ARENA]) {
    const { x, z, yaw } = placeBefore(target)
    const door = target.building?.door ?? target.gate ?? layout.arena.door
    const far = Math.hypot(door.x - x, door.z - z)
    // The view direction is (-sin yaw, -cos yaw). Its dot product with the way to the door equals
    // the full distance only when both point the same way: a door 3 ahead at yaw 0 gives 3, one
    // straight to the side gives 0.
    expect(-Math.sin(yaw) * (door.x - x) - Math.cos(yaw) * (door.z - z)).toBeCloseTo(far)
  }
})

test('a panel says what is behind a gate, and a press on the map finds the nearest place', () => {
  expect(doorWords(gate('maze'), layout).line).toBe('about Velmora Maze')
  expect(doorWords(gate('halls'), layout).line).toBe('another world')
  expect(farNote(house('oasis:library'))).toBe('Walk up to the library to open it')
  const { arena } = layout
  // A point 5 outside the arena's radius is still near enough to count, while the corner of the
  // plan below finds nothing.
  expect(targetOnMap(layout, arena.x + arena.r + 5, arena.z)).toEqual({ arena })
  const { building } = house('varnok')
  expect(targetOnMap(layout, Number(building?.cx) + 3, Number(building?.cz))).toEqual({ building })
  expect(targetOnMap(layout, -layout.bound, -layout.bound)).toBeNull()
})

const ADDRESS = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

// Some rows sit at the limits: 72 letters stay whole, while 100 are cut to 70, of which the last
// is a space and goes too. A blank click message falls back to the plain words.
test.each([
  ['morvik-post', { b: 'Seven swifts\n over the yard' }, 'Seven swifts over the yard'],
  ['morvik-post', { b: 'Mine alone', scope: 'local' }, 'a post'],
  ['morvik-post', { b: 'A video', app: 'Ploove' }, 'a post'],
  ['morvik-post', { b: 'ab'.repeat(32) }, '…'],
  ['morvik-post', { b: `Pay ${ADDRESS} now` }, 'Pay … now'],
  ['morvik-post', { b: 'x'.repeat(72) }, 'x'.repeat(72)],
  ['morvik-post', { b: `${'x'.repeat(69)} ${'y'.repeat(30)}` }, `${'x'.repeat(69)}…`],
  ['morvik-blast', { app: 'clicker', m: 'hello there' }, 'a click saying hello there'],
  ['morvik-blast', { app: 'clicker', m: ' ' }, 'a firework'],
  ['morvik-blast', {}, 'a firework'],
  ['morvik-reaction', { kind: 'like' }, 'a like'],
  ['morvik-unheard', { t: 5 }, 'a record'],
])('the record %s %o is described as "%s"', (kind, record, words) => expect(recordWords(kind, record)).toBe(words))
