import { expect, test } from 'vitest'
import { type District, DistrictShape } from '#games/land/district.ts'
import { type Facts, newFacts, realmsOf } from '../../data/facts.ts'
import { foundedFrom, NOTHING_FOUNDED } from '../../data/founded.ts'
import { Ink, pixelOf, rgbOf, Sheet } from './ink.ts'
import { paintBorders } from './paint-borders.ts'
import { paintDistricts } from './paint-grid.ts'
import { sectorSummary } from './paint-sectors.ts'
import { placeOf } from './plate.ts'

const LAND_ONLY = { land: true, skarn: false, world: false, ski: false }

/**
 * Nine districts of taiga with five plots each. `rows` says how many plots are founded in a district, and how many by
 * the user.
 */
function facts(rows: readonly (readonly [number, number, number])[], change: Partial<Facts> = {}): Facts {
  const empty = newFacts(LAND_ONLY, 'grid')
  empty.store.put(
    Array.from({ length: 9 }, (_, height) => DistrictShape({ height, parcels: 5, biome: 'taiga' }) as District),
  )
  return { ...empty, tip: 8, founded: foundedFrom([{ from: 0, count: 9, rows }], NOTHING_FOUNDED), ...change }
}

/** Paints three by three districts of 12 pixels each. The returned function reads a pixel of the middle one. */
function painted(paint: typeof paintDistricts, known: Facts) {
  const tile = { sheet: new Sheet(36, 36), x: -1, y: -1, squares: 3, sector: 1, cell: 12, ratio: 1 }
  const steps = paint(tile, known)
  while (!steps.next().done);
  return (x: number, y: number) => tile.sheet.pixels[(12 + y) * 36 + 12 + x]
}

const mixed = (base: string, ...covers: readonly (readonly [string, number])[]): number => {
  const ink = new Ink()
  ink.set(rgbOf(base))
  for (const [color, strength] of covers) ink.cover(rgbOf(color), strength)
  return ink.pixel
}

test('a district that is full and partly the user’s is gold with a white rim', () => {
  const at = painted(paintDistricts, facts([[0, 5, 2]]))
  expect(at(6, 6)).toBe(mixed('#4a7a5a', ['#0b0a06', 0.42], ['#f0b81a', 0.6]))
  expect(at(2, 6)).toBe(pixelOf(rgbOf('#ffffff')))
  expect(at(0, 0)).toBe(pixelOf(rgbOf('#0b0a06')))
})

test('seen from above, one border runs around neighbouring districts that are held, and none between them', () => {
  const held = pixelOf(rgbOf('#f0b81a'))
  const alone = painted(paintBorders, facts([[0, 1, 0]]))
  const both = painted(
    paintBorders,
    facts([
      [0, 1, 0],
      [1, 1, 0],
    ]),
  )
  expect([alone(11, 6), both(11, 6), both(0, 6), alone(6, 6)]).toEqual([held, 0, held, 0])
})

test('a square of many districts sums them up, and is left out where there are no districts yet', () => {
  const nation = { name: 'Ash', motto: null, flag: null, capital: null, color: '#112233', mode: 'peace' as const }
  const entry = {
    addr: '',
    number: null,
    name: null,
    picture: null,
    title: null,
    deeds: 0,
    cities: 0,
    people: 0,
    clan: null,
  }
  const realms = realmsOf([
    { ...entry, nation, seats: [], lands: [[1, 90]] },
    { ...entry, nation, seats: [2], lands: [[2, 1]] },
  ])
  const known = facts(
    [
      [0, 5, 2],
      [3, 1, 0],
    ],
    { realms, layers: { ...LAND_ONLY, world: true } },
  )
  expect(sectorSummary(known, 0, 0, 4)).toMatchObject({ districts: 4, taken: 2, mine: 2, fog: false, strongest: 1 })
  expect(sectorSummary(known, 4, 0, 4)).toBeNull()
})

test('after zooming in, the last picture is enlarged and stays over the same land', () => {
  const level = { paint: paintDistricts, cell: 4, sector: 1, ratio: 2, squares: 25 }
  const size = { width: 400, height: 300 }
  const camera = { cell: 4, cx: 0, cy: 0, sector: 1 }
  expect(placeOf(level, camera, size)).toEqual({ x: 200, y: 150, scale: 1 })
  expect(placeOf(level, { ...camera, cell: 8, cx: 10 }, size)).toEqual({ x: 120, y: 150, scale: 2 })
})
