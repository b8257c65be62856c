// The materials that many things share.

import { type Look, look, type Model } from '../solid/model.ts'
import type { Place } from '../solid/place.ts'
import { ball, bone } from '../solid/shapes.ts'

export const IRON = look('iron', { gloss: 0.4, tight: 16, tone: -0.9 })
export const DARK = look('iron', { gloss: 0.3, tone: -2.5 })
export const STEEL = look('steel', { gloss: 0.5, tight: 18 })
export const BRASS = look('brass', { gloss: 0.5, tight: 14 })
const grain = (x: number, y: number, z: number) =>
  0.8 * Math.sin(2.2 * x + 0.5 * Math.sin(0.9 * z) + 1.3 * Math.sin(0.35 * z + y))
export const WOOD = look('wood', { gloss: 0.15, tone: -0.7, mark: grain })
export const WRAP = look('leather', { tone: -1.2 })
export const LEATHER = look('leather', { gloss: 0.2, tone: -0.8 })
export const RED = look('red', { gloss: 0.4 })
export const ORANGE = look('orange', { gloss: 0.2 })
export const WHITE = look('white', { gloss: 0.2 })
export const OLIVE = look('olive', { gloss: 0.2 })
export const BLACK = look('black', { gloss: 0.3, tone: -1.6 })
export const LIT = look('fire', { glow: 4 })

/** A number from 0 to 1, always the same for the same `i` and `seed`. */
export const chance = (i: number, seed = 0) => {
  const s = Math.sin(i * 127.1 + seed * 311.7) * 43758.5453
  return s - Math.floor(s)
}
/**
 * Tongues of fire that rise from a place, `size` wide and about twice as high; each seed shows another moment of the
 * fire.
 */
export const flame = (m: Model, p: Place, size: number, seed = 0) => {
  const q = p.grow(size / 30)
  const hot = look('fire', {
    glow: 7,
    mark: (x, y) => -1 - 4.6 * Math.min(1, Math.max(0, Math.hypot(x * 1.4, Math.max(0, y) * 0.6) / 27 - 0.12)),
  })
  const tongues = [0, 1, 2, 3, 4].map((i) => {
    const x = (i - 2) * 5.4
    const high = (44 - 9 * Math.abs(i - 2)) * (0.72 + 0.5 * chance(i, seed))
    return bone(q, [x, 2, 0], [x * 1.25 + 9 * (chance(i + 9, seed) - 0.5), high, 0], 7 - Math.abs(i - 2), 0.6)
  })
  m.add(hot, [ball(q, [0, 0, 0], 13, 10, 9), ...tongues], { melt: 2.6 })
}
/** Round clouds around a place, each further out than the one before. */
export const cloud = (m: Model, p: Place, skin: Look, size: number, seed = 0, count = 7) => {
  for (let i = 0; i < count; i++) {
    const a = i * 2.4 + seed
    const far = size * 0.62 * Math.sqrt(i / count)
    m.add(skin, [
      ball(p, [far * Math.cos(a), far * Math.sin(a), (i % 3) * size * 0.1], size * (0.34 + 0.16 * chance(i, seed))),
    ])
  }
}
