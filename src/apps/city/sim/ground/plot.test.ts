import { expect, test } from 'vitest'
import { hashUtf16 } from '#common/seeded.ts'
import { type DistrictRecord, landClassOf } from './land-class.ts'
import { generatePlot } from './plot.ts'

const lands: [Partial<DistrictRecord>, string][] = [
  [{ terrain: 'Seabed' }, 'sunk'],
  [{ terrain: 'ice shelf', underwater: true }, 'cold'],
  [{ terrain: 'plain', biome: 'Cloud Forest' }, 'forest'],
  [{ terrain: 'Cloud Forest' }, 'peak'],
  [{ terrain: 'plain', elevation: 'alpine' }, 'peak'],
  [{ terrain: 'dunes', biome: 'reef' }, 'wet'],
  [{ biome: null }, 'plain'],
]
test.each(lands)('the land of a district with %j is %s', (district, land) => {
  expect(landClassOf({ hash: '', ...district })).toBe(land)
})

// These values are fixed: a plot that somebody has built on must never come out differently.
test('the ground of a plot never changes', () => {
  const { ground, ways, land } = generatePlot('1.5', { hash: 'ab', terrain: 'swamp' })
  const counts = [0, 1, 2, 3, 4].map((code) => ground.filter((one) => one === code).length)
  expect([land, ...counts]).toEqual(['wet', 2716, 729, 17, 634, 0])
  expect(hashUtf16(ground.join('') + JSON.stringify(ways))).toBe(2603681772)
  for (const way of ways) expect(way.at(-1)?.every((at) => Math.abs(at - 32) <= 3)).toBe(true)
})
