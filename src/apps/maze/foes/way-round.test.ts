/*
 * Draws small maps as rows of text and checks which cell openingBeside picks for the foe. Signs
 * become world positions through toWorld, and isBlocked turns positions back into cells with
 * toCell, so both sides use one grid.
 */
import { expect, test } from 'vitest'
import { toCell, toWorld } from '../layout/ground/grid.ts'
import { openingBeside } from './way-round.ts'

/** F is the foe, P the player, O the place where the foe goes first. */
const cases = [
  ['the opening is two cells along the wall', ['F..', '##O', 'P..']],
  ['of two openings, the one on the player’s side', ['..F..', '.##O#', '....P']],
  ['a corner of the wall hides the opening', ['F#.', '##.', 'P..']],
  ['nothing is in his way', ['F..', '...', 'P..']],
  ['the wall is on his right', ['F#P', '.#.', '.O.']],
] as const

test.each(cases)('a foe looks for the way round a wall: %s', (_, rows) => {
  const map: readonly string[] = rows
  const find = (sign: string) => {
    const z = map.findIndex((row) => row.includes(sign))
    return z < 0 ? null : { x: toWorld(map[z]?.indexOf(sign) ?? 0), z: toWorld(z) }
  }
  // Cells outside the drawn rows count as wall, so no gap is found beyond the map's edge.
  const ground = { isBlocked: (x: number, z: number) => (map[toCell(z)]?.[toCell(x)] ?? '#') === '#' }
  const foe = find('F')
  const player = find('P')
  if (!foe || !player) throw new Error('Somebody is missing.')
  // A map without an O makes find return null, which is then the expected answer.
  expect(openingBeside(ground, foe, player)).toEqual(find('O'))
})
