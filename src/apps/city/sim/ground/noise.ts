// Smooth hills and hollows over the map, in whole numbers.
import { seededRandom } from '../random.ts'
import { CITY_W } from '../rules/map.ts'

const SCALE = 1024

/** Goes smoothly from 0 at the beginning of a grid cell to almost 1024 at its end. */
function eased(at: number, cell: number): number {
  const part = Math.floor(((at % cell) * SCALE) / cell)
  return (part * part * (3 * SCALE - 2 * part)) >> 20
}

/** Returns a function that gives the height at a place, from 0 to 1023. Hills are about `cell` tiles wide. */
export function valueNoise(seed: string, cell: number): (x: number, y: number) => number {
  const draw = seededRandom(seed)
  const side = Math.ceil(CITY_W / cell) + 2
  const lattice = Array.from({ length: side * side }, () => draw() & 1023)
  return (x, y) => {
    const corner = Math.floor(y / cell) * side + Math.floor(x / cell)
    const value = (offset: number) => lattice[corner + offset] ?? 0
    const between = (from: number, to: number, part: number) => from + (((to - from) * part) >> 10)
    const across = eased(x, cell)
    const top = between(value(0), value(1), across)
    return between(top, between(value(side), value(side + 1), across), eased(y, cell))
  }
}
