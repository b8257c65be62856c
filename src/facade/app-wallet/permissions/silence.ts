// Who hears one no after the other is not put to the user for a while: they must be able to leave such a site.
import { now } from '#common/clock.ts'
import { ownerOf } from './originators.ts'

const NOS_MAX = 10
const SILENCE_MS = 60_000

/** The site, and all that its owner can call it, each with its limit. */
const namesOf = (originator: string): [name: string, nos: number][] => [
  [originator, NOS_MAX],
  [`.${ownerOf(originator)}`, 2 * NOS_MAX],
]

export class Silence {
  /** By name: nos since the last yes, and when the last one was. */
  readonly #nos = new Map<string, { count: number; at: number }>()

  /** Within the time that a no counts. */
  #nosOf(name: string): number {
    const { count, at } = this.#nos.get(name) ?? { count: 0, at: 0 }
    return now() - at < SILENCE_MS ? count : 0
  }

  holdsFor(originator: string): boolean {
    return namesOf(originator).some(([name, max]) => this.#nosOf(name) >= max)
  }

  noteAnswer(originator: string, isYes: boolean): void {
    for (const [name] of namesOf(originator))
      if (isYes) this.#nos.delete(name)
      else this.#nos.set(name, { count: this.#nosOf(name) + 1, at: now() })
  }
}
