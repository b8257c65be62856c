/*
 * Checks how a district's words and hash become its biome, light, doorways and darkness, and that
 * the prop table matches the picture atlas. The draws are compared through one fingerprint over
 * 2000 districts.
 */
import { expect, test } from 'vitest'
import { hashUtf16 } from '#common/seeded.ts'
import { SPRITE_RECTS } from '../pixels/atlas.ts'
import { BIOME_KEYS, BIOME_PROPS } from './biome-props.ts'
import {
  biomeKey,
  type DistrictNature,
  districtLighting,
  doorwayCount,
  isDarkDistrict,
  isIcyDistrict,
} from './variety.ts'

// The full name is tried before a leading word such as "alpine" is dropped, and `biome` before
// `terrain`. "constructor" must give null, because only the table's own keys count, not inherited
// ones.
test.each<[DistrictNature, string | null]>([
  [{ biome: 'Boreal Forest ' }, 'boreal-forest'],
  [{ biome: 'alpine taiga' }, 'taiga'],
  [{ biome: 'highland frozen sea' }, 'frozen-sea'],
  [{ biome: 'somewhere', terrain: 'glacial peak' }, 'glacial-peak'],
  [{ biome: 'deep ocean' }, 'seabed'],
  [{ terrain: 'the sea bed' }, 'seabed'],
  [{ underwater: true }, 'seabed'],
  [{ biome: 'constructor' }, null],
  [{}, null],
])('the biome of %j is %s', (district, key) => expect(biomeKey(district)).toBe(key))

test('ice is lit as ice, under water too', () => {
  const packIce = { terrain: 'pack ice', underwater: true }
  expect(isIcyDistrict(packIce)).toBe(true)
  expect(districtLighting(packIce)?.shimmer).toBe(0)
  expect(districtLighting({ underwater: true })?.shimmer).toBe(1)
  expect(districtLighting({ biome: 'taiga' })).toBeNull()
})

test('every player finds the same doorways and the same dark districts', () => {
  const districts = Array.from({ length: 2000 }, (_, height) => ({ height, hash: `block ${height}` }))
  const drawn = districts.map((district) => `${doorwayCount(district)}${isDarkDistrict(district) ? 'd' : ''}`)
  expect(drawn[0]).toBe('0')
  // These are districts 0 to 9, which lie below the limit of 10 for darkness.
  expect(drawn.slice(0, 10).join('')).not.toContain('d')
  // A different hash means that districts are no longer as people know them.
  expect(hashUtf16(drawn.join()).toString(16)).toBe('aaa62478')
})

test('every prop has its picture', () => {
  const props = Object.values(BIOME_PROPS).flat()
  // Both numbers must be updated when a biome or a prop is added or removed.
  expect([BIOME_KEYS.length, props.length]).toEqual([30, 87])
  expect(props.filter(({ sprite }) => !(sprite in SPRITE_RECTS))).toEqual([])
})
