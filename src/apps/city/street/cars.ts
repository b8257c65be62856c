// Cars in the streets: they keep to the right, turn at random, and stop before the walker.
import { Color, Group, InstancedMesh, Matrix4, MeshLambertMaterial } from 'three'
import { onMap } from '../map/projection.ts'
import { cellHash } from '../map/sprites/colours.ts'
import { CITY_W } from '../sim/rules/map.ts'
import type { CityState } from '../sim/state.ts'
import { carShapes } from './car-shapes.ts'
import { STREET_TILE } from './mesh/mesh-builder.ts'
import { ROAD_HEIGHT } from './scene/road.ts'

/** North, east, south, west. The opposite direction is two further on. */
const STEP_X = [0, 1, 0, -1] as const
const STEP_Y = [-1, 0, 1, 0] as const
type Way = 0 | 1 | 2 | 3
const WAYS = [0, 1, 2, 3] as const
const backOf = (way: Way) => ((way + 2) % 4) as Way

export interface StreetCar {
  /** The car's tile (x, y), its heading (d), and how far it is on the way to the next tile (t, from 0 to 1). */
  x: number
  y: number
  d: Way
  t: number
  /** Units a second. */
  readonly speed: number
  /** How many seconds the car still has to wait. */
  wait: number
}

/** How far to the right of the road's centre line cars drive. */
const LANE = 1.7
/** A car waits for a moment if a walker is this near in front of it (SEES) and this near to its lane (BESIDE). */
const SEES = 5.5
const BESIDE = 1.6
const STANDS = 0.4

interface Streets {
  readonly road: Uint8Array
}

const isOpen = ({ road }: Streets, x: number, y: number, way: Way): boolean => {
  const nx = x + STEP_X[way]
  const ny = y + STEP_Y[way]
  return onMap(nx, ny) && road[ny * CITY_W + nx] === 1
}

/** Picks one of the open directions by a hash; null if there is none. */
function pickWay(streets: Streets, x: number, y: number, hash: number, without: Way | null): Way | null {
  let open = 0
  for (const way of WAYS) if (way !== without && isOpen(streets, x, y, way)) open++
  let left = open ? hash % open : -1
  for (const way of WAYS) if (way !== without && isOpen(streets, x, y, way) && left-- === 0) return way
  return null
}

/** Which way a car that came to this tile heading `d` drives on. It only turns back at a dead end. */
export function nextStreet(streets: Streets, x: number, y: number, d: Way, salt: number): Way {
  const hash = cellHash(x * 31 + salt, y * 17 + d, 11)
  return pickWay(streets, x, y, hash, backOf(d)) ?? pickWay(streets, x, y, hash, null) ?? backOf(d)
}

/** Puts cars on the roads, one for every three tiles but never more than `most`. Busy streets get more of them. */
function parkCars({ road, maps }: Pick<CityState, 'road' | 'maps'>, most: number): StreetCar[] {
  const cells = [...road.keys()].filter((cell) => road[cell] === 1)
  const weight = (cell: number) => (maps.traffic[cell] ?? 0) + 24
  const sum = cells.reduce((all, cell) => all + weight(cell), 0)
  return Array.from({ length: Math.min(most, Math.floor(cells.length / 3)) }, (_, k) => {
    let left = cellHash(k, 7, 31) % sum
    const cell = cells.find((one) => {
      left -= weight(one)
      return left < 0
    })
    if (cell === undefined) return []
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    const d = pickWay({ road }, x, y, cellHash(k, 3, 5), null)
    if (d === null) return []
    return { x, y, d, t: (cellHash(k, 9, 2) % 100) / 100, speed: 6 + (cellHash(k, 1, 1) % 30) / 10, wait: 0 }
  }).flat()
}

interface Walker {
  readonly x: number
  readonly z: number
}

/** Moves a car on. Returns false while it waits for the walker. */
export function driveCar(car: StreetCar, streets: Streets, dt: number, walker: Walker, salt: number): boolean {
  const dx = STEP_X[car.d]
  const dz = STEP_Y[car.d]
  const ax = walker.x - (car.x + 0.5 + dx * car.t) * STREET_TILE
  const az = walker.z - (car.y + 0.5 + dz * car.t) * STREET_TILE
  const ahead = ax * dx + az * dz
  if (ahead > 0 && ahead < SEES && Math.abs(az * dx - ax * dz - LANE) < BESIDE) car.wait = STANDS
  if (car.wait > 0) {
    car.wait -= dt
    return false
  }
  car.t += (car.speed * dt) / STREET_TILE
  while (car.t >= 1) {
    car.t -= 1
    car.x += STEP_X[car.d]
    car.y += STEP_Y[car.d]
    car.d = nextStreet(streets, car.x, car.y, car.d, salt)
  }
  return true
}

const headingTo = (way: Way) =>
  new Matrix4().makeRotationY(Math.atan2(STEP_X[way], STEP_Y[way])).setPosition(0, ROAD_HEIGHT, 0)
/** How a car is rotated, and how high it stands, for each heading. */
const HEADING = [headingTo(0), headingTo(1), headingTo(2), headingTo(3)] as const

/** By era. */
const COLOURS = [
  ['#6a4a32', '#7a3a2a', '#5a4a3a', '#8a6a42'],
  ['#1c1c1e', '#5a1e22', '#22324a', '#2f4a2f', '#6a5a3a'],
  ['#c7d8e0', '#e0b8b0', '#8fb8a8', '#d8c890', '#b23a30', '#3a5a8a'],
  ['#f2f3f4', '#2b2d31', '#8a929a', '#b4232a', '#2a5ea8', '#c9a227', '#5c6e3a'],
] as const

interface StreetCars {
  readonly mesh: Group
  readonly count: number
  tick(dt: number, walker: Walker): void
}

export function createStreetCars(state: CityState, most = 70): StreetCars {
  const { era, road } = state
  const streets = { road: road.slice() }
  const cars = parkCars(state, most)
  const mesh = new Group()
  if (!cars.length) return { mesh, count: 0, tick() {} }

  const { body, dark } = carShapes(era)
  const parts = [body, dark].map(
    (shape) => new InstancedMesh(shape, new MeshLambertMaterial({ vertexColors: true }), cars.length),
  )
  const [bodies, cabins] = parts
  const colour = new Color()
  for (const [at] of cars.entries()) {
    const looks = COLOURS[era]
    bodies?.setColorAt(at, colour.set(looks[cellHash(at, 4, 8) % looks.length] ?? looks[0]))
    cabins?.setColorAt(at, colour.set(era === 0 ? '#3a2e26' : '#2a3442'))
  }
  for (const part of parts) {
    // The cars drive out of the bounds that were worked out at the start, and would then disappear.
    part.frustumCulled = false
    part.receiveShadow = true
    mesh.add(part)
  }
  const place = new Matrix4()
  const put = ({ x, y, d, t }: StreetCar, at: number) => {
    const dx = STEP_X[d]
    const dz = STEP_Y[d]
    place.copy(HEADING[d])
    // Write these numbers directly. Passing a fraction to a function can create an object, and this runs for each car
    // in each frame.
    place.elements[12] = (x + 0.5 + dx * t) * STREET_TILE - dz * LANE
    place.elements[14] = (y + 0.5 + dz * t) * STREET_TILE + dx * LANE
    for (const part of parts) part.setMatrixAt(at, place)
  }
  for (const [at, car] of cars.entries()) put(car, at)
  let frames = 0
  return {
    mesh,
    count: cars.length,
    tick(dt, walker) {
      frames++
      for (let at = 0; at < cars.length; at++) {
        const car = cars[at]
        if (car && driveCar(car, streets, dt, walker, frames + at)) put(car, at)
      }
      for (const part of parts) part.instanceMatrix.needsUpdate = true
    },
  }
}
