// A long page of the survey, stored in a few plain arrays. A worker can pass 20,000 districts to the app without a
// pause, and a million districts fit into a phone's memory.
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { MISFIT } from '#common/shape.ts'
import { biomeRow } from './biomes.ts'
import { type District, DistrictShape, flagsOf, tierOf } from './district.ts'
import { Vocabulary, type Words } from './vocabulary.ts'

export interface CompactPage {
  /** The reader has surveyed every district below this height. */
  readonly surveyedUpTo: number
  readonly heights: Uint32Array<ArrayBuffer>
  readonly biomes: Uint8Array<ArrayBuffer>
  readonly flags: Uint8Array<ArrayBuffer>
  readonly tiers: Uint8Array<ArrayBuffer>
  readonly parcels: Uint32Array<ArrayBuffer>
  /** The place of each district's words in `vocabulary`. */
  readonly words: Uint16Array<ArrayBuffer>
  readonly vocabulary: readonly Words[]
}

export function compactPage(districts: readonly District[], surveyedUpTo: number): CompactPage {
  const vocabulary = new Vocabulary()
  return {
    surveyedUpTo,
    heights: Uint32Array.from(districts, ({ height }) => height),
    biomes: Uint8Array.from(districts, ({ biome }) => biomeRow(biome)),
    flags: Uint8Array.from(districts, flagsOf),
    tiers: Uint8Array.from(districts, tierOf),
    parcels: Uint32Array.from(districts, ({ parcels }) => parcels),
    words: Uint16Array.from(districts, (one) => vocabulary.placeOf([one.biome, one.terrain, one.elevation])),
    vocabulary: vocabulary.all,
  }
}

/** How long the reader may take to begin its answer. The rest of a large page may take any time. */
export const SILENT_MS = 12_000

/** Reads the page at an address. Returns null if it can't be read. */
export async function readCompactPage(url: string): Promise<CompactPage | null> {
  const answer = await request(url, {}, SILENT_MS).catch(() => null)
  const said = answer?.ok ? parseJson(await answer.text().catch(() => '')) : null
  const surveyedUpTo = pick(said, 'surveyedUpTo')
  const rows = pick(said, 'districts')
  if (typeof surveyedUpTo !== 'number' || !Array.isArray(rows)) return null
  const districts = rows.flatMap((row) => {
    const district = DistrictShape(row)
    return district === MISFIT ? [] : [district]
  })
  return compactPage(districts, surveyedUpTo)
}

/** Returns the memory of the page's arrays, which a worker can hand over to the app without copying it. */
export const buffersOf = (page: CompactPage): ArrayBuffer[] =>
  [page.heights, page.biomes, page.flags, page.tiers, page.parcels, page.words].map(({ buffer }) => buffer)
