// What the tool in hand would do, and what that costs, before the player lets go.

import { zoneTint } from '../../paint/zone-tints.ts'
import type { ActionOf, CityAction } from '../../sim/actions/action.ts'
import { checkAction } from '../../sim/actions/apply.ts'
import type { Footprint } from '../../sim/grid.ts'
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import { CITY_W } from '../../sim/rules/map.ts'
import type { CityState } from '../../sim/state.ts'
import { moneyText } from '../../sim/texts.ts'
import { onMap, type Spot } from '../projection.ts'
import { rgbCss } from '../sprites/colours.ts'

export interface PreviewLabel extends Spot {
  text: string
  /** Whether `text` says why the city refuses. */
  bad: boolean
}

export interface ToolPreview {
  rect: (Footprint & { fill: string; edge: string }) | null
  /** The tiles of a road or power line. */
  tiles: readonly { x: number; y: number; ok: boolean }[]
  build: (Footprint & { kind: string; ok: boolean }) | null
  label: PreviewLabel
}

type LineAction = ActionOf<'road'> | ActionOf<'wire'>
type AreaAction = ActionOf<'zone'> | ActionOf<'doze'>

const isLine = (action: CityAction): action is LineAction => action.k === 'road' || action.k === 'wire'

const costText = (cost: number): string => moneyText(Math.round(cost))

export function previewOf(state: CityState, actions: readonly CityAction[]): ToolPreview | null {
  const action = actions[0]
  switch (action?.k) {
    case 'zone':
    case 'doze':
      return areaPreview(state, action)
    case 'road':
    case 'wire':
      return linePreview(state, actions.filter(isLine))
    case 'build':
      return buildPreview(state, action)
    default:
      return null
  }
}

const REFUSED = { fill: 'rgba(255,90,70,.32)', edge: '#ff7a64' }
const BULLDOZED = { fill: 'rgba(255,160,60,.3)', edge: '#ffb060' }

function zoneColours(z: number) {
  const [r, g, b] = z ? zoneTint(z) : [230, 230, 230]
  const brighter = (channel: number) => Math.min(255, channel + 60)
  return { fill: rgbCss([r, g, b], 0.38), edge: rgbCss([brighter(r), brighter(g), brighter(b)]) }
}

function areaPreview(state: CityState, action: AreaAction): ToolPreview {
  const { x0, y0, x1, y1 } = action
  const checked = checkAction(state, action)
  const x = Math.min(x0, x1)
  const y = Math.min(y0, y1)
  const w = Math.abs(x0 - x1) + 1
  const h = Math.abs(y0 - y1) + 1
  const colours = !checked.ok ? REFUSED : action.k === 'doze' ? BULLDOZED : zoneColours(action.z)
  const text = !checked.ok ? checked.why : checked.cost ? costText(checked.cost) : 'Free'
  return { rect: { x, y, w, h, ...colours }, tiles: [], build: null, label: { text, bad: !checked.ok, x: x + w, y } }
}

/** Whether a refusal only says that the tile already has a road or power line. A new line may cross such tiles. */
const isThere = (why: string) => why.includes('already')

/** The tiles of a straight road or power line, from its beginning to its end. */
export function tilesOf({ x0, y0, x1, y1 }: Omit<LineAction, 'k'>): Spot[] {
  const steps = Math.max(Math.abs(x1 - x0), Math.abs(y1 - y0))
  const dx = Math.sign(x1 - x0)
  const dy = Math.sign(y1 - y0)
  return Array.from({ length: steps + 1 }, (_, at) => ({ x: x0 + dx * at, y: y0 + dy * at }))
}

function linePreview(state: CityState, actions: readonly LineAction[]): ToolPreview {
  const tiles: { x: number; y: number; ok: boolean }[] = []
  const seen = new Set<number>()
  let problem = ''
  let cost = 0
  for (const action of actions) {
    const whole = checkAction(state, action)
    if (!whole.ok && !isThere(whole.why)) problem ||= whole.why
    for (const { x, y } of tilesOf(action)) {
      const cell = y * CITY_W + x
      if (!onMap(x, y) || seen.has(cell)) continue
      seen.add(cell)
      const one = checkAction(state, { k: action.k, x0: x, y0: y, x1: x, y1: y })
      if (one.ok) cost += one.cost
      const why = one.ok ? (one.cost && cost > state.funds ? 'Not enough money.' : '') : isThere(one.why) ? '' : one.why
      problem ||= why
      tiles.push({ x, y, ok: !why })
    }
  }
  const { x1 = 0, y1 = 0 } = actions.at(-1) ?? {}
  const text = problem || (cost ? costText(cost) : 'Already there')
  return { rect: null, tiles, build: null, label: { text, bad: problem !== '', x: x1 + 0.5, y: y1 } }
}

function buildPreview(state: CityState, action: ActionOf<'build'>): ToolPreview {
  const { kind, x, y } = action
  const checked = checkAction(state, action)
  const entry = CIVIC_BY_KIND.get(kind)
  const [w, h] = entry?.size ?? [1, 1]
  const text = checked.ok ? `${entry?.name(state.era) ?? kind} ${costText(checked.cost)}` : checked.why
  const build = { kind, x, y, w, h, ok: checked.ok }
  return { rect: null, tiles: [], build, label: { text, bad: !checked.ok, x: x + w / 2, y } }
}

/** What the actions cost together, in dollars. The tile at a road's bend belongs to two actions, and counts twice. */
export const costOf = (state: CityState, actions: readonly CityAction[]): number =>
  actions.reduce((sum, action) => sum + checkAction(state, action).cost, 0)

/**
 * Returns the actions to carry out when the player lets go. Leaves out roads and power lines that already exist, unless
 * there is nothing else. If the preview `refused` the drag, nothing may be built: then returns at most one action,
 * which the city will refuse, so that the player hears why.
 */
export function actionsToSend(state: CityState, actions: readonly CityAction[], refused: boolean): CityAction[] {
  const checked = actions.map((action) => ({ action, check: checkAction(state, action) }))
  const inTheWay = checked.find(({ action, check }) => !check.ok && !(isLine(action) && isThere(check.why)))
  if (refused) return inTheWay ? [inTheWay.action] : []
  const accepted = checked.filter(({ check }) => check.ok).map(({ action }) => action)
  return accepted.length ? accepted : actions.slice(0, 1)
}
