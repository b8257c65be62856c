// Pennants on the slope where the best runs of the board ended.
import { DISTRICT } from '#games/ski/course.ts'
import type { RankedSkier, SkiBoard } from '#games/trail/ski-board.ts'
import { whoLabel } from '#games/trail/who.ts'
import type { View } from './draw/pen.ts'
import type { Pennant } from './draw/signs.ts'

const MOST = 30
const NAME_MAX = 10
const MARGIN = 20
const SPREAD = 160

/** So far aside somebody's pennant stands, the same in every run. */
const asideOf = (address: string): number => (Number.parseInt(address.slice(-6), 36) || 0) % SPREAD

export class Pennants {
  /** Each stays where the skier first came by in a run. */
  readonly #places = new Map<string, number>()

  /** Those of the board that have one. */
  shown(board: SkiBoard | null): readonly RankedSkier[] {
    return board?.best.slice(0, MOST) ?? []
  }

  inView(board: SkiBoard | null, { top, height }: View, skierX: number, me: string | null): Pennant[] {
    return this.shown(board).flatMap((skier) => {
      const { addr, best } = skier
      const y = best * DISTRICT + DISTRICT / 2
      if (y < top - MARGIN || y > top + height + MARGIN) return []
      const x = this.#places.get(addr) ?? skierX + asideOf(addr) - SPREAD / 2
      this.#places.set(addr, x)
      return [{ x, y, text: `${whoLabel(skier).toUpperCase().slice(0, NAME_MAX)} ${best}`, isMine: addr === me }]
    })
  }

  clear(): void {
    this.#places.clear()
  }
}
