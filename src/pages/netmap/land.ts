// Shows the land as many dots. That is simpler than an outline, which would have to be cut off at the edge of the
// globe.
import { LANDMASSES } from '#common/coastlines.ts'

const STEP = 1.9

/** The whole way round the world, in tenths of a degree. */
const ROUND = 3600

/** Lets the longitudes of an outline that crosses the date line go on beyond 180 degrees, instead of starting again. */
function unrolled(ring: readonly number[]): number[] {
  let added = 0
  return ring.map((value, i) => {
    if (i % 2 === 1) return value
    added += ROUND * Math.round(((ring[i - 2] ?? value) - value) / ROUND)
    return value + added
  })
}

/** Each outline with its lowest and highest latitude, so that `isLand` can skip most outlines. */
const rings = LANDMASSES.map((ring) => {
  const lats = ring.filter((_, i) => i % 2 === 1)
  return { ring: unrolled(ring), low: Math.min(...lats), high: Math.max(...lats) }
})

/** Whether a place, given in tenths of a degree, lies on land. An outline inside another one is a sea. */
function isLand(lon: number, lat: number): boolean {
  let isInside = false
  for (const { ring, low, high } of rings) {
    if (lat < low || lat > high) continue
    for (let i = 0, j = ring.length - 2; i < ring.length; j = i, i += 2) {
      const ax = ring[i] ?? 0
      const ay = ring[i + 1] ?? 0
      const bx = ring[j] ?? 0
      const by = ring[j + 1] ?? 0
      if (ay > lat === by > lat) continue
      const edge = ((bx - ax) * (lat - ay)) / (by - ay) + ax
      // An unrolled outline may hold the place under its longitude one turn further west or east.
      for (const turn of [-ROUND, 0, ROUND]) if (lon + turn < edge) isInside = !isInside
    }
  }
  return isInside
}

/**
 * Returns the dots as points on a ball of radius 1: x, y and z one after the other. The dots are about equally far
 * apart everywhere.
 */
export function landDots(): Float32Array {
  const dots: number[] = []
  for (let lat = -84; lat < 84; lat += STEP) {
    const flat = Math.cos((lat * Math.PI) / 180)
    const count = Math.max(1, Math.round((360 * flat) / STEP))
    for (let i = 0; i < count; i++) {
      const lon = -180 + (360 * (i + 0.5)) / count
      if (isLand(10 * lon, 10 * lat)) dots.push(...ballPoint(lon, lat))
    }
  }
  return Float32Array.from(dots)
}

export function ballPoint(lon: number, lat: number): [x: number, y: number, z: number] {
  const east = (lon * Math.PI) / 180
  const north = (lat * Math.PI) / 180
  return [Math.cos(north) * Math.sin(east), Math.sin(north), Math.cos(north) * Math.cos(east)]
}
