/*
 * Checks the layout rules as plain functions of a district, without building a grid. Fixed tables
 * cover room sizes, land words and miner texts, while a run of sample districts shows from which
 * height a rule first gives a result. The same district must give the same result each time, so
 * exact values can be expected.
 */
import { expect, test } from 'vitest'
import { someDistricts } from '../layout.testing.ts'
import { cleanMinerText } from '../things/walls.ts'
import type { MazeDistrict } from '../types.ts'
import { districtDecor } from './decor.ts'
import { districtLift, poolKindOf, roomSize } from './district.ts'
import { corridorFoes, districtFoes } from './foes.ts'
import { districtLock, districtPool, districtSwitch } from './structures.ts'

const hash = (digits: string) => digits.padEnd(64, '0')

// With 5 transactions, 5 - 1 = 4 takes three bits, so the middle is 5 + 2 * 3 = 11; digit 1 keeps
// it and digit 2 makes 13. The pairs 4 and 5, and 128 and 129, lie on both sides of a step.
test.each([
  // The digits at 2 and 5 of the hash make a side two cells shorter or longer, or leave it as it is.
  [1, '001002', { w: 5, h: 7 }],
  [2, '001001', { w: 7, h: 7 }],
  [4, '000000', { w: 7, h: 7 }],
  [5, '001002', { w: 11, h: 13 }],
  [128, '001001', { w: 19, h: 19 }],
  [129, '002000', { w: 23, h: 19 }],
])('sizes the room for a block with %i transactions and the hash %s…', (txCount, digits, size) => {
  expect(roomSize({ height: 1, txCount, hash: hash(digits) })).toEqual(size)
})

test.each([
  [{ elevation: 'alpine' }, 5, 'drop'],
  [{ elevation: 'Highland' }, 2.5, 'drop'],
  [{ biome: 'badlands', elevation: 'rolling' }, 0, 'lava'],
  [{ biome: 'mangrove', elevation: 'upland' }, 2.5, 'water'],
  [{ biome: 'steppe' }, 0, null],
])('land with %o lies at a height of %d, with pools of %s', (nature, lift, pool) => {
  expect([districtLift({ height: 1, ...nature }), poolKindOf({ height: 1, ...nature })]).toEqual([lift, pool])
})

test('foes, locks, switches and pools begin at a certain height, and districts without a hash have no foes, locks or switches', () => {
  const firstWith = (rule: (district: MazeDistrict) => unknown, nature: Partial<MazeDistrict> = {}) =>
    someDistricts(400, () => nature).findIndex((district) => {
      // Foe rules return an empty list for nothing, the others null, so both must count as not
      // found.
      const found = rule(district)
      return Array.isArray(found) ? found.length > 0 : found !== null
    })
  const firsts = [districtFoes, corridorFoes, districtLock, districtSwitch].map((rule) => firstWith(rule))
  // Chance decides the first hit, so only a lower bound holds; -1 for no hit fails too.
  expect(firsts.map((height, at) => height >= (([3, 4, 8, 12] as const)[at] ?? 0))).toEqual([true, true, true, true])
  expect(firstWith(districtPool, { biome: 'swamp' })).toBeGreaterThanOrEqual(20)
  // Height 3 has a fixed base of 2 foes, whatever the hash draws; 64 transactions add 2 more.
  expect(districtFoes({ height: 3, hash: hash('7') })).toHaveLength(2)
  expect(districtFoes({ height: 3, hash: hash('7'), txCount: 64 })).toHaveLength(4)
  for (const rule of [districtFoes, corridorFoes, districtLock, districtSwitch, districtDecor])
    expect(firstWith(rule, { hash: undefined })).toBe(-1)
  // No district has both a lock and a switch.
  expect(someDistricts(900).filter((district) => districtLock(district) && districtSwitch(district))).toEqual([])
})

test('Genesis contains only its egg, and the monument a tablet between two torches', () => {
  const [genesis, monument] = [0, 170].map((height) => districtDecor({ height, hash: hash('5'), biome: 'steppe' }))
  expect(genesis?.map(({ id, sprite }) => [id, sprite])).toEqual([['0:d:genesis', 'egg-genesis']])
  // Other decor may follow these three.
  expect(monument?.slice(0, 3).map(({ sprite, monument }) => [sprite, monument])).toEqual([
    ['egg-tablet', true],
    ['torch-stand', undefined],
    ['torch-stand', undefined],
  ])
})

// TAAL keeps its first letter because no small letter follows the second.
test.each([
  ['\u0003abc\u0000/SVPool/', 'abc /SVPool/'],
  ['MTaal says  hello\n', 'Taal says hello'],
  ['TAAL', 'TAAL'],
  ['ab\u0001c', 'ab c'],
  ['abc', ''],
])('the text %j of a miner is shown as %j', (miner, text) => expect(cleanMinerText(miner)).toBe(text))
