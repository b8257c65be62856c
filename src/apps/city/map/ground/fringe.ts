// Draws the ragged edge where two kinds of ground meet. Grass, for example, grows a little way into a tile of sand.
import { penOf, shadeFootprint } from '../sprites/canvas.ts'
import { cellHash } from '../sprites/colours.ts'
import { drawSprite, type IsoSprite } from '../sprites/sprite.ts'
import { keptUntilAtlas } from '../sprites/until-atlas.ts'
import type { GroundLook } from './looks.ts'

/** Each kind of ground grows over those that are listed before it. */
const GROWTH: readonly GroundLook[] = ['mud', 'sand', 'dry', 'grass', 'lush', 'snow']

export const growsOver = (one: GroundLook, other: GroundLook): boolean => GROWTH.indexOf(one) > GROWTH.indexOf(other)

const fringes = keptUntilAtlas<IsoSprite>()
const WAVES = 8

/**
 * How far the ragged edge reaches into a tile, in tiles, at the place `along` its side. This is the same at both ends
 * of a side, so that the edges of neighbouring tiles join.
 */
function depthAt(along: number, seed: number): number {
  const height = (at: number) => (cellHash(at % WAVES, seed, 21) % 100) / 100
  const at = along * WAVES
  const from = Math.floor(at)
  const part = at % 1
  return 0.06 + 0.3 * (height(from) * (1 - part) + height(from + 1) * part)
}

/**
 * The ragged strip of a neighbour's `ground` that grows into a tile from one `side` (1 north, 2 east, 4 south, 8 west).
 */
export function fringeSprite(ground: IsoSprite, side: number): IsoSprite {
  const key = `${ground.name}|${ground.real ? 1 : 0}|${side}`
  let fringe = fringes.get(key)
  if (!fringe) {
    const canvas = shadeFootprint(1, 1, 0, (u, v, px, py) => {
      const [far, along] = side === 1 ? [v, u] : side === 2 ? [1 - u, v] : side === 4 ? [1 - v, u] : [u, v]
      // Moves the edge a little here and there, like blades of grass or grains of sand.
      const grain = (cellHash(px, py, side) % 10) / 100
      return far < depthAt(along, side) + grain - 0.05 ? [0, 0, 0] : null
    })
    const pen = penOf(canvas)
    pen.globalCompositeOperation = 'source-in'
    drawSprite(pen, ground, 0, canvas.height - ground.h)
    fringe = { ...ground, name: `${ground.name}:fringe${side}`, src: canvas, sx: 0, sy: 0, h: canvas.height }
    fringes.set(key, fringe)
  }
  return fringe
}
