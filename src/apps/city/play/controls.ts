// The tool in the player's hand, and what is open over the map. Each function returns the controls after a press.
import type { CityOverlay } from '../map/ground/overlays.ts'
import type { CityTool } from '../map/input/drag-actions.ts'
import type { Spot } from '../map/projection.ts'
import type { Picked } from '../map/renderer.ts'
import { type CategoryId, categoryOf } from './tools/catalogue.ts'

export interface Controls {
  tool: CityTool
  /** The tray of tools that is open, by its category. */
  tray: CategoryId | null
  /** The panel that is open, by its id; "query" for the one about a tile. */
  panel: string | null
  tile: Spot | null
  /** The id of the building that is marked on the map. */
  selected: number | null
  /** What the tiles are coloured by, such as traffic; null for nothing. */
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

/**
 * Puts a tool into the player's hand. On a phone, this also closes the panel about a tile, which would cover the ground
 * to build on.
 */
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

/**
 * Opens the panel about a tile that was tapped. Tall buildings can be hit above their own tiles, so the tile is moved
 * onto the building.
 */
export const lookAt = (controls: Controls, { x, y, building: b }: Picked): Controls => ({
  ...openPanel(controls, 'query'),
  tile: b ? { x: within(x, b.x, b.w), y: within(y, b.y, b.h) } : { x, y },
  selected: b?.id ?? null,
})

/** One step back: closes or puts down whatever is on top. Returns the same record if nothing is open or in hand. */
export function stepBack(controls: Controls): Controls {
  if (controls.tray) return { ...controls, tray: null }
  if (controls.panel) return closePanel(controls)
  if (controls.tool.k !== 'query') return { ...controls, tool: EMPTY_HANDS.tool }
  return controls.overlay ? { ...controls, overlay: null } : controls
}
