// What a walker cannot pass: rectangles on the ground. Each tile has a list of those that touch it.
import { CITY_CELLS, CITY_H, CITY_W } from '../../sim/rules/map.ts'
import { STREET_TILE } from '../mesh/mesh-builder.ts'
import type { Foot } from '../mesh/mesh-pen.ts'

export const STREET_SIZE = CITY_W * STREET_TILE
/** Half a walker's width. */
const BODY = 0.35
const EDGE = 0.5

/** The column or row of tiles that a coordinate lies in; beyond the map, the nearest column or row. */
const streetTileOf = (at: number): number => Math.max(0, Math.min(CITY_W - 1, Math.floor(at / STREET_TILE)))

export class Obstacles {
  private readonly tiles: (Foot[] | undefined)[] = Array.from({ length: CITY_CELLS })

  private readonly end = { x: 0, z: 0 }

  add(foot: Foot): void {
    const [x0, z0, x1, z1] = foot
    for (let y = streetTileOf(z0); y <= streetTileOf(z1 - 0.000001); y++)
      for (let x = streetTileOf(x0); x <= streetTileOf(x1 - 0.000001); x++) {
        const cell = y * CITY_W + x
        this.tiles[cell] ??= []
        this.tiles[cell].push(foot)
      }
  }

  /** Adds a square that reaches `half` units from (x, z) to each side. */
  addRound(x: number, z: number, half: number): void {
    this.add([x - half, z - half, x + half, z + half])
  }

  blocked(x: number, z: number, margin = BODY): boolean {
    if (x < EDGE || z < EDGE || x > STREET_SIZE - EDGE || z > STREET_SIZE - EDGE) return true
    const column = streetTileOf(x)
    const row = streetTileOf(z)
    for (let b = Math.max(0, row - 1); b <= Math.min(CITY_H - 1, row + 1); b++)
      for (let a = Math.max(0, column - 1); a <= Math.min(CITY_W - 1, column + 1); a++) {
        const feet = this.tiles[b * CITY_W + a]
        if (!feet) continue
        for (const foot of feet)
          if (x > foot[0] - margin && x < foot[2] + margin && z > foot[1] - margin && z < foot[3] + margin) return true
      }
    return false
  }

  /** Where a step ends. The walker slides along walls. The next call overwrites the returned record. */
  step(x: number, z: number, dx: number, dz: number): Readonly<{ x: number; z: number }> {
    const { end } = this
    const isFree = !this.blocked(x + dx, z + dz)
    const goesEast = isFree || !this.blocked(x + dx, z)
    end.x = goesEast ? x + dx : x
    end.z = isFree || (!goesEast && !this.blocked(x, z + dz)) ? z + dz : z
    return end
  }

  /** Returns (x, z) or, if something stands there, a free place nearby. */
  freeNear(x: number, z: number): { x: number; z: number } {
    if (!this.blocked(x, z)) return { x, z }
    for (let r = 1; r < 300; r++)
      for (let k = 0; k < 16; k++) {
        const turn = (k / 16) * 2 * Math.PI
        const a = x + r * Math.cos(turn)
        const b = z + r * Math.sin(turn)
        if (!this.blocked(a, b)) return { x: a, z: b }
      }
    return { x, z }
  }
}
