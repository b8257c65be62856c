// Solid shapes as signed distances: how far a point lies from the surface, below 0 inside.
import type { Place, Vec } from './place.ts'

const { abs, hypot, max, min, sqrt } = Math

export type Flat = readonly [number, number]
type Distance = (x: number, y: number, z: number) => number

/**
 * `middle` and `reach`: a sphere around it in the world. `local` turns a point of the world into one of the shape's own
 * place, `far` tells how far away such a point is.
 */
export interface Shape {
  middle: Vec
  reach: number
  local: (x: number, y: number, z: number) => Vec
  far: Distance
}

function shape(place: Place, middle: Vec, reach: number, far: Distance): Shape {
  const { o, size } = place
  const [a, b, c, d, e, f, g, h, i] = place.m
  const [ox, oy, oz] = o
  return {
    middle: place.point(middle),
    reach: reach * size,
    local: (x, y, z) => {
      const u = (x - ox) / size
      const v = (y - oy) / size
      const w = (z - oz) / size
      return [a * u + d * v + g * w, b * u + e * v + h * w, c * u + f * v + i * w]
    },
    far: (x, y, z) => {
      const u = (x - ox) / size
      const v = (y - oy) / size
      const w = (z - oz) / size
      return size * far(a * u + d * v + g * w, b * u + e * v + h * w, c * u + f * v + i * w)
    },
  }
}

/** From a to b, with the radius r at a and s at b. */
export function bone(place: Place, a: Vec, b: Vec, r: number, s = r): Shape {
  const [ax, ay, az] = a
  const bx = b[0] - ax
  const by = b[1] - ay
  const bz = b[2] - az
  const long = bx * bx + by * by + bz * bz || 1e-9
  return shape(place, [ax + bx / 2, ay + by / 2, az + bz / 2], sqrt(long) / 2 + max(r, s), (x, y, z) => {
    const u = x - ax
    const v = y - ay
    const w = z - az
    const t = max(0, min(1, (u * bx + v * by + w * bz) / long))
    const p = u - bx * t
    const q = v - by * t
    const n = w - bz * t
    return sqrt(p * p + q * q + n * n) - r - (s - r) * t
  })
}

export function ball(place: Place, middle: Vec, rx: number, ry = rx, rz = rx): Shape {
  const [cx, cy, cz] = middle
  return shape(place, middle, max(rx, ry, rz), (x, y, z) => {
    const u = (x - cx) / rx
    const v = (y - cy) / ry
    const w = (z - cz) / rz
    const k = sqrt(u * u + v * v + w * w)
    const g = hypot(u / rx, v / ry, w / rz)
    return g > 1e-9 ? (k * (k - 1)) / g : -min(rx, ry, rz)
  })
}

/** Half sizes; r rounds the edges. */
export function box(place: Place, middle: Vec, half: Vec, r = 0): Shape {
  const [cx, cy, cz] = middle
  const [hx, hy, hz] = half
  return shape(place, middle, hypot(hx, hy, hz), (x, y, z) => {
    const u = abs(x - cx) - hx + r
    const v = abs(y - cy) - hy + r
    const w = abs(z - cz) - hz + r
    return hypot(max(u, 0), max(v, 0), max(w, 0)) + min(max(u, v, w), 0) - r
  })
}

/** A round body about the y axis: its outline as [radius, y] from the bottom to the top, edges rounded by r. */
export function turned(place: Place, outline: readonly Flat[], r = 0): Shape {
  const ys = outline.map(([, y]) => y)
  const lo = min(...ys)
  const hi = max(...ys)
  const inside = inPolygon([...outline, ...outline.map(([x, y]): Flat => [-x, y]).reverse()])
  const reach = hypot((hi - lo) / 2, max(...outline.map(([x]) => x))) + r
  return shape(place, [0, (lo + hi) / 2, 0], reach, (x, y, z) => inside(hypot(x, z), y) - r)
}

export const ring = (place: Place, middle: Vec, wide: number, r: number): Shape => {
  const [cx, cy, cz] = middle
  return shape(place, middle, wide + r, (x, y, z) => hypot(hypot(x - cx, z - cz) - wide, y - cy) - r)
}

/**
 * Returns the distance from a point to a flat outline. If the bevel of a plate follows another line than the outline,
 * `rise` says how it rises.
 */
interface Outline {
  (x: number, y: number): number
  rise?: (x: number, y: number) => number
}

/** The distance to a polygon, below 0 inside it. */
function inPolygon(points: readonly Flat[]): Outline {
  const sides = points.map(([bx, by], i) => {
    const [ax, ay] = points.at(i - 1) ?? [bx, by]
    return { ay, bx, by, ex: ax - bx, ey: ay - by }
  })
  return (x, y) => {
    let near = 1e18
    let sign = 1
    for (const { ay, bx, by, ex, ey } of sides) {
      const u = x - bx
      const v = y - by
      const t = max(0, min(1, (u * ex + v * ey) / (ex * ex + ey * ey || 1e-9)))
      const p = u - ex * t
      const q = v - ey * t
      near = min(near, p * p + q * q)
      if (by > y !== ay > y && x < (ex * (y - by)) / ey + bx) sign = -sign
    }
    return sign * sqrt(near)
  }
}

/** The distance to flat strokes of the width `wide` along lines of points, mitred where they bend by 45 degrees. */
export function inStrokes(lines: readonly (readonly Flat[])[], wide: number): Outline {
  const bars = lines.flatMap((line) =>
    line.slice(1).map(([bx, by], i) => {
      const [ax, ay] = line[i] ?? [bx, by]
      const long = hypot(bx - ax, by - ay)
      const half = long / 2 + wide * 0.207
      return { cx: (ax + bx) / 2, cy: (ay + by) / 2, ux: (bx - ax) / long, uy: (by - ay) / long, half }
    }),
  )
  const outline: Outline = (x, y) => {
    let near = 1e9
    for (const { cx, cy, ux, uy, half } of bars) {
      const u = abs((x - cx) * ux + (y - cy) * uy) - half
      const v = abs((y - cy) * ux - (x - cx) * uy) - wide / 2
      near = min(near, hypot(max(u, 0), max(v, 0)) + min(max(u, v), 0))
    }
    return near
  }
  // The bevel follows the middle line, so that it has no notches where two strokes meet.
  outline.rise = (x, y) => {
    let near = 1e9
    for (const { cx, cy, ux, uy, half } of bars) {
      const u = max(0, abs((x - cx) * ux + (y - cy) * uy) - half + wide * 0.207)
      near = min(near, hypot(u, (y - cy) * ux - (x - cx) * uy))
    }
    return min(0, near - wide / 2)
  }
  return outline
}

type Bounds = readonly [number, number, number, number]

/** A plate in x and y within [x0, y0, x1, y1], `thick` each way, thinning to `edge` at its outline over `bevel`. */
export function cast(place: Place, outline: Outline, [x0, y0, x1, y1]: Bounds, thick: number, bevel = 0, edge = 0) {
  const slope = bevel ? (thick - edge) / bevel : 0
  const steep = sqrt(1 + slope * slope)
  const reach = hypot(x1 - x0, y1 - y0) / 2 + thick
  return shape(place, [(x0 + x1) / 2, (y0 + y1) / 2, 0], reach, (x, y, z) => {
    const d = outline(x, y)
    const rise = outline.rise ? outline.rise(x, y) : d
    return max(d, abs(z) - thick, bevel ? (abs(z) - edge + rise * slope) / steep : -1e9)
  })
}

export function plate(place: Place, points: readonly Flat[], thick: number, bevel = 0, edge = 0) {
  const xs = points.map(([x]) => x)
  const ys = points.map(([, y]) => y)
  return cast(place, inPolygon(points), [min(...xs), min(...ys), max(...xs), max(...ys)], thick, bevel, edge)
}

const chance = (x: number, y: number, z: number, k: number) => {
  const s = Math.sin(x * 127.1 + y * 311.7 + z * 74.7 + k * 53.3) * 43758.5453
  return s - Math.floor(s)
}

/** How far a point lies from the nearest of scattered seeds, one in each unit cube: leaves, pebbles, rust. */
export function scatter(x: number, y: number, z: number) {
  const i = Math.round(x)
  const j = Math.round(y)
  const k = Math.round(z)
  let near = 9
  for (let a = i - 1; a <= i; a++)
    for (let b = j - 1; b <= j; b++)
      for (let c = k - 1; c <= k; c++)
        near = min(near, hypot(a + chance(a, b, c, 0) - x, b + chance(a, b, c, 1) - y, c + chance(a, b, c, 2) - z))
  return near
}

/** Makes a thing for both sides: `make(-1)` for the left and `make(1)` for the right. */
export const both = <T>(make: (side: -1 | 1) => T | readonly T[]): T[] => [make(-1), make(1)].flat() as T[]
