// Pennants on the slope, where the best runs on the board ended.
import { DISTRICT } from '#games/ski/course.ts'
import type { RankedSkier, SkiBoard } from '#games/trail/ski-board.ts'
import { whoLabel } from '#games/trail/who.ts'
import type { View } from './draw/pen.ts'
import type { Pennant } from './draw/signs.ts'

const MOST = 30
const NAME_MAX = 10
const MARGIN = 20
const SPREAD = 160
/** The most room that a name and its number take. */
const WIDE = 70
const HIGH = 10

interface Place {
  readonly x: number
  readonly y: number
}

/** How far to the right somebody's pennant is put. It follows from their address, so it is the same in every run. */
const asideOf = (address: string): number => (Number.parseInt(address.slice(-6), 36) || 0) % SPREAD

export class Pennants {
  /** Each pennant stays where it was put when the skier first came by in a run. */
  readonly #places = new Map<string, Place>()

  /** The skiers on the board who have a pennant. */
  shown(board: SkiBoard | null): readonly RankedSkier[] {
    return board?.best.slice(0, MOST) ?? []
  }

  inView(board: SkiBoard | null, { top, height }: View, skierX: number, me: string | null): Pennant[] {
    const isFar = (y: number) => y < top - MARGIN || y > top + height + MARGIN
    return this.shown(board).flatMap((skier) => {
      const { addr, best } = skier
      const key = `${addr} ${best}`
      let place = this.#places.get(key)
      if (!place) {
        const y = best * DISTRICT + DISTRICT / 2
        if (isFar(y)) return []
        place = this.#freePlace(skierX + asideOf(addr) - SPREAD / 2, y)
        this.#places.set(key, place)
      }
      if (isFar(place.y)) return []
      return [{ ...place, text: `${whoLabel(skier).toUpperCase().slice(0, NAME_MAX)} ${best}`, isMine: addr === me }]
    })
  }

  /** Moves a pennant down until it covers no other pennant's name. Many runs end in the same district. */
  #freePlace(x: number, y: number): Place {
    const taken = [...this.#places.values()]
    let free = y
    while (taken.some((other) => Math.abs(other.x - x) < WIDE && Math.abs(other.y - free) < HIGH)) free += HIGH
    return { x, y: free }
  }

  clear(): void {
    this.#places.clear()
  }
}
