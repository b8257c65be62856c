// What pickups are made of, and the two ways they are seen. About one unit to a pixel; y 0 is the floor.
import { look } from '../../solid/model.ts'
import { WORLD } from '../../solid/place.ts'
import { scatter } from '../../solid/shapes.ts'

export const LEAD = look('leather', { gloss: 0.6, tone: 0.6 })
export const TIN = look('olive', { gloss: 0.25, tight: 9 })
export const BLUE = look('blue', { gloss: 0.4 })
export const YELLOW = look('yellow', { gloss: 0.4, tone: 0.4 })
export const GREEN = look('green', { gloss: 0.5 })
export const PURPLE = look('purple', { gloss: 0.5 })
export const GLASS = look('glass', { gloss: 1, tight: 6, tone: 0.6 })
export const GLOW = look('glass', { glow: 4 })
export const GOLD = look('brass', { gloss: 0.9, tight: 14, tone: 0.8 })
export const PAPER = look('sand', { tone: 1.4, mark: (_, y) => (Math.sin(0.9 * y) > 0.8 ? -1.6 : 0) })
export const STONE = look('stone', { mark: (x, y, z) => 0.8 - 1.5 * scatter(x / 9, y / 7, z / 9) })
export const SILVER = look('white', { gloss: 0.9, tight: 10, tone: 0.2 })
export const SUIT = look('yellow', { gloss: 0.3, fill: 0.2 })
export const SCREEN = look('green', { glow: 5.4 })

export const SIDE = WORLD.turn(22).turn(0, -24)
export const FRONT = WORLD.turn(12).turn(0, -18)
