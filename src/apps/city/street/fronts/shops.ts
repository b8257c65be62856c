// The front of a shop: windows and a door, under a sign and often an awning.
import { hexRgb, type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { block, board, door, GLASS, LAMP, oneOf, SIGNS, type Wall } from './wall.ts'

const SHOP_BLUE = hexRgb('#4287f5')

export function shop(wall: Wall): void {
  const { long, high, hash } = wall
  const from = 0.35
  const to = long - 0.35
  // Small shops are blue, like their zone on the map.
  const sign = wall.isLow ? SHOP_BLUE : oneOf(SIGNS, hash >>> 3)
  const top = Math.min(2.3, high - 0.7)
  board(wall, [from - 0.15, to + 0.15, 0, top + 0.2, 0.06], shadeRgb(sign, 0.8), 'boards')
  const bays = Math.max(3, Math.round((to - from) / 2))
  const bay = (to - from) / bays
  const entrance = 1 + (hash % (bays - 2))
  for (let k = 0; k < bays; k++) {
    const left = from + k * bay
    if (k === entrance) {
      door(wall, left + bay / 2, Math.min(1.2, bay - 0.4), top - 0.1, 0.08)
      continue
    }
    const isLit = ((hash >>> k) & 3) !== 0
    board(wall, [left + 0.08, left + bay - 0.08, 0.5, top, 0.08], isLit ? LAMP : GLASS, 'window', isLit)
  }
  block(wall, [from - 0.15, top + 0.1, 0], [to + 0.15, top + 0.7, 0.25], sign)
  if (hash % 3 || wall.isLow) awning(wall, [from, to], top + 0.08, sign)
}

/** A striped awning over the windows and the door. */
function awning({ builder, at, worn }: Wall, [from, to]: readonly [number, number], high: number, colour: Rgb): void {
  const stripes = Math.max(4, Math.round((to - from) / 0.7))
  const wide = (to - from) / stripes
  builder.surface = 'plain'
  for (let k = 0; k < stripes; k++) {
    const a = from + k * wide
    const b = from + (k + 1) * wide
    const corners = [at(a, high - 0.5, 1.15), at(b, high - 0.5, 1.15), at(b, high, 0.2), at(a, high, 0.2)] as const
    builder.quad('solid', ...corners, worn(k % 2 ? [240, 234, 220] : colour))
  }
}
