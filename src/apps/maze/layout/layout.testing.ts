// Made-up districts for tests. Don't change them, because a test compares the hash of the maze that they produce.
import { hash128, hashUnit } from '#common/seeded.ts'
import { BIOME_KEYS } from '#games/draws/biome-props.ts'
import type { MazeDistrict } from './types.ts'

const TERRAINS = ['open country', 'ocean floor', 'barren peak', 'frozen sea']
const ELEVATIONS = ['lowland', 'lowland', 'lowland', 'rolling', 'rolling', 'highland', 'alpine']

const hashOf = (height: number): string =>
  [...hash128(`block ${height}`), ...hash128(`${height}. block`)]
    .map((word) => word.toString(16).padStart(8, '0'))
    .join('')

/** Returns the first `count` districts. `nature` can change the properties of each. */
export const someDistricts = (count: number, nature: (height: number) => Partial<MazeDistrict> = () => ({})) =>
  Array.from({ length: count }, (_, height): MazeDistrict => {
    const hash = hashOf(height)
    const draw = (label: string) => hashUnit(hash, `test/${label}`)
    const oneOf = (items: readonly string[], label: string) => items[Math.floor(draw(label) * items.length)]
    const land = { biome: oneOf(BIOME_KEYS, 'biome'), terrain: oneOf(TERRAINS, 'terrain') }
    const txCount = 1 + Math.floor(draw('crowd') ** 3 * 40)
    return { height, hash, txCount, ...land, elevation: oneOf(ELEVATIONS, 'elevation'), ...nature(height) }
  })
