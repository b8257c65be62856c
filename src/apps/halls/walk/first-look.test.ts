/*
 * Checks the direction from `firstLook` on real layouts: for 60 seeds it follows the gaze to the
 * first thing hit and measures how far the nearest frame is from there.
 */
import { expect, test } from 'vitest'
import { castRay } from '../collisions.ts'
import { framePoint, framesOfCell, HALLS_CELL, HALLS_START, hallsSeedHash } from '../layout.ts'
import { firstLook } from './first-look.ts'

test('visitors who come in look straight at a picture, whatever the seed', () => {
  for (let at = 0; at < 60; at++) {
    const seed = hallsSeedHash(`seed ${at}`)
    const yaw = firstLook(seed)
    const dx = -Math.sin(yaw)
    const dz = -Math.cos(yaw)
    const reach = castRay(seed, { ...HALLS_START, y: 1.6 }, { x: dx, y: 0, z: dz })?.t ?? 0
    // Stops 0.05 before the hit, so that rounding down finds the cell on the visitor's side of the
    // wall.
    const x = HALLS_START.x + dx * (reach - 0.05)
    const z = HALLS_START.z + dz * (reach - 0.05)
    const frames = framesOfCell(seed, Math.floor(x / HALLS_CELL), Math.floor(z / HALLS_CELL)).map(framePoint)
    expect(Math.min(...frames.map((one) => Math.hypot(one.x - x, one.z - z))), `seed ${at}`).toBeLessThan(0.3)
  }
})
