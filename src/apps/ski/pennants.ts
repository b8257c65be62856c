// Places pennants on the slope where the best runs on the leaderboard ended.
import { DISTRICT } from '#games/ski/course.ts'
import type { RankedSkier, SkiBoard } from '#games/trail/ski-board.ts'
import { whoLabel } from '#games/trail/who.ts'
import type { View } from './draw/pen.ts'
import type { Pennant } from './draw/signs.ts'

const MOST = 30
const NAME_MAX = 10
const MARGIN = 20
const SPREAD = 160
/** The most room that the text on a pennant takes, in pixels. */
const WIDE = 70
const HIGH = 10

interface Place {
  readonly x: number
  readonly y: number
}

/** Where a skier's pennant stands within a strip that is `SPREAD` wide, in pixels. Depends only on their address. */
const asideOf = (address: string): number => (Number.parseInt(address.slice(-6), 36) || 0) % SPREAD

export class Pennants {
  /** Where pennants were put in this run. They stay there until the next run. */
  readonly #places = new Map<string, Place>()

  /** Returns the skiers on the leaderboard who have a pennant. */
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

  /**
   * Returns a free place for a pennant: the given one, or the next one below it that covers no other pennant's text.
   */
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
