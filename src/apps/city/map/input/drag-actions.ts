// Turns a drag with a tool into actions, from the tile that was pressed to the one under the finger.
import type { ActionOf, CityAction } from '../../sim/actions/action.ts'
import { buildingAt } from '../../sim/buildings.ts'
import { CITY_H, CITY_W } from '../../sim/rules/map.ts'
import type { CityState } from '../../sim/state.ts'
import { tilesOf } from '../preview/preview.ts'
import type { Spot } from '../projection.ts'

export type CityTool =
  | { k: 'query' }
  /** 0 removes a zone. */
  | { k: 'zone'; z: number }
  | { k: 'road' }
  | { k: 'wire' }
  | { k: 'doze' }
  | { k: 'build'; kind: string }

type SizeOf = (kind: string) => readonly [w: number, h: number]

const within = (at: number, last: number) => Math.max(0, Math.min(last, at))
const clampTile = ({ x, y }: Spot): Spot => ({ x: within(x, CITY_W - 1), y: within(y, CITY_H - 1) })

export function dragActions(tool: CityTool, start: Spot, end: Spot, sizeOf: SizeOf): CityAction[] | null {
  const from = clampTile(start)
  const to = clampTile(end)
  const area = {
    x0: Math.min(from.x, to.x),
    y0: Math.min(from.y, to.y),
    x1: Math.max(from.x, to.x),
    y1: Math.max(from.y, to.y),
  }
  switch (tool.k) {
    case 'query':
      return null
    case 'zone':
      return [{ k: 'zone', ...area, z: tool.z }]
    case 'doze':
      return [{ k: 'doze', ...area }]
    case 'road':
    case 'wire':
      return lineActions(tool.k, from, to)
    case 'build': {
      const [w, h] = sizeOf(tool.kind)
      const x = within(to.x - Math.floor((w - 1) / 2), CITY_W - w)
      const y = within(to.y - Math.floor((h - 1) / 2), CITY_H - h)
      return [{ k: 'build', kind: tool.kind, x, y }]
    }
  }
}

/**
 * The action for a straight road or power line. If the drag is not straight, two actions with a bend between them, the
 * longer one first.
 */
function lineActions(k: 'road' | 'wire', from: Spot, to: Spot): CityAction[] {
  const run = (a: Spot, b: Spot): ActionOf<'road' | 'wire'> => ({ k, x0: a.x, y0: a.y, x1: b.x, y1: b.y })
  if (from.x === to.x || from.y === to.y) return [run(from, to)]
  const isWide = Math.abs(to.x - from.x) >= Math.abs(to.y - from.y)
  const bend = isWide ? { x: to.x, y: from.y } : { x: from.x, y: to.y }
  return [run(from, bend), run(bend, to)]
}

/** Leaves tiles with buildings out of each power line. One line can become several actions. */
export function splitWireActions(state: CityState, actions: readonly CityAction[]): CityAction[] {
  return actions.flatMap((action): CityAction[] => {
    if (action.k !== 'wire') return [action]
    const runs: ActionOf<'wire'>[] = []
    let open: ActionOf<'wire'> | undefined
    for (const { x, y } of tilesOf(action)) {
      if (buildingAt(state, y * CITY_W + x)) open = undefined
      else if (open) Object.assign(open, { x1: x, y1: y })
      else {
        open = { k: 'wire', x0: x, y0: y, x1: x, y1: y }
        runs.push(open)
      }
    }
    // If there are buildings on every tile, keep the whole line: the city will refuse it and say what is in the way.
    return runs.length ? runs : [action]
  })
}
