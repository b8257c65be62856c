/*
 * These tests pin down how a district's description turns into fog, lamp light and surface
 * pictures. The table compares only the fields it lists, so values that a case leaves out are not
 * checked. The other two tests check the conversion of fog to units, and the choice between a
 * biome's own pictures and plain ones.
 */
import { expect, test } from 'vitest'
import { someDistricts } from '../layout/layout.testing.ts'
import { biomeLook, fogOf, surfaceOf, topFloorTile } from './look.ts'

/**
 * Height 7 matters for floor tiles: 7 % 3 is 1, so a wood gets "floor-grass" and not
 * "floor-flowers".
 */
const at = (nature: object) => ({ height: 7, hash: 'a'.repeat(64), ...nature })

test.each([
  ['a dune sea is a desert', { biome: 'dune sea' }, { fog: '#05060a', light: '#ffe0a8' }],
  ['a frozen sea is pack ice', { biome: 'frozen sea' }, { fog: '#dceff7', fogFar: 12 }],
  ['sea ice is ice', { biome: 'sea ice' }, { fog: '#cfe6f2', fogFar: 13 }],
  ['terrain counts where the biome says nothing', { biome: 'none', terrain: 'swamp' }, { fog: '#33402f', fogFar: 6 }],
  ['frozen depths keep their light', { biome: 'frozen sea', underwater: true }, { light: '#e6f6ff', fogFar: 7 }],
  [
    'hot and dry air makes the fog thinner',
    { temperature: 'hot', moisture: 'arid' },
    { light: '#ffd9a0', fogFar: 11 * 1.15 * 1.25 },
  ],
  [
    'the lamp shines farther in a large block high up',
    { elevation: 'alpine', size: 1_000_000 },
    { height: 9 + 4 + (6 - 2.4) * 3.4 },
  ],
])('the look of a room: %s', (_, nature, look) => expect(biomeLook(at(nature))).toMatchObject(look))

test('the fog of an ordinary room begins and ends where it always did', () => {
  // With the default look, 10 * (1.5 + 3) = 45 and 10 * (11 * 2.5 + 8) = 355.
  expect(fogOf(biomeLook(at({})))).toEqual({ near: 45, far: 355 })
})

test('most rooms have the walls of their biome, and some have plain ones', () => {
  const walls = someDistricts(400, () => ({ biome: 'savanna' })).map((district) => surfaceOf(district, 'wall'))
  const own = walls.filter((name) => name === 'savanna-wall').length
  // A share of 0.85 of 400 is 340, so the range allows 20 either way. There are two names because
  // plain walls have a single picture.
  expect([own > 320 && own < 360, new Set(walls).size]).toEqual([true, 2])
  expect(topFloorTile(at({ biome: 'savanna' }))).toBe('floor-savanna')
  expect(topFloorTile(at({ biome: 'lonely hill', terrain: 'wood' }))).toBe('floor-grass')
})
