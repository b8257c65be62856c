// Zones, roads, power lines and the bulldozer.
import { buildingAt, markDirty, removeBuilding } from '../buildings.ts'
import { TERRAIN_CLIFF, TERRAIN_OPEN, TERRAIN_ROCK, TERRAIN_TREES, TERRAIN_WATER } from '../rules/map.ts'
import { ZONE_COSTS, zoneClass } from '../rules/zones.ts'
import type { CityBuilding, CityState } from '../state.ts'
import type { ActionOf } from './action.ts'
import { areaBetween, isWhole, OFF_THE_MAP, type Plan, paidFor, refuse } from './plan.ts'

/**
 * All these prices are in dollars per cell. The clearing prices are shared with public buildings.
 */
const CLEAR_TREES_COST = 3
const CLEAR_ROCK_COST = 15
const ROAD_COST = 10
/**
 * Replaces the normal road price on trees or rock and comes on top of the clearing: 28 on trees,
 * 40 on rock.
 */
const ROAD_ROUGH_COST = 25
const WIRE_COST = 5
const DOZE_BUILDING_COST = 5
const DOZE_RUIN_COST = 1
const DOZE_LINE_COST = 1

/** What it costs to clear a cell of trees or rock; 0 if it has neither. */
export function clearingCost({ terrain }: CityState, cell: number): number {
  if (terrain[cell] === TERRAIN_TREES) return CLEAR_TREES_COST
  return terrain[cell] === TERRAIN_ROCK ? CLEAR_ROCK_COST : 0
}

/**
 * Meant for a real zone, not for 0. A cell that has the zone already is left out, so it isn't paid
 * for twice. A building blocks zoning if it has no zone of its own, as public ones do, or if its
 * zone is of another class.
 */
function canZone(state: CityState, cell: number, z: number): boolean {
  const ground = state.terrain[cell]
  if (ground === TERRAIN_WATER || ground === TERRAIN_CLIFF || state.road[cell] || state.wire[cell]) return false
  if (state.zone[cell] === z) return false
  const building = buildingAt(state, cell)
  return !building || (building.z !== 0 && zoneClass(building.z) === zoneClass(z))
}

export function planZone(state: CityState, action: ActionOf<'zone'>): Plan {
  const { x0, y0, x1, y1, z } = action
  const area = areaBetween(action)
  if (!area) return refuse(OFF_THE_MAP)
  if (!isWhole(z, 0, 10)) return refuse('There is no such zone.')
  // Cells that don't qualify are skipped, not refused, so a wide rectangle may cross roads and
  // water. Removing zones asks only whether there is one, even under a building.
  const cells = area.cells.filter((cell) => (z === 0 ? state.zone[cell] !== 0 : canZone(state, cell, z)))
  if (cells.length === 0) return refuse(z === 0 ? 'Nothing there is zoned.' : 'Nothing there can be zoned.')
  // Removing zones costs nothing, but it still goes through paidFor, so a city in debt can't do
  // it.
  const costOf = (cell: number) => (z === 0 ? 0 : (ZONE_COSTS[z] ?? 0) + clearingCost(state, cell))
  const cost = cells.reduce((sum, cell) => sum + costOf(cell), 0)
  return paidFor(state, cost, { k: 'zone', x0, y0, x1, y1, z }, () => {
    for (const cell of cells) {
      state.zone[cell] = z
      // Zoning paid for the clearing; removing a zone did not, so the ground stays as it is.
      if (z !== 0) state.terrain[cell] = TERRAIN_OPEN
    }
    markDirty(state, area.x, area.y, area.w, area.h)
  })
}

const LINES = {
  road: { onWater: "A road can't be built on water.", present: 'There is a road there already.' },
  wire: { onWater: "Power lines can't cross water.", present: 'There is a power line there already.' },
} as const

export function planLine(state: CityState, action: ActionOf<'road'> | ActionOf<'wire'>): Plan {
  const { k, x0, y0, x1, y1 } = action
  const area = areaBetween(action)
  if (!area) return refuse(OFF_THE_MAP)
  // A single cell is 1 by 1 and passes as a line.
  if (area.w > 1 && area.h > 1) return refuse('A run must be a straight line.')
  // This is the city's own road or wire layer, not a copy, so writing to it later changes the
  // city. The action's key doubles as the layer's name.
  const lines = state[k]
  // Cells that already have the line are neither checked nor charged: a run of 6 with 4 in place
  // pays for 2. The other kind of line doesn't block, so roads and wires can cross.
  const cells = area.cells.filter((cell) => !lines[cell])
  let cost = 0
  // Unlike in zoning, a single unfit cell refuses the whole run.
  for (const cell of cells) {
    const ground = state.terrain[cell]
    if (ground === TERRAIN_WATER) return refuse(LINES[k].onWater)
    if (ground === TERRAIN_CLIFF) return refuse('Too steep to build on.')
    if (state.bld[cell]) return refuse('A building is in the way.')
    const clearing = clearingCost(state, cell)
    cost += clearing + (k === 'wire' ? WIRE_COST : clearing ? ROAD_ROUGH_COST : ROAD_COST)
  }
  if (cells.length === 0) return refuse(LINES[k].present)
  return paidFor(state, cost, { k, x0, y0, x1, y1 }, () => {
    for (const cell of cells) {
      lines[cell] = 1
      state.terrain[cell] = TERRAIN_OPEN
      // Lines and zones don't share a cell; canZone refuses cells with lines for the same reason.
      state.zone[cell] = 0
    }
    markDirty(state, area.x, area.y, area.w, area.h)
  })
}

export function planDoze(state: CityState, action: ActionOf<'doze'>): Plan {
  const { x0, y0, x1, y1 } = action
  const area = areaBetween(action)
  if (!area) return refuse(OFF_THE_MAP)
  // A set, so that a building touched on several cells is charged and removed once.
  const buildings = new Set<CityBuilding>()
  let cost = 0
  for (const cell of area.cells) {
    const building = buildingAt(state, cell)
    // One cell of the seat in the area refuses the whole action, whatever else is there.
    if (building?.kind === 'seat') return refuse("The Town Hall can't be bulldozed.")
    if (building) buildings.add(building)
    else
      cost += state.road[cell] || state.wire[cell] ? linesOn(state, cell) * DOZE_LINE_COST : clearingCost(state, cell)
  }
  // The whole footprint is charged, even where it reaches beyond the area.
  for (const { w, h, state: stands } of buildings)
    cost += w * h * (stands === 'empty' || stands === 'rubble' ? DOZE_RUIN_COST : DOZE_BUILDING_COST)
  // Clearing always costs something, so here there is nothing to clear.
  if (cost === 0) return refuse('Nothing to bulldoze.')
  return paidFor(state, cost, { k: 'doze', x0, y0, x1, y1 }, () => {
    for (const building of buildings) {
      removeBuilding(state, building)
      // Lets a reward or landmark be built again. Other kinds aren't on the list, so for them
      // nothing changes.
      state.built = state.built.filter((kind) => kind !== building.kind)
    }
    for (const cell of area.cells) {
      state.road[cell] = 0
      state.wire[cell] = 0
      state.given[cell] = 0
      // The zone is not touched in this loop; only lines, trees and rock go.
      if (clearingCost(state, cell)) state.terrain[cell] = TERRAIN_OPEN
    }
    markDirty(state, area.x, area.y, area.w, area.h)
  })
}

/**
 * A cell with both a road and a wire counts as two and costs 2 dollars to clear.
 */
const linesOn = ({ road, wire }: CityState, cell: number) => (road[cell] ? 1 : 0) + (wire[cell] ? 1 : 0)
