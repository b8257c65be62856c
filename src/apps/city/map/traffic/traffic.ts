// The cars and people of a city on screen. They are there to be looked at: the city's rules know nothing of them.
import type { Footprint } from '../../sim/grid.ts'
import { CITY_CELLS, CITY_W } from '../../sim/rules/map.ts'
import { COMMERCIAL, RESIDENTIAL, zoneClass, zoneDensity } from '../../sim/rules/zones.ts'
import type { CityState } from '../../sim/state.ts'
import { roadMask } from '../ground/tile-pictures.ts'
import { isoX, isoY } from '../projection.ts'
import { atlasStamp, isoSprite, variantCount } from '../sprites/atlas.ts'
import type { IsoSprite } from '../sprites/sprite.ts'
import type { Figure } from '../standing/draw-standing.ts'
import { type Car, moveCars, newCar } from './cars.ts'
import { lanePoint, WAYS } from './lanes.ts'
import { moveWalker, newWalker, type Walker } from './walkers.ts'
import { Weighted } from './weighted.ts'

/** The zoom below which people are too small to be seen. */
const PEOPLE_ZOOM = 0.45
const MOST_PEOPLE = 110

/** How many cars to show: more with more traffic, and even without any, one for every 60 people, up to eight. */
export const wantedCars = (population: number, traffic: number, most: number): number =>
  Math.min(most, Math.max(Math.min(8, Math.floor(population / 60)), Math.round(traffic / 90)))

/**
 * Those fading out don't count, so their replacements can come in while they are still visible.
 * The lists may therefore be longer than the wanted number for a moment.
 */
const staying = (list: readonly { out: boolean }[]) => {
  let count = 0
  for (const { out } of list) if (!out) count++
  return count
}

/**
 * Call `sync` before `update`, which does nothing but empty the lists until roads are known, and
 * `collect` after it to draw the result. `sync` turns the city into weighted lists of roads and
 * homes; `update` adds, moves and removes cars and people from these.
 */
export class CityTraffic {
  cars: Car[] = []
  peds: Walker[] = []
  private readonly mask = new Uint8Array(CITY_CELLS)
  private roads = new Weighted<number>()
  private homes = new Weighted<Footprint>()
  /** The versions of the city and its maps from which `mask`, `roads` and `homes` were made. */
  private version = -1
  private mapsVersion = -1
  private trafficSum = 0
  private time = 0

  constructor(private readonly chance: () => number = Math.random) {}

  /** Starts over, for another city. */
  reset(): void {
    this.cars = []
    this.peds = []
    this.version = -1
    this.mapsVersion = -1
  }

  sync(state: CityState): void {
    const { version, mapsVersion, road, maps, buildings } = state
    if (version === this.version && mapsVersion === this.mapsVersion) return
    // The mask depends on the roads alone, so a change of just the maps doesn't rebuild it. This
    // has to come before the new version is stored below, or the two would always be equal.
    if (version !== this.version)
      for (let cell = 0; cell < CITY_CELLS; cell++)
        this.mask[cell] = road[cell] ? roadMask(state, cell % CITY_W, Math.floor(cell / CITY_W)) : 0
    Object.assign(this, { version, mapsVersion, trafficSum: 0 })
    this.roads = new Weighted()
    for (let cell = 0; cell < CITY_CELLS; cell++) {
      if (!road[cell]) continue
      const traffic = maps.traffic[cell] ?? 0
      this.trafficSum += traffic
      // The extra 1 gives a street without traffic a small chance of a car too.
      this.roads.add(cell, traffic + 1)
    }
    this.homes = new Weighted()
    for (const building of buildings) {
      const { z, occ } = building
      const sendsPeople = zoneClass(z) === RESIDENTIAL || zoneClass(z) === COMMERCIAL
      if (building.state === 'ok' && sendsPeople && occ > 0)
        this.homes.add(building, zoneDensity(z) === 3 ? 2 * occ : occ)
    }
  }

  update(dt: number, state: CityState, zoom: number): void {
    if (!this.roads.items.length) {
      this.cars = []
      this.peds = []
      return
    }
    this.time += dt
    // Far out, at a zoom of 0.3 or less, the limit drops from 240 cars to 160.
    const wanted = wantedCars(state.stats.pop, this.trafficSum, zoom <= 0.3 ? 160 : 240)
    this.driveCars(dt, state, wanted)
    this.walkPeople(dt, state, zoom)
  }

  private driveCars(dt: number, { era, maps }: CityState, wanted: number): void {
    const { chance, cars } = this
    const streets = { mask: this.mask, traffic: maps.traffic }
    let here = staying(cars)
    // At most three cars join per frame, so 44 need at least 15 frames. A tile on which no car can
    // start uses up a try, which keeps the loop short.
    for (let tries = 0; tries < 3 && here < wanted; tries++) {
      const car = newCar(streets, this.roads.pick(chance()) ?? 0, era, chance)
      if (!car) continue
      cars.push(car)
      here++
    }
    // The margin of 4 stops cars from coming and going with each small change. With 40 wanted, 44
    // may stay; at 45, each car has a 1 in 20 chance per frame to start fading.
    if (here > wanted + 4)
      for (const car of cars) {
        if (here <= wanted) break
        if (car.out || chance() >= 0.05) continue
        car.out = true
        here--
      }
    moveCars(cars, streets, dt, chance)
    keepSeen(cars)
  }

  private walkPeople(dt: number, { road }: CityState, zoom: number): void {
    const { peds, chance, homes } = this
    if (zoom < PEOPLE_ZOOM || !homes.sum) {
      peds.length = 0
      return
    }
    // A weight of 7,000 gives 100 people, and from about 7,700 the limit of 110 holds.
    const wanted = Math.min(MOST_PEOPLE, Math.round(homes.sum / 70))
    for (let tries = 0; tries < 2 && staying(peds) < wanted; tries++) {
      const home = homes.pick(chance())
      const walker = home && newWalker(road, home, chance)
      if (walker) peds.push(walker)
    }
    for (const walker of peds) moveWalker(walker, road, dt)
    keepSeen(peds)
  }

  /** Adds the cars and people to draw. */
  collect(figures: Figure[], zoom: number, era: number): void {
    const looks = looksOf(era)
    for (const { x, y, d, n, t, v, a } of this.cars) {
      const [u, w] = lanePoint(d, n, Math.min(1, t))
      // A car shows the heading it came in with for the first half of its tile and the one it
      // leaves with for the second, so its picture turns in the middle of a curve.
      const ways = looks.cars[t < 0.5 ? d : n]
      const sp = ways?.[v % ways.length]
      figures.push({ sp, depth: depthOf(x, y, u, w), ax: isoX(x + u, y + w), ay: isoY(x + u, y + w), alpha: a })
    }
    if (zoom < PEOPLE_ZOOM) return
    for (const { x, y, side, s, v, a, phase } of this.peds) {
      // People walk a tenth of a tile inside the edge, with `s` as the position along it: sides 0
      // and 2 run along u, sides 1 and 3 along v.
      const [u, w] = side === 0 ? [s, 0.1] : side === 1 ? [0.9, s] : side === 2 ? [s, 0.9] : [0.1, s]
      const sp = looks.people[v % looks.people.length]
      // This flips between 0 and 1 four times a second and lifts the figure by one map pixel,
      // which looks like walking. `phase` keeps people from bobbing in step, and the depth stays
      // unaffected.
      const step = Math.floor(this.time * 4 + phase) % 2
      figures.push({ sp, depth: depthOf(x, y, u, w), ax: isoX(x + u, y + w), ay: isoY(x + u, y + w) - step, alpha: a })
    }
  }
}

interface Looks {
  era: number
  stamp: number
  /** By heading, then by look. */
  cars: readonly (readonly IsoSprite[])[]
  people: readonly IsoSprite[]
}
let looks: Looks | undefined

/** The pictures of an era's traffic, kept until the era changes or the city's picture sheets have loaded. */
function looksOf(era: number): Looks {
  // The stamp is compared as well as the era, because pictures fetched before the sheets loaded
  // would otherwise be kept.
  const stamp = atlasStamp()
  if (looks?.era === era && looks.stamp === stamp) return looks
  const family = (prefix: string, without: number) =>
    Array.from({ length: variantCount(prefix, without) }, (_, v) => isoSprite(`${prefix}${v}`, 0, 0))
  looks = { era, stamp, cars: WAYS.map((way) => family(`car-e${era}-${way}-`, 4)), people: family(`people-${era}-`, 6) }
  return looks
}

/**
 * The tile counts in whole steps and the place within it in hundredths. In tile (10, 10) the depth
 * runs from 21.02 at the back corner to 21.04 at the front, well short of the next row of tiles.
 */
const depthOf = (x: number, y: number, u: number, v: number) => x + y + 1.03 + 0.01 * (u + v - 1)

/** Removes the cars or people that have faded out. */
function keepSeen(list: { out: boolean; a: number }[]): void {
  // Moves the kept ones forward within the same array and then cuts off the rest. Their order
  // stays, and `kept` never passes the place being read, so nothing is overwritten before it is
  // looked at. A new car with `a` at 0 stays, because it isn't `out`.
  let kept = 0
  for (const one of list) if (!one.out || one.a > 0) list[kept++] = one
  list.length = kept
}
