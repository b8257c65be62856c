/*
 * Checks where skulls are laid, which gestures others are sent, where pictures of faces are loaded
 * from, and that sigils are repeatable. The tests of skulls and gestures share one small maze; the
 * others need only a reference or a transaction id.
 */
import { expect, test } from 'vitest'
import { chainPictureUrl } from '#people/pictures/references.ts'
import { mazeOf } from '../layout/build.ts'
import { roomCentre } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { testWorld } from '../world.testing.ts'
import { laySkulls, type SkullRow } from './skulls.ts'
import { Together } from './together.ts'
import { sigilPoints } from './walls/sigil.ts'

const world = testWorld(mazeOf(someDistricts(20)))
const row = (addr: string, t: number, district: number, dx = 0): SkullRow => ({
  addr,
  t,
  district,
  dx,
  dz: 0,
  furthest: 1,
  kills: 0,
  shots: 0,
  seconds: 9,
  message: '',
})

test('each player has one skull, where they fell last, and none beyond the maze', () => {
  // Ada's later death comes first in the list, so the row with `t` 1 must not replace the one with
  // `t` 2. District 900 has no room, so Mira's row is dropped.
  const skulls = laySkulls(world, [row('Ada', 2, 5, 3), row('Ada', 1, 4), row('Okta', 9, 5, 3), row('Mira', 3, 900)])
  expect([...skulls.keys()]).toEqual([5])
  // The fallback only satisfies the type: a skull in district 5 means that its room exists.
  const centre = roomCentre(world.maze.rooms.get(5) ?? { d: { height: 5 }, x0: 0, y0: 0, x1: 0, y1: 0, ox: 0, oy: 0 })
  expect(skulls.get(5)?.map(({ row: { addr }, x }) => [addr, x - centre.x])).toEqual([
    ['Ada', 3],
    ['Okta', 3],
  ])
})

test('other players in the room see a gesture', () => {
  const moves: { anim: string }[] = []
  const joined = { move: (pose: { anim: string }) => moves.push({ ...pose }), listener: () => {} }
  const company = { room: { worldRef: { current: joined } }, frame: () => {} } as never
  const hands = { doing: null, emoteAt: null as number | null }
  const together = new Together(world, company, hands)
  // The loop writes each value straight into `hands.emoteAt`, which `together` reads through the
  // same object, so every round is one frame.
  for (hands.emoteAt of [null, 0.5, null]) together.step(1 / 60)
  expect(moves.map(({ anim }) => anim)).toEqual(['stand', 'emote', 'stand'])
})

const TXID = 'ab'.repeat(32)
const references = [
  [`ord://${TXID}_2`, `/api/content/${TXID}_2`],
  [`b://${TXID}`, `/api/b/${TXID}`],
  ['../../api/ads/go/1', null],
  ['https://elsewhere.example/who-looks.gif', null],
  [null, null],
] as const
test.each(references)('the picture of a face named %s is loaded from %s', (reference, path) => {
  const url = chainPictureUrl(reference)
  // Compares only the path, so the host may differ. A null passes through `&&` unchanged.
  expect(url && new URL(url).pathname).toBe(path)
})

test('the same transaction always gives the same sigil', () => {
  const { color, points } = sigilPoints(TXID)
  expect([color, points.length]).toEqual(['rgb(231 161 206)', 10])
  expect(sigilPoints(TXID).points).toEqual(points)
  expect(sigilPoints(`00${TXID.slice(2)}`).points).not.toEqual(points)
})
