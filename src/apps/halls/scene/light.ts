// The light in the halls. The light of the ceiling panels is calculated once, when a chunk is built.
import { AmbientLight, Color, Fog, HemisphereLight, type Scene } from 'three'
import { HALLS_CELL, hasLight } from '../layout.ts'

/** The distance at which the fog hides everything. */
export const FOG_END = 46

/** Lights the scene; returns a function that takes the lamps away again. */
export function lightHalls(scene: Scene): () => void {
  const lamps = [new HemisphereLight(0xf2eaff, 0x6a5a8a, 1.3), new AmbientLight(0xffffff, 0.45)]
  scene.background = new Color(0x120e1a)
  scene.fog = new Fog(0x120e1a, 7, FOG_END)
  scene.add(...lamps)
  return () => scene.remove(...lamps)
}

const DIM = new Color(1.05, 0.92, 1.3)
const LIT = new Color(3.6, 3, 2.7)
/** How many cells a panel's light reaches on each side of its own cell. */
const REACH = 2

export type LightAt = (x: number, z: number) => Color

/**
 * Returns a function that gives the colour of the light at any spot in a square of cells. The light is warm near
 * ceiling panels and violet far from them.
 */
export function panelLight(seed: number, startX: number, startZ: number, cells: number): LightAt {
  // The walls on the border of the square also need the light of the cells beyond it.
  const left = startX - REACH - 1
  const top = startZ - REACH - 1
  const side = cells + 2 * REACH + 2
  const panels = Uint8Array.from({ length: side * side }, (_, at) =>
    Number(hasLight(seed, left + (at % side), top + Math.floor(at / side))),
  )
  return (x, z) => {
    const cx = Math.floor(x / HALLS_CELL)
    const cz = Math.floor(z / HALLS_CELL)
    let sum = 0
    for (let pz = cz - REACH; pz <= cz + REACH; pz++)
      for (let px = cx - REACH; px <= cx + REACH; px++) {
        if (!panels[(pz - top) * side + px - left]) continue
        const far = (HALLS_CELL * (px + 0.5) - x) ** 2 + (HALLS_CELL * (pz + 0.5) - z) ** 2
        sum += Math.exp(-far / 9)
      }
    return DIM.clone().lerp(LIT, Math.min(1, sum * 0.8))
  }
}
