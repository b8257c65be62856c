// Founds a city. Nothing is left to chance, so it is the same on every device.
import { placeBuilding } from './buildings.ts'
import type { CityPlot } from './ground/plot.ts'
import { FIRST_CHARTER_RULES } from './rules/charters.ts'
import { CITY_CELLS, CITY_H, CITY_W, MAP_LAYERS, SEAT_RECT, TERRAIN_OPEN } from './rules/map.ts'
import { DEFAULT_TAX, STARTING_FUNDS } from './rules/money.ts'
import type { CityMoney, CityOrigin, CityState, CityStats } from './state.ts'

const CHUNKS = 16
const byte = () => new Uint8Array(CITY_CELLS)

/**
 * Builds a fresh object at each call, because `budgetPass` adds to the year's lines in place. If
 * month, year and last year shared one object, every booking would show up in all three.
 */
export const newCityMoney = (): CityMoney => ({
  income: { r: 0, c: 0, i: 0, ords: 0, tourism: 0 },
  spend: {
    police: 0,
    fire: 0,
    health: 0,
    education: 0,
    parks: 0,
    roads: 0,
    power: 0,
    water: 0,
    garbage: 0,
    other: 0,
    loans: 0,
    ords: 0,
    army: 0,
  },
  net: 0,
})

export const newCityStats = (): CityStats => ({
  pop: 0,
  jobsC: 0,
  jobsI: 0,
  workers: 0,
  power: [0, 0],
  water: [0, 0],
  garbage: [0, 0],
  month: newCityMoney(),
  year: newCityMoney(),
  lastYear: newCityMoney(),
  ways: 0,
  capR: 0,
  capC: 0,
  capI: 0,
  want: { r: 0, c: 0, i: 0 },
  idle: 0,
  bought: 0,
  backlog: 0,
  dark: 0,
  dry: 0,
  abandoned: 0,
  fires: 0,
  avg: { land: 0, crime: 0, pollution: 0, traffic: 0 },
  cover: { police: 0, fire: 0, health: 0, education: 0, parks: 0 },
  unserved: 0,
  unwatered: 0,
})

export const allDirty = (): Uint8Array => new Uint8Array(CHUNKS).fill(1)

/**
 * Draws no random numbers: the rules, the parcel and the plot's hash go into `seed`, so the same
 * origin and plot give the same state. The terrain is a slice of the plot's ground, so opening
 * cells for the seat and its roads leaves the plot unchanged for the next city.
 */
export function newCityState(plot: CityPlot, { parcel, hash }: CityOrigin): CityState {
  const layers = MAP_LAYERS.map((layer) => [layer, byte()] as const)
  const state: CityState = {
    rules: FIRST_CHARTER_RULES,
    parcel,
    seed: `${FIRST_CHARTER_RULES}/${parcel}/${hash}`,
    W: CITY_W,
    H: CITY_H,
    tick: 0,
    era: 0,
    funds: STARTING_FUNDS,
    name: 'Newtown',
    terrain: plot.ground.slice(0, CITY_CELLS),
    zone: byte(),
    road: byte(),
    wire: byte(),
    bld: new Int32Array(CITY_CELLS),
    buildings: [],
    powered: byte(),
    watered: byte(),
    maps: Object.fromEntries(layers) as CityState['maps'],
    tax: [DEFAULT_TAX, DEFAULT_TAX, DEFAULT_TAX],
    funding: { police: 100, fire: 100, health: 100, education: 100, parks: 100, roads: 100 },
    ordinances: [],
    loans: [],
    demand: { r: 0, c: 0, i: 0 },
    stats: newCityStats(),
    history: { pop: [], funds: [] },
    skip: 0,
    nextId: 1,
    fill: byte(),
    given: byte(),
    txids: [],
    room: { r: 0, c: 0, i: 0 },
    labor: 100,
    homes: 100,
    marks: [],
    built: [],
    events: [],
    log: [],
    version: 1,
    dirty: allDirty(),
    mapsVersion: 0,
    army: { militia: 0, archer: 0, brute: 0 },
    drill: [],
    raids: [],
  }
  const { x, y, w, h } = SEAT_RECT
  // The end of `fill` is exclusive, so each row opens exactly `w` cells, from `x` to `x + w - 1`.
  for (let row = y; row < y + h; row++) state.terrain.fill(TERRAIN_OPEN, row * CITY_W + x, row * CITY_W + x + w)
  laySeatRoads(state, plot)
  // With `z` at 0, the seat counts as a public building: it pays no zone taxes, and the monthly
  // check never empties it or sets it on fire.
  const nothing = { occ: 0, cap: 0, z: 0, v: 0, woe: 0, lack: 0, trip: 0, since: 0 }
  const seat = { kind: 'seat', x, y, w, h, era: 0, born: 0, done: 0, state: 'ok', art: 'seat-e0', ...nothing } as const
  placeBuilding(state, { ...seat, power: 1, water: 1 })
  return state
}

/**
 * These four are the street's own columns and rows, one cell outside the seat on each side. A seat
 * at x = 10 that is 4 wide covers 10 to 13, so `LEFT` is 9 and `RIGHT` is 14.
 */
const LEFT = SEAT_RECT.x - 1
const TOP = SEAT_RECT.y - 1
const RIGHT = SEAT_RECT.x + SEAT_RECT.w
const BOTTOM = SEAT_RECT.y + SEAT_RECT.h

/** Whether a cell lies under the town hall or the street around it. */
const inBlock = (x: number, y: number) => x >= LEFT && x <= RIGHT && y >= TOP && y <= BOTTOM
const inSeat = (x: number, y: number) => x > LEFT && x < RIGHT && y > TOP && y < BOTTOM

/** Lays the roads that come with a plot: a street around the town hall, and the ways from it to the map's edges. */
export function laySeatRoads(
  { road, given, terrain }: Pick<CityState, 'road' | 'given' | 'terrain'>,
  { ways }: Pick<CityPlot, 'ways'>,
): void {
  // Skips cells off the map and under the seat, so callers may pass whole rectangles. The `given`
  // mark keeps these roads out of the monthly road upkeep.
  const lay = (x: number, y: number) => {
    if (x < 0 || y < 0 || x >= CITY_W || y >= CITY_H || inSeat(x, y)) return
    const cell = y * CITY_W + x
    road[cell] = 1
    given[cell] = 1
    terrain[cell] = TERRAIN_OPEN
  }
  for (let y = TOP; y <= BOTTOM; y++) for (let x = LEFT; x <= RIGHT; x++) lay(x, y)
  for (const way of ways) {
    for (const [x, y] of way) lay(x, y)
    // Starts from the last cell of the way. A way without cells starts at the street's corner,
    // which is already in the block, so the loop below adds nothing.
    let [x, y] = way.at(-1) ?? [LEFT, TOP]
    // Closes the gap to the street, first sideways, then up or down, in at most 16 steps. From 3
    // columns right of `RIGHT` and 2 rows below `BOTTOM`, it takes 3 steps left and 2 up, and ends
    // on the street.
    for (let steps = 0; steps < 16 && !inBlock(x, y); steps++) {
      if (x > RIGHT) x--
      else if (x < LEFT) x++
      else if (y > BOTTOM) y--
      else y++
      lay(x, y)
    }
  }
}
