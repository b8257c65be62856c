// Decides in which direction people look when they enter the halls.
import { castRay } from '../collisions.ts'
import { framePoint, framesOfCell, HALLS_CELL, HALLS_START, JANITOR_START } from '../layout.ts'

/** The direction to look if there is no suitable picture. */
const ALONG = 0.75 * Math.PI - 0.06
const CELLS = [-3, -2, -1, 0, 1, 2, 3]
/** The best distance to a picture. At this distance, the frame spans half the width of an upright phone's screen. */
const BEST_FROM = 4.5
/** The cosine of the largest angle at which a picture can be seen well. */
const SLANTED = 0.5
/** How far to each side the janitor and his mop block the view. */
const JANITOR = 0.8

function isBehindJanitor(way: { x: number; z: number }): boolean {
  const x = JANITOR_START.x - HALLS_START.x
  const z = JANITOR_START.z - HALLS_START.z
  return x * way.x + z * way.z > 0 && Math.abs(x * way.z - z * way.x) < JANITOR
}

/** Returns the direction to look: towards a picture near the best distance. */
export function firstLook(seed: number): number {
  const { x, z } = HALLS_START
  const from = { x, y: 1.62, z }
  let yaw = ALONG
  let least = Number.POSITIVE_INFINITY
  const cell = (at: number, by: number) => Math.floor(at / HALLS_CELL) + by
  for (const dx of CELLS)
    for (const dz of CELLS)
      for (const frame of framesOfCell(seed, cell(x, dx), cell(z, dz))) {
        const { nx, nz, ...at } = framePoint(frame)
        const away = Math.hypot(at.x - x, at.z - z)
        const way = { x: (at.x - x) / away, y: 0, z: (at.z - z) / away }
        const off = Math.abs(away - BEST_FROM)
        if (off >= least || -(way.x * nx + way.z * nz) < SLANTED || isBehindJanitor(way)) continue
        if (castRay(seed, from, way, away - 0.1)) continue
        least = off
        yaw = Math.atan2(-way.x, -way.z)
      }
  return yaw
}
