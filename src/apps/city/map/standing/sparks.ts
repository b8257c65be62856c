// Light that glints on the water.
import { CITY_W } from '../../sim/rules/map.ts'
import type { Frame } from '../frame.ts'
import { isoX, isoY } from '../projection.ts'

/**
 * This caps how many sparks glint at once, since new ones are tried only while the list is
 * shorter.
 */
const MOST = 28
const LIFE = 0.9
const LEAST_ZOOM = 0.5

export class Sparks {
  /** The place in map pixels, and the age in seconds. */
  private sparks: { x: number; y: number; age: number }[] = []

  constructor(private readonly chance: () => number = Math.random) {}

  /** `water` lists the tiles on which sparks may appear. */
  draw({ pen, ox, oy, zoom, view, dt }: Frame, water: readonly number[]): void {
    if (zoom < LEAST_ZOOM || !water.length) return
    // At most three tiles are tried per frame, so the glints build up gradually. A spot out of
    // view uses up its try, so fewer appear when little water is on screen.
    for (let tries = 0; tries < 3 && this.sparks.length < MOST; tries++) {
      const cell = water[Math.floor(this.chance() * water.length)] ?? 0
      const u = (cell % CITY_W) + this.chance()
      const v = Math.floor(cell / CITY_W) + this.chance()
      const x = isoX(u, v)
      const y = isoY(u, v)
      const isSeen = x >= view.left && x <= view.right && y >= view.top && y <= view.bottom
      if (isSeen && this.chance() < 0.5) this.sparks.push({ x, y, age: 0 })
    }
    const unit = Math.max(1, Math.round(zoom))
    pen.fillStyle = '#e8f6ff'
    for (const spark of this.sparks) {
      spark.age += dt
      const px = Math.round(ox + spark.x * zoom)
      const py = Math.round(oy + spark.y * zoom)
      // The sine rises from 0 at birth to 0.8 at 0.45 seconds and is back at 0 at 0.9. An older
      // spark would give a negative value, which a canvas ignores, keeping the alpha set before;
      // hence the floor of 0.
      pen.globalAlpha = Math.max(0, 0.8 * Math.sin((Math.PI * spark.age) / LIFE))
      pen.fillRect(px - unit, py, 3 * unit, unit)
      pen.fillRect(px, py - unit, unit, 3 * unit)
    }
    pen.globalAlpha = 1
    this.sparks = this.sparks.filter(({ age }) => age < LIFE)
  }
}
