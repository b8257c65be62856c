// Which critter looks out of which of Bug Bop's holes, and when. Chance decides all of this when the chip goes in.
import type { Critter } from '../../../draw/arcade/critters.ts'
import type { Below } from '../../../rules/draws.ts'
import type { TicketTable } from '../cabinet/ticket-table.ts'

export const GAME_MS = 30_000
export const POP_POINTS: Readonly<Record<Critter, number>> = { bug: 10, gold: 30, vyk: -20 }
export const BOP_TICKETS: TicketTable = [
  [0, 4],
  [60, 8],
  [120, 12],
  [180, 18],
  [240, 26],
  [300, 34],
  [350, 44],
  [400, 60],
]

const HOLES = 9
/** How long a hole stays closed after a critter has gone down. */
const CLOSED_MS = 250

export interface Pop {
  /** When the critter comes up, in milliseconds since the game began. */
  readonly at: number
  readonly hole: number
  readonly kind: Critter
  /** How long the critter stays up, in milliseconds. */
  readonly up: number
}

/**
 * Which pops are rare critters, by the number of the pop: the vyk's pup comes five times, and a gold bug four times.
 */
function rarePops(below: Below): ReadonlyMap<number, Critter> {
  const rare = new Map<number, Critter>()
  for (let i = 0; i < 5; i++) rare.set(1 + 7 * i + below(6), 'vyk')
  for (let i = 0; i < 4; i++) {
    let n = 8 * i + below(8)
    while (rare.has(n)) n++
    rare.set(n, 'gold')
  }
  return rare
}

export function drawPops(below: Below): readonly Pop[] {
  const rare = rarePops(below)
  const freeAt = Array<number>(HOLES).fill(0)
  const pops: Pop[] = []
  for (let at = 900; at < GAME_MS - 900; ) {
    const gone = at / GAME_MS
    const free = freeAt.flatMap((from, hole) => (from <= at ? [hole] : []))
    const hole = free[below(free.length)] ?? 0
    const kind = rare.get(pops.length) ?? 'bug'
    const up = kind === 'gold' ? 620 : Math.round(1150 - 450 * gone)
    pops.push({ at, hole, kind, up })
    freeAt[hole] = at + up + CLOSED_MS
    at += Math.round(820 - 380 * gone) + 30 * below(5)
  }
  return pops
}

/** Adds up the points. Bopping the pup takes points away, but the result is never below 0. */
export const scoreOf = (bopped: Iterable<Pop>): number =>
  Math.max(
    0,
    [...bopped].reduce((sum, { kind }) => sum + POP_POINTS[kind], 0),
  )
