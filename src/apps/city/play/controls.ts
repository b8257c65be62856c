// What the player has in hand, and what is open over the map: each press gives the next of these.
import type { CityOverlay } from '../map/ground/overlays.ts'
import type { CityTool } from '../map/input/drag-actions.ts'
import type { Spot } from '../map/projection.ts'
import type { Picked } from '../map/renderer.ts'
import { type CategoryId, categoryOf } from './tools/catalogue.ts'

export interface Controls {
  tool: CityTool
  /** The tray that is open. */
  tray: CategoryId | null
  /** The panel that is open, by its id; "query" for the one about a tile. */
  panel: string | null
  tile: Spot | null
  /** The building that is marked on the map. */
  selected: number | null
  /** The map that lies over the city. */
  overlay: CityOverlay | null
}

export const EMPTY_HANDS: Controls = {
  tool: { k: 'query' },
  tray: null,
  panel: null,
  tile: null,
  selected: null,
  overlay: null,
}

export const closePanel = (controls: Controls): Controls => ({ ...controls, panel: null, tile: null, selected: null })

export const openPanel = (controls: Controls, id: string): Controls => ({
  ...closePanel(controls),
  panel: id,
  tray: null,
})

export const togglePanel = (controls: Controls, id: string): Controls =>
  controls.panel === id ? closePanel({ ...controls, tray: null }) : openPanel(controls, id)

/** On a phone what is told of a tile would lie over the ground to build on. */
export function takeTool(controls: Controls, tool: CityTool, phone: boolean): Controls {
  const isInTheWay = phone && tool.k !== 'query' && controls.panel === 'query'
  return { ...(isInTheWay ? closePanel(controls) : controls), tool, tray: null }
}

export function pressCategory(controls: Controls, id: CategoryId, phone: boolean): Controls {
  const { tool } = categoryOf(id)
  if (tool) return takeTool(controls, tool, phone)
  return { ...(phone ? closePanel(controls) : controls), tray: controls.tray === id ? null : id }
}

const within = (at: number, first: number, size: number) => Math.max(first, Math.min(first + size - 1, at))

/** A tap on the map with the query tool. What stands high is also hit above its own tiles. */
export const lookAt = (controls: Controls, { x, y, building: b }: Picked): Controls => ({
  ...openPanel(controls, 'query'),
  tile: b ? { x: within(x, b.x, b.w), y: within(y, b.y, b.h) } : { x, y },
  selected: b?.id ?? null,
})

/** One step back: what lies on top is closed or put down. The same record when there is nothing. */
export function stepBack(controls: Controls): Controls {
  if (controls.tray) return { ...controls, tray: null }
  if (controls.panel) return closePanel(controls)
  if (controls.tool.k !== 'query') return { ...controls, tool: EMPTY_HANDS.tool }
  return controls.overlay ? { ...controls, overlay: null } : controls
}
