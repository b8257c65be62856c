// Craps: the line, odds behind it, the field, and place bets on 6 and 8.
import type { Below } from './draws.ts'
import { floorToTenth } from './money.ts'

export type CrapsKind = 'pass' | 'dontPass' | 'odds' | 'field' | 'place6' | 'place8'
export type CrapsBets = Readonly<Record<CrapsKind, number>>
type Dice = readonly [number, number]

export interface CrapsTable {
  /** The number that has to be rolled again; null before the come-out roll. */
  readonly point: number | null
  /** Dollars on each spot. */
  readonly bets: CrapsBets
  readonly dice: Dice | null
  readonly rolls: number
}

export interface CrapsRoll {
  readonly table: CrapsTable
  /** Dollars that come back to the player. */
  readonly paid: number
  readonly lost: number
  /** What the dealer calls out. */
  readonly said: readonly string[]
}

const NO_BETS: CrapsBets = { pass: 0, dontPass: 0, odds: 0, field: 0, place6: 0, place8: 0 }
export const CRAPS_KINDS = Object.keys(NO_BETS) as readonly CrapsKind[]
export const newCrapsTable = (): CrapsTable => ({ point: null, bets: NO_BETS, dice: null, rolls: 0 })

export const crapsTotal = ({ bets }: CrapsTable): number => CRAPS_KINDS.reduce((sum, kind) => sum + bets[kind], 0)

const ODDS_MULTIPLE = 2

/** How many more dollars the rules allow on a spot now. The table's own limits are checked elsewhere. */
export function betRoom({ point, bets }: CrapsTable, kind: CrapsKind): number {
  if (kind === 'pass' || kind === 'dontPass') return point === null ? Number.POSITIVE_INFINITY : 0
  if (kind === 'odds') return point === null ? 0 : Math.max(0, ODDS_MULTIPLE * bets.pass - bets.odds)
  return Number.POSITIVE_INFINITY
}

export const canTakeDown = ({ point }: CrapsTable, kind: CrapsKind): boolean =>
  point === null || (kind !== 'pass' && kind !== 'dontPass')

/** Returns [a, b]: for every `b` dollars, an odds bet wins `a` dollars. */
function oddsPayout(point: number): readonly [number, number] {
  if (point === 4 || point === 10) return [2, 1]
  return point === 5 || point === 9 ? [3, 2] : [6, 5]
}

export const rollDice = (below: Below): Dice => [below(6) + 1, below(6) + 1]

/** Returns what a roll pays and takes, and the table after it. */
export function resolveRoll(table: CrapsTable, dice: Dice): CrapsRoll {
  const sum = dice[0] + dice[1]
  const bets = { ...table.bets }
  const said: string[] = []
  let { point } = table
  let paid = 0
  let lost = 0
  // Takes a bet off its spot. `back` is what the player gets for it, or 0 if the bet is lost.
  const decide = (kind: CrapsKind, back: number, words: string) => {
    if (!bets[kind]) return
    if (back) paid += back
    else lost += bets[kind]
    bets[kind] = 0
    if (words) said.push(words)
  }

  if (sum === 2 || sum === 12) decide('field', 3 * bets.field, `Field pays double on ${sum}`)
  else if (sum >= 5 && sum <= 8) decide('field', 0, 'Field loses')
  else decide('field', 2 * bets.field, 'Field wins')

  if (point === null) {
    if (sum === 7 || sum === 11) {
      decide('pass', 2 * bets.pass, `${sum}: pass line wins`)
      decide('dontPass', 0, `${sum}: don't pass loses`)
    } else if (sum <= 3 || sum === 12) {
      decide('pass', 0, `Craps ${sum}: pass line loses`)
      if (sum === 12) decide('dontPass', bets.dontPass, "Twelve: don't pass pushes")
      else decide('dontPass', 2 * bets.dontPass, `Craps ${sum}: don't pass wins`)
    } else {
      point = sum
      said.push(`The point is ${sum}`)
    }
  } else {
    if (sum === point) {
      const [a, b] = oddsPayout(point)
      decide('pass', 2 * bets.pass, `${sum}: pass line wins`)
      decide('odds', bets.odds + floorToTenth((bets.odds * a) / b), `Odds pay ${a} to ${b}`)
      decide('dontPass', 0, "Don't pass loses")
      point = null
    } else if (sum === 7) {
      decide('pass', 0, 'Seven out: pass line loses')
      decide('odds', 0, '')
      decide('dontPass', 2 * bets.dontPass, "Seven: don't pass wins")
      decide('place6', 0, 'Place 6 loses')
      decide('place8', 0, 'Place 8 loses')
      point = null
    }
    // Place bets stay on the table when they win.
    const place = sum === 6 ? bets.place6 : sum === 8 ? bets.place8 : 0
    if (place) {
      paid += floorToTenth((7 * place) / 6)
      said.push(`Place ${sum} pays 7 to 6`)
    }
  }
  return { table: { point, bets, dice, rolls: table.rolls + 1 }, paid, lost, said }
}
