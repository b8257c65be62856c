// The text beside the pointer: what it would cost to use the tool there, or why that can't be done.
import type { CityAction } from '../../sim/actions/action.ts'
import { checkAction } from '../../sim/actions/apply.ts'
import type { CityState } from '../../sim/state.ts'
import { formatCityMoney } from '../../words.ts'

interface PriceTag {
  text: string
  ok: boolean
}

const SHORT = 'Not enough money.'

/**
 * Whether a road or power line was refused because it already exists. That doesn't matter if another part of the drag
 * is new.
 */
const isThere = ({ k }: CityAction, why: string) => (k === 'road' || k === 'wire') && why.includes('already')

export function priceTag(state: CityState, actions: readonly CityAction[]): PriceTag | null {
  if (actions.length === 0) return null
  const checks = actions.map((action) => ({ action, check: checkAction(state, action) }))
  const isNew = checks.some(({ check }) => check.ok)
  const total = checks.reduce((sum, { check }) => sum + check.cost, 0)
  const refusals = checks.flatMap(({ action, check }) =>
    check.ok || (isNew && isThere(action, check.why)) ? [] : [check.why || 'Not here.'],
  )
  // The city may be able to pay for each of two parts, but not for both.
  const why = refusals[0] ?? (total > 0 && total > state.funds ? SHORT : null)
  const money = formatCityMoney(total)
  if (why === SHORT && total > 0) return { text: `${money}: not enough money`, ok: false }
  if (why !== null) return { text: why.replace(/\.$/, ''), ok: false }
  if (total === 0) return { text: 'free', ok: true }
  return { text: actions[0]?.k === 'doze' ? `${money} to clear` : money, ok: true }
}

interface Pointer {
  sx: number
  sy: number
}
interface Box {
  w: number
  h: number
}

const between = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value))

/**
 * Where the tag goes: on a narrow screen above the pointer, or below it if there is no room above; on a wide screen
 * beside the pointer.
 */
export function tagPlace({ sx, sy }: Pointer, text: string, phone: boolean, { w, h }: Box) {
  const width = between(text.length * 7.4 + 24, 60, 240)
  const above = sy - 78
  const [left, top] = phone ? [sx - width / 2, above < 6 ? sy + 46 : above] : [sx + 18, sy + 18]
  return { width, left: between(left, 6, w - width - 6), top: between(top, 6, h - 40) }
}

const LENS = 116
/** Pixels to keep free at the top, for the bar and the ticker. */
const UNDER_TOP = 82

/** Where the lens goes: above the price, or beside the finger if there is no room above. */
export function lensPlace({ sx, sy }: Pointer, { w }: Box) {
  const above = sy - 78 - 8 - LENS
  const [left, top] =
    above > UNDER_TOP - 4
      ? [sx - LENS / 2, above]
      : [sx > w / 2 ? sx - LENS - 44 : sx + 44, Math.max(UNDER_TOP, sy - LENS / 2)]
  return { left: between(left, 8, w - LENS - 8), top }
}
