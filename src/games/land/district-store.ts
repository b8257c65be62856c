// All known districts. A few plain arrays hold the short record of each, since there are about a million districts.
// Full records are kept separately.
import { biomeRow } from './biomes.ts'
import type { CompactPage } from './compact-page.ts'
import { type District, FLAGS, flagsOf, HEIGHT_MAX, tierOf } from './district.ts'
import { Vocabulary } from './vocabulary.ts'

const FIRST_ROOM = 4_096

/**
 * The arrays from `biomes` to `parcels` are for drawing, and are indexed by height. A district whose `flags` are 0 is
 * not known.
 */
export class DistrictStore {
  biomes = new Uint8Array(FIRST_ROOM)
  flags = new Uint8Array(FIRST_ROOM)
  tiers = new Uint8Array(FIRST_ROOM)
  parcels = new Uint32Array(FIRST_ROOM)
  /** The highest known district; -1 if none is known. */
  highest = -1
  /**
   * The range of heights that each batch of districts added; it ends before `end`. A map only draws the batches that it
   * has not drawn yet.
   */
  readonly batches: { readonly from: number; readonly end: number }[] = []
  #words = new Uint16Array(FIRST_ROOM)
  readonly #vocabulary = new Vocabulary()
  readonly #full = new Map<number, District>()

  /** Returns how far the first `batches` batches reach: one more than the highest district in them. */
  countAfter(batches: number): number {
    let end = 0
    for (let at = 0; at < batches; at++) end = Math.max(end, this.batches[at]?.end ?? 0)
    return end
  }

  has(height: number): boolean {
    return (this.flags[height] ?? 0) !== 0
  }

  /** Whether the full record of a district is known. */
  isFull(height: number): boolean {
    return this.#full.has(height)
  }

  get(height: number): District | null {
    const full = this.#full.get(height)
    if (full || !this.has(height)) return full ?? null
    const flags = this.flags[height] ?? 0
    const [biome, terrain, elevation] = this.#vocabulary.at(this.#words[height])
    const landmarks = (['void', 'ancients'] as const).filter((kind) => flags & FLAGS[kind])
    return {
      height,
      parcels: this.parcels[height] ?? 0,
      ...(biome !== undefined && { biome }),
      ...(terrain !== undefined && { terrain }),
      ...(elevation !== undefined && { elevation }),
      underwater: (flags & FLAGS.sea) !== 0,
      settlementTier: this.tiers[height] ?? 0,
      landmarks: landmarks.map((kind) => ({ kind, name: '', note: '' })),
      lite: true,
    }
  }

  /** Adds records, which replace everything known about these districts. */
  put(districts: readonly District[]): void {
    this.#makeRoom(districts.map(({ height }) => height))
    for (const district of districts) {
      const { height } = district
      this.biomes[height] = biomeRow(district.biome)
      this.flags[height] = flagsOf(district)
      this.tiers[height] = tierOf(district)
      this.parcels[height] = district.parcels
      this.#words[height] = this.#vocabulary.placeOf([district.biome, district.terrain, district.elevation])
      if (district.lite) this.#full.delete(height)
      else this.#full.set(height, district)
    }
  }

  /** Adds a long page of short records. Full records are not replaced. */
  add(page: CompactPage): void {
    const places = page.vocabulary.map((words) => this.#vocabulary.placeOf(words))
    // Make room for the whole survey now, since growing again later would move a million districts.
    this.#grow(Math.min(page.surveyedUpTo, HEIGHT_MAX) - 1)
    this.#makeRoom(page.heights)
    const { biomes, flags, tiers, parcels } = this
    const words = this.#words
    const full = this.#full
    for (let at = 0; at < page.heights.length; at++) {
      const height = page.heights[at] ?? 0
      if (full.has(height)) continue
      biomes[height] = page.biomes[at] ?? 0
      flags[height] = page.flags[at] ?? 0
      tiers[height] = page.tiers[at] ?? 0
      parcels[height] = page.parcels[at] ?? 0
      words[height] = places[page.words[at] ?? 0] ?? 0
    }
  }

  #makeRoom(heights: ArrayLike<number>): void {
    if (heights.length === 0) return
    let lowest = Number.POSITIVE_INFINITY
    let highest = 0
    for (let at = 0; at < heights.length; at++) {
      lowest = Math.min(lowest, heights[at] ?? 0)
      highest = Math.max(highest, heights[at] ?? 0)
    }
    this.batches.push({ from: lowest, end: highest + 1 })
    this.highest = Math.max(this.highest, highest)
    this.#grow(highest)
  }

  /** Makes the arrays long enough for a district. */
  #grow(height: number): void {
    let room = this.flags.length
    if (height < room) return
    while (room <= height) room *= 2
    const grown = <Column extends Uint8Array | Uint16Array | Uint32Array>(column: Column, into: Column): Column => {
      into.set(column)
      return into
    }
    this.biomes = grown(this.biomes, new Uint8Array(room))
    this.flags = grown(this.flags, new Uint8Array(room))
    this.tiers = grown(this.tiers, new Uint8Array(room))
    this.parcels = grown(this.parcels, new Uint32Array(room))
    this.#words = grown(this.#words, new Uint16Array(room))
  }
}
