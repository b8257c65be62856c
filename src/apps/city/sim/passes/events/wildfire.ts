// A wildfire spreads through the woods, and destroys buildings at their edge.
import { buildingAt, markDirty } from '../../buildings.ts'
import { addEvent } from '../../city.ts'
import { cellsAround, NEIGHBORS } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { CITY_W, TERRAIN_OPEN, TERRAIN_TREES } from '../../rules/map.ts'
import type { CityState } from '../../state.ts'
import { commaNumber, pluralS, sideOfTown } from '../../texts.ts'
import { canBurn, wreckBuilding } from './wreck.ts'

/** Burns the woods around `start`; returns the cells that burned, in order. */
function burnWoods(state: CityState, draw: Generator, start: number, limit: number): number[] {
  const { terrain } = state
  // This list is both the queue and the result: cells before index `burned` have burned, the rest
  // are waiting. The fire therefore spreads outward in the order in which cells were reached.
  const reached = [start]
  const seen = new Set(reached)
  let burned = 0
  while (burned < limit) {
    const cell = reached[burned]
    // The queue can run dry before the limit, when no more trees caught fire.
    if (cell === undefined) break
    burned++
    terrain[cell] = TERRAIN_OPEN
    markDirty(state, cell % CITY_W, Math.floor(cell / CITY_W))
    for (const next of NEIGHBORS.subarray(cell * 4, cell * 4 + 4)) {
      if (terrain[next] !== TERRAIN_TREES || seen.has(next)) continue
      // Marked before the roll, so a tree that escapes once is not tried again from another side.
      seen.add(next)
      if (draw() % 100 < 70) reached.push(next)
    }
  }
  // Cells still waiting when the limit is hit keep their trees, so they are cut off here.
  return reached.slice(0, burned)
}

export function wildfireDisaster(state: CityState, draw: Generator): number {
  const { terrain, maps, ordinances } = state
  const woods = Array.from(terrain.keys()).filter((cell) => terrain[cell] === TERRAIN_TREES)
  if (!woods.length) return 0
  const start = woods[draw() % woods.length] ?? 0
  const burned = burnWoods(state, draw, start, ordinances.includes('firebreaks') ? 35 : 80)
  let lost = 0
  for (const tree of burned)
    for (const cell of cellsAround({ x: tree % CITY_W, y: Math.floor(tree / CITY_W), w: 1, h: 1 }, 1)) {
      // A building near several burned trees comes up several times and gets a new roll each time.
      // Once wrecked it is rubble, so it is counted only once.
      const building = buildingAt(state, cell)
      if (!building || !canBurn(building) || building.state === 'rubble') continue
      // Fire cover of 120 or more protects fully on this cell, and no number is drawn then. Below
      // that, half the rolls wreck the building.
      if ((maps.fire[cell] ?? 0) >= 120 || draw() % 2) continue
      wreckBuilding(state, building)
      lost++
    }
  const damage = lost ? `, and ${commaNumber(lost)} building${pluralS(lost)} with them` : ''
  const where = sideOfTown(start % CITY_W, Math.floor(start / CITY_W))
  addEvent(state, 'disaster', `Wildfire ${where}! ${commaNumber(burned.length)} acres of woods burned${damage}.`)
  return lost
}
