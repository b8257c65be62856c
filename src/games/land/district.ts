// A district: what the reader's survey says about one block.
import {
  as,
  count,
  flag,
  listOf,
  MISFIT,
  maybe,
  number,
  or,
  type Read,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { biomeKey } from '../draws/variety.ts'
import { LAND_PICTURES, type LandPicture } from '../pixels/landscapes.ts'
import { BIOME_TABLE, biomeRow } from './biomes.ts'

const Landmark = record({ kind: text, name: or(text, ''), note: or(text, '') })

/** More than two centuries of blocks. Anything higher can't be a district, and must not take up memory. */
export const HEIGHT_MAX = 12_000_000

/** The fields of a short record. A map needs no others. */
const NATURE = {
  height: as(count, (height) => (height < HEIGHT_MAX ? height : MISFIT)),
  /** How many parcels the district has: one for each transaction of the block. */
  parcels: or(count, 0),
  biome: maybe(text),
  terrain: maybe(text),
  elevation: maybe(text),
  underwater: or(flag, false),
  settlementTier: or(number, 0),
  landmarks: listOf(Landmark),
  /** Set if the record has only these fields. */
  lite: maybe(flag),
}

export const DistrictShape = record({
  ...NATURE,
  /** The hash of the block. It decides the random details of the district in the games. */
  hash: maybe(text),
  txCount: maybe(count),
  position: maybe(record({ x: number, y: number })),
  temperature: maybe(text),
  moisture: maybe(text),
  settlement: maybe(text),
  wealth: maybe(text),
  wealthTier: maybe(number),
  size: maybe(number),
  miner: maybe(text),
  describe: maybe(text),
  age: maybe(text),
})
export type District = Read<typeof DistrictShape>

/** A page of full records. */
export const DistrictPage = record({ surveyedUpTo: maybe(count), districts: listOf(DistrictShape) })

/** The reader's answer about one district. A refusal doesn't fit this shape, nor does a record without a position. */
export const WholeDistrict: Shape<District> = (value) => {
  const district = DistrictShape(value)
  return district === MISFIT || !district.position ? MISFIT : district
}

/** What a map shows about a district. Each property has its own bit. */
export const FLAGS = { sea: 1, alpine: 2, read: 4, void: 8, ancients: 16 } as const

export function flagsOf({ underwater, elevation, landmarks }: District): number {
  let flags: number = FLAGS.read
  if (underwater) flags |= FLAGS.sea
  if (elevation === 'alpine') flags |= FLAGS.alpine
  for (const { kind } of landmarks) {
    if (kind === 'void') flags |= FLAGS.void
    if (kind === 'ancients') flags |= FLAGS.ancients
  }
  return flags
}

/** The tier of the district's settlement, from 0 to 7, even if the reader sends another number. */
export const tierOf = ({ settlementTier }: District): number => Math.max(0, Math.min(7, Math.floor(settlementTier)))

/**
 * A district's colour on the grid. A void, alpine land and the sea have colours of their own; elsewhere, the biome
 * decides. `row` is the biome's row in `BIOME_TABLE`.
 */
export function gridColor(row: number, flags: number): string {
  if (flags & FLAGS.void) return '#4a4438'
  if (flags & FLAGS.alpine) return '#e8e8ea'
  if (flags & FLAGS.sea) return '#1e3a5a'
  return BIOME_TABLE[row]?.[3] ?? BIOME_TABLE[0][3]
}

export const districtColor = (district: District): string => gridColor(biomeRow(district.biome), flagsOf(district))

export const hasVoid = ({ landmarks }: Pick<District, 'landmarks'>): boolean =>
  landmarks.some(({ kind }) => kind === 'void')

/** "Boreal  forest " → "boreal-forest". */
const slugOf = (words: string): string => words.trim().toLowerCase().replace(/\s+/g, '-')

/** "boreal forest" → "Boreal Forest". */
export const titleCase = (words: string): string => words.replace(/(^|\s)\S/g, (letter) => letter.toUpperCase())

/** The landscape picture that fits a district best; null if none fits. */
export function biomePicture(district: District): LandPicture | null {
  const { biome = '', elevation = '' } = district
  const wanted = [slugOf(`${elevation} ${biome}`), slugOf(biome), biomeKey(district)]
  for (const slug of wanted) {
    const picture = LAND_PICTURES.find((one) => one === slug)
    if (picture) return picture
  }
  return null
}
