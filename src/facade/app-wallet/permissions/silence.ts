// A site that gets one no after another is refused without a question for a while, so that the user can leave it.
import { now } from '#common/clock.ts'
import { ownerOf } from './originators.ts'

const NOS_MAX = 10
const SILENCE_MS = 60_000

/**
 * The names under which a site's refusals are counted, each with its limit. The second name counts all sites of the
 * same owner together.
 */
const namesOf = (originator: string): [name: string, nos: number][] => [
  [originator, NOS_MAX],
  [`.${ownerOf(originator)}`, 2 * NOS_MAX],
]

export class Silence {
  /**
   * By name: how many refusals came in a row, and when the latest one came. A yes ends the row, and so does a minute
   * without a refusal.
   */
  readonly #nos = new Map<string, { count: number; at: number }>()

  /** How many refusals still count; 0 if the last one was too long ago. */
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
