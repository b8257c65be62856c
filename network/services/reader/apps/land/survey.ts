// What the survey says of a block: all of it follows from the block's hash.
import { hash128 } from '#common/seeded.ts'
import { BIOME_TABLE } from '#games/land/biomes.ts'
import { districtCell } from '#games/land/cells.ts'
import type { Ledger } from '../../../../ledger/ledger.ts'

const AGES = ['Ember', 'Tide', 'Root', 'Ash', 'Lantern', 'Frost']
const SETTLEMENTS = ['wild', 'camp', 'hamlet', 'village', 'town', 'market town', 'city', 'great city']
const WEALTH = ['poor', 'modest', 'comfortable', 'rich', 'splendid']
const ELEVATIONS = ['lowland', 'lowland', 'lowland', 'rolling', 'rolling', 'highland']
const BANDS = ['frozen', 'cold', 'mild', 'warm', 'hot']
const MOISTURE = ['dry', 'fair', 'wet']

const HEX_DIGITS = 6

/** Numbers from 0 up to 1, made from a hash. They are read from its end on, because a hash begins with many zeros. */
const chances = (hash: string): number[] =>
  Array.from({ length: 10 }, (_, at) => {
    const end = hash.length - HEX_DIGITS * at
    return Number.parseInt(hash.slice(end - HEX_DIGITS, end), 16) / 16 ** HEX_DIGITS
  })

const oneOf = <Item>(items: readonly Item[], chance = 0): Item => items[Math.floor(chance * items.length)] as Item

/** Makes up a hash for a block that the chain does not have, for a land that is larger than the chain. */
const madeUpHash = (height: number): string =>
  [...hash128(`block ${height}`), ...hash128(`${height}. block`)]
    .map((word) => word.toString(16).padStart(8, '0'))
    .join('')

/** The district of a block. The short form lacks the hash and the texts. */
export function districtOf(ledger: Pick<Ledger, 'hashAt'>, height: number, isShort = false) {
  const hash = ledger.hashAt(height) ?? madeUpHash(height)
  const [kind, level, sea, people, size, crowd, wealth, omen, wet, age] = chances(hash)
  const row = 1 + Math.floor((kind ?? 0) * (BIOME_TABLE.length - 1))
  const biome = BIOME_TABLE[row]?.[0] ?? 'grassland'
  const underwater = (sea ?? 0) < 0.13
  const elevation = (level ?? 0) < 0.09 && !underwater ? 'alpine' : oneOf(ELEVATIONS, level)
  const settlementTier = (people ?? 0) < 0.3 ? Math.floor((size ?? 0) * SETTLEMENTS.length) : 0
  const parcels = 1 + Math.floor((crowd ?? 0) ** 3 * 40)
  const terrain = underwater ? 'ocean floor' : elevation === 'alpine' ? 'barren peak' : 'open country'
  const landmarks = [
    ...((omen ?? 0) < 0.02 ? [{ kind: 'void', name: 'The Hush', note: 'Nothing was written here.' }] : []),
    ...((omen ?? 0) > 0.97 ? [{ kind: 'ancients', name: 'Old walls', note: 'Somebody lived here before.' }] : []),
  ]
  const seen = { height, parcels, biome, terrain, elevation, underwater, settlementTier, landmarks }
  if (isShort) return { ...seen, lite: true }
  const { x, y } = districtCell(height)
  const climate = BANDS[Math.floor((row - 1) / 5)]
  return {
    ...seen,
    hash,
    txCount: parcels,
    position: { x, y },
    age: oneOf(AGES, age),
    temperature: climate,
    moisture: oneOf(MOISTURE, wet),
    settlement: SETTLEMENTS[settlementTier],
    wealth: oneOf(WEALTH, wealth),
    describe: `${underwater ? 'Water over' : 'Land of'} ${biome}, ${climate} and ${oneOf(MOISTURE, wet)}.`,
  }
}
