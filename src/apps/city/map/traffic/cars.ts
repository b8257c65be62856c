// Cars: each drives from tile to tile, keeps its distance, and prefers busy roads.
import { CITY_CELLS, CITY_W } from '../../sim/rules/map.ts'
import { onMap } from '../projection.ts'
import { back, laneLength, STEP_X, STEP_Y, WAY_BITS, WAYS, type Way } from './lanes.ts'

export interface Car {
  /** The car's tile. */
  x: number
  y: number
  /**
   * In which direction the car came into its tile (`d`) and will leave it (`n`), and how far through it is, 0 to 1
   * (`t`).
   */
  d: Way
  n: Way
  t: number
  /** Decides what the car looks like, 0 to 999. */
  readonly v: number
  /** Tiles a second: when nothing is in the way (`speed`), and now (`cur`). */
  readonly speed: number
  cur: number
  /** How far the car has faded in, 0 to 1. `out` means that it is fading out. */
  a: number
  out: boolean
  /** For how many seconds the car has been held up. */
  stuck: number
}

/** What cars drive on. */
interface Streets {
  /** For each tile, the sides on which the road goes on; 0 where there is no road. */
  readonly mask: Uint8Array
  /** The city's traffic map. */
  readonly traffic: Uint8Array
}

type Chance = () => number

/** By era. */
const SPEEDS = [0.55, 0.85, 1.05, 1.15] as const
const FADE = 2.5
/** How many seconds a car stands still before it creeps on. */
const PATIENCE = 2.5
const OFF_MAP_TRAFFIC = 30

const openWays = ({ mask }: Streets, cell: number): Way[] =>
  WAYS.filter((way) => ((mask[cell] ?? 0) & WAY_BITS[way]) !== 0)

const oneOf = <Item>(list: readonly Item[], chance: Chance): Item | undefined =>
  list[Math.floor(chance() * list.length)]

export function newCar(streets: Streets, cell: number, era: number, chance: Chance): Car | null {
  const open = openWays(streets, cell)
  const n = oneOf(open, chance)
  if (n === undefined) return null
  const from = oneOf(
    open.filter((way) => way !== n),
    chance,
  )
  const d = from === undefined ? n : back(from)
  const speed = (SPEEDS[era] ?? SPEEDS[0]) * (0.8 + 0.4 * chance())
  const place = { x: cell % CITY_W, y: Math.floor(cell / CITY_W), d, n, t: 0.8 * chance() }
  return { ...place, v: Math.floor(chance() * 1000), speed, cur: 0, a: 0, out: false, stuck: 0 }
}

/** Chooses how a car that came in heading `d` leaves a tile. */
export function nextWay({ mask, traffic }: Streets, x: number, y: number, d: Way, chance: Chance): Way {
  const sides = mask[y * CITY_W + x] ?? 0
  const weight = (way: Way) => {
    if (way === back(d) || !(sides & WAY_BITS[way])) return 0
    const nx = x + STEP_X[way]
    const ny = y + STEP_Y[way]
    const there = onMap(nx, ny) ? (traffic[ny * CITY_W + nx] ?? 0) : OFF_MAP_TRAFFIC
    return there + 12 + (way === d ? 10 : 0)
  }
  const sum = weight(0) + weight(1) + weight(2) + weight(3)
  if (sum === 0) return back(d)
  let left = chance() * sum
  let last = d
  for (const way of WAYS) {
    const own = weight(way)
    if (!own) continue
    last = way
    left -= own
    if (left <= 0) break
  }
  return last
}

/**
 * For each tile, the index of a car in it; for each car, the index of another car in the same tile. -1 means that there
 * is none.
 */
const first = new Int16Array(CITY_CELLS).fill(-1)
const following = new Int16Array(1024)

/** Tiles to the next car ahead, in this tile or the next one; Infinity if there is none. */
function gapAhead(cars: readonly Car[], car: Car): number {
  const { x, y, d, n, t } = car
  let gap = Number.POSITIVE_INFINITY
  for (let at = first[y * CITY_W + x] ?? -1; at >= 0; at = following[at] ?? -1) {
    const other = cars[at]
    if (other && other !== car && other.d === d && other.t > t) gap = Math.min(gap, other.t - t)
  }
  const nx = x + STEP_X[n]
  const ny = y + STEP_Y[n]
  if (gap < Number.POSITIVE_INFINITY || !onMap(nx, ny)) return gap
  for (let at = first[ny * CITY_W + nx] ?? -1; at >= 0; at = following[at] ?? -1) {
    const other = cars[at]
    if (other?.d === n) gap = Math.min(gap, 1 - t + other.t)
  }
  return gap
}

export function moveCars(cars: readonly Car[], streets: Streets, dt: number, chance: Chance): void {
  const cells = cars.map(({ x, y }) => y * CITY_W + x)
  for (const [at, cell] of cells.entries()) {
    following[at] = first[cell] ?? -1
    first[cell] = at
  }
  for (const car of cars) {
    car.a = Math.max(0, Math.min(1, car.a + (car.out ? -FADE : FADE) * dt))
    const gap = gapAhead(cars, car)
    let target = gap < 0.3 ? 0 : gap < 0.55 ? 0.45 * car.speed : car.speed
    car.stuck = target === 0 ? car.stuck + dt : 0
    if (car.stuck > PATIENCE) target = car.speed / 2
    car.cur += (target - car.cur) * Math.min(1, 5 * dt)
    car.t += (car.cur * dt) / laneLength(car.d, car.n)
    while (car.t >= 1 && enterNextTile(car, streets, chance)) car.t -= 1
  }
  for (const cell of cells) first[cell] = -1
}

/** Returns false if the next tile has no road or is off the map. The car then stays and fades out. */
function enterNextTile(car: Car, streets: Streets, chance: Chance): boolean {
  const x = car.x + STEP_X[car.n]
  const y = car.y + STEP_Y[car.n]
  const cell = y * CITY_W + x
  if (!onMap(x, y) || !streets.mask[cell]) {
    car.t = 1
    car.out = true
    car.a = Math.min(car.a, 0.6)
    return false
  }
  const d = car.n
  Object.assign(car, { x, y, d, n: nextWay(streets, x, y, d, chance) })
  if ((streets.traffic[cell] ?? 0) < 6 && chance() < 0.04) car.out = true
  return true
}
