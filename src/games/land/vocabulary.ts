/** Biome, terrain and elevation, in the survey's own words. */
export type Words = readonly [biome?: string | undefined, terrain?: string | undefined, elevation?: string | undefined]

const NONE: Words = []
/** A survey has a few hundred combinations. Beyond this many, a district keeps its colours but loses its words. */
const MOST = 65_536

/**
 * Keeps the words of many districts, each combination only once. A district just needs the place of its combination in
 * the list.
 */
export class Vocabulary {
  readonly all: Words[] = [NONE]
  readonly #places = new Map<string, number>()

  at(place: number | undefined): Words {
    return this.all[place ?? 0] ?? NONE
  }

  placeOf(words: Words): number {
    const key = words.join('|')
    const known = this.#places.get(key)
    if (known !== undefined) return known
    if (this.all.length === MOST) return 0
    this.#places.set(key, this.all.length)
    return this.all.push(words) - 1
  }
}
