// Every action is planned first. A plan is either a refusal with a reason, or ready to be carried out.
import { CITY_H, CITY_W } from '../rules/map.ts'
import type { CityState } from '../state.ts'
import type { ActionOf, CityAction } from './action.ts'

interface Refused {
  ok: false
  why: string
  cost: number
}

interface Accepted {
  ok: true
  cost: number
  /** The action as it goes into the log. */
  entry: CityAction
  carryOut(): void
}

export type Plan = Refused | Accepted

export const refuse = (why: string, cost = 0): Refused => ({ ok: false, why, cost })

export const freeOfCharge = (entry: CityAction, carryOut: () => void): Accepted => ({
  ok: true,
  cost: 0,
  entry,
  carryOut,
})

/** Plans an action that the treasury pays for. A city in debt is refused, even if the action costs nothing. */
export function paidFor(state: CityState, cost: number, entry: CityAction, work: () => void): Plan {
  if (cost > state.funds) return refuse('Not enough money.', cost)
  const carryOut = () => {
    work()
    state.funds -= cost
  }
  return { ok: true, cost, entry, carryOut }
}

export const isWhole = (value: unknown, least: number, most: number): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most

/** Whether the value is a text of exactly this many lower-case hex digits. */
export const isHexId = (value: unknown, digits: 32 | 64): value is string =>
  typeof value === 'string' && value.length === digits && /^[0-9a-f]+$/.test(value)

export interface Area {
  x: number
  y: number
  w: number
  h: number
  /** The area's cells, row by row. */
  cells: number[]
}

export const OFF_THE_MAP = 'That is off the map.'

export const areaOf = (x: number, y: number, w: number, h: number): Area => ({
  x,
  y,
  w,
  h,
  cells: Array.from({ length: w * h }, (_, at) => (y + Math.floor(at / w)) * CITY_W + x + (at % w)),
})

/** The area between two corners, or null if a corner is off the map. */
export function areaBetween({ x0, y0, x1, y1 }: Omit<ActionOf<'road'>, 'k'>): Area | null {
  const onMap =
    isWhole(x0, 0, CITY_W - 1) && isWhole(x1, 0, CITY_W - 1) && isWhole(y0, 0, CITY_H - 1) && isWhole(y1, 0, CITY_H - 1)
  return onMap ? areaOf(Math.min(x0, x1), Math.min(y0, y1), Math.abs(x0 - x1) + 1, Math.abs(y0 - y1) + 1) : null
}
