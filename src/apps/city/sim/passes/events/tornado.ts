// A tornado comes in from an edge of the map, and flattens buildings, trees and power lines on its path.
import { markDirty } from '../../buildings.ts'
import { addEvent } from '../../city.ts'
import type { Generator } from '../../random.ts'
import { CITY_H, CITY_W, TERRAIN_OPEN, TERRAIN_TREES } from '../../rules/map.ts'
import type { CityState } from '../../state.ts'
import { commaNumber, pluralS, sideOfTown } from '../../texts.ts'
import { buildingsOn, canBurn, wreckBuilding } from './wreck.ts'

/** For each edge: where a tornado starts, where it heads, and which tile beside its path it strikes, too. */
const SIDES = [
  { start: (offset: number) => [0, offset], dx: 1, dy: 0, beside: [0, 1] },
  { start: (offset: number) => [CITY_W - 1, offset], dx: -1, dy: 0, beside: [0, -1] },
  { start: (offset: number) => [offset, 0], dx: 0, dy: 1, beside: [1, 0] },
  { start: (offset: number) => [offset, CITY_H - 1], dx: 0, dy: -1, beside: [-1, 0] },
] as const

const onMap = (x: number, y: number) => x >= 0 && y >= 0 && x < CITY_W && y < CITY_H

/** Returns the cells that the tornado strikes, in order, and removes the power lines and trees on them. */
function sweep(state: CityState, draw: Generator): number[] {
  const { wire, terrain } = state
  const side = SIDES[draw() % 4] ?? SIDES[0]
  let [x = 0, y = 0] = side.start(4 + (draw() % 56))
  const length = 20 + (draw() % 25)
  const struck: number[] = []
  for (let step = 0; step < length && onMap(x, y); step++) {
    const places = [
      [x, y],
      [x + side.beside[0], y + side.beside[1]],
    ] as const
    for (const [column, row] of places) {
      if (!onMap(column, row)) continue
      const cell = row * CITY_W + column
      struck.push(cell)
      if (wire[cell] || terrain[cell] === TERRAIN_TREES) markDirty(state, column, row)
      wire[cell] = 0
      if (terrain[cell] === TERRAIN_TREES) terrain[cell] = TERRAIN_OPEN
    }
    const turn = draw() % 4
    const aside = turn === 0 ? -1 : turn === 1 ? 1 : 0
    x += side.dx || aside
    y += side.dy || aside
  }
  return struck
}

export function tornadoDisaster(state: CityState, draw: Generator): number {
  const hit = buildingsOn(state, sweep(state, draw))
  const sirens = state.ordinances.includes('sirens')
  let flattened = 0
  for (const building of hit) {
    if (!canBurn(building) || building.state === 'rubble' || (sirens && draw() % 100 >= 70)) continue
    wreckBuilding(state, building)
    flattened++
  }
  const middle = hit[Math.floor(hit.length / 2)]
  const where = middle ? sideOfTown(middle.x, middle.y) : 'across the edge of town'
  const damage = flattened
    ? `${commaNumber(flattened)} building${pluralS(flattened)} flattened`
    : 'nothing standing in its way'
  addEvent(state, 'disaster', `Tornado! It tore ${where}: ${damage}, power lines down.`)
  return flattened
}
