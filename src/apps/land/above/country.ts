// Adds seas, mountain ranges and dry regions to the land seen from high up. The terrain of each district is random, so
// without these shapes the whole land would look the same grey green from there. A region that has slightly more water
// than average becomes a sea, and so on.
import { BIOME_TABLE } from '#games/land/biomes.ts'
import { FLAGS } from '#games/land/district.ts'
import { rgbOf } from '../map/ground/ink.ts'

/** How many squares wide the grid over the land is. */
export const COUNTRY_SIDE = 128
/** Coarser grids are only used if at least this many of their squares contain known districts. */
const ENOUGH = 12
/** The four traits of a place: water, warmth, green and rock. */
const TRAITS = 4
const WATER = 0
const ROCK = 3
/**
 * Each trait is stored as a byte. In a place that differs from the average by a typical amount, the byte is this much
 * higher or lower.
 */
const STEPS = 40

/** The four traits of each combination of flags and biome. */
const traits = new Float32Array(
  Array.from({ length: 4 * 32 }, (_, at) => {
    const flags = at >> 5
    const row = at & 31
    const water = flags & FLAGS.sea ? 1 : 0
    const rock = flags & FLAGS.alpine ? 1 : 0
    if (flags || row === 0) return [water, 0.5, 0.5, rock]
    const [red, green, blue] = rgbOf(BIOME_TABLE[row]?.[1] ?? '')
    // Biomes are sorted by warmth, five to a climate zone. Ground with plants has a darker colour than bare ground.
    return [water, Math.floor((row - 1) / 5) / 4, 1 - (red + 2 * green + blue) / 1020, rock]
  }).flat(),
)

/** Returns the index in `traits` for a district's texture pixel. */
const placeOf = (cell: number): number => ((((cell >> 8) & 3) << 5) | (cell & 31)) * TRAITS

export class Country {
  /** For each square: the sums of the four traits over its districts, and the number of these districts. */
  readonly #sums = new Float32Array(COUNTRY_SIDE ** 2 * (TRAITS + 1))
  #isDrawn = false

  clear(): void {
    this.#sums.fill(0)
    this.#isDrawn = false
  }

  /** Adds a district to its square (1), or takes it out again (-1). */
  count(square: number, cell: number, times: 1 | -1): void {
    const at = square * (TRAITS + 1)
    const from = placeOf(cell)
    for (let trait = 0; trait < TRAITS; trait++)
      this.#sums[at + trait] = (this.#sums[at + trait] ?? 0) + times * (traits[from + trait] ?? 0)
    this.#sums[at + TRAITS] = (this.#sums[at + TRAITS] ?? 0) + times
    this.#isDrawn = false
  }

  /** The four traits of each square as bytes; null if nothing has changed since the last call. */
  texels(): Uint8Array | null {
    if (this.#isDrawn) return null
    this.#isDrawn = true
    const texels = new Uint8Array(COUNTRY_SIDE ** 2 * TRAITS)
    for (let trait = 0; trait < TRAITS; trait++) {
      const { shape, all } = this.#shapeOf(trait)
      for (let at = 0; at < shape.length; at++)
        texels[at * TRAITS + trait] = Math.max(0, Math.min(255, 128 + STEPS * ((shape[at] ?? 0) + all)))
    }
    return texels
  }

  /**
   * Calculates the shapes of one trait, with smaller shapes on top of larger ones. `all` is added to the trait
   * everywhere.
   */
  #shapeOf(trait: number): { shape: Float32Array; all: number } {
    const size = COUNTRY_SIDE ** 2
    let sums: Float32Array = new Float32Array(size)
    let counts: Float32Array = new Float32Array(size)
    for (let at = 0; at < size; at++) {
      sums[at] = this.#sums[at * (TRAITS + 1) + trait] ?? 0
      counts[at] = this.#sums[at * (TRAITS + 1) + TRAITS] ?? 0
    }
    const known = sumOf(counts)
    const mean = known > 0 ? sumOf(sums) / known : 0
    const scales: Float32Array[] = []
    for (let side = COUNTRY_SIDE; side > 1; side /= 2) {
      if (scales.length > 0 && counts.filter(Boolean).length < ENOUGH) break
      scales.unshift(alike(sums.map((sum, at) => deviation(sum, counts[at] ?? 0, mean))))
      ;[sums, counts] = [halved(sums, side), halved(counts, side)]
    }
    const shape = alike(scales.reduce((wide, fine) => doubled(wide).map((value, at) => 1.25 * value + (fine[at] ?? 0))))
    return { shape, all: trait === WATER || trait === ROCK ? shareOf(mean) : 4 * (mean - 0.5) }
  }
}

/**
 * Returns how much to add to a trait everywhere, given the share of districts that have it. The more districts are sea,
 * the more sea the map shows.
 */
function shareOf(mean: number): number {
  const share = Math.max(0.001, Math.min(0.999, mean))
  return 0.62 * Math.log(share / (1 - share)) + 1.3
}

function sumOf(values: Float32Array): number {
  let sum = 0
  for (const value of values) sum += value
  return sum
}

/** How far a square is from the average. A square with fewer districts counts less. */
const deviation = (sum: number, count: number, mean: number): number =>
  count > 0 ? (sum / count - mean) * Math.sqrt(count) : 0

/** Scales the values so that their average size is 1. Zeros don't count for the average. */
function alike(values: Float32Array): Float32Array {
  let squares = 0
  let some = 0
  for (const value of values) {
    squares += value ** 2
    if (value !== 0) some++
  }
  const share = squares > 0 ? 1 / Math.sqrt(squares / some) : 1
  return values.map((value) => value * share)
}

function halved(values: Float32Array, side: number): Float32Array {
  const sums = new Float32Array(values.length / 4)
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const at = (y >> 1) * (side >> 1) + (x >> 1)
      sums[at] = (sums[at] ?? 0) + (values[y * side + x] ?? 0)
    }
  return sums
}

/** Doubles the resolution, with soft steps in between. */
function doubled(values: Float32Array): Float32Array {
  const side = Math.sqrt(values.length)
  const fine = new Float32Array(4 * values.length)
  const beside = (place: number) => Math.max(0, Math.min(side - 1, (place >> 1) + (place & 1 ? 1 : -1)))
  for (let y = 0; y < 2 * side; y++) {
    const near = (y >> 1) * side
    const far = beside(y) * side
    for (let x = 0; x < 2 * side; x++) {
      const own = x >> 1
      const next = beside(x)
      const here = 3 * (values[near + own] ?? 0)
      const there = 3 * (values[far + own] ?? 0)
      fine[y * 2 * side + x] = (3 * here + 3 * (values[near + next] ?? 0) + there + (values[far + next] ?? 0)) / 16
    }
  }
  return fine
}
