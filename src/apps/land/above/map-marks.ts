// Chooses the colours that are laid over the land seen from above. They show who holds a district, and where plots are
// for sale.
import type { Facts } from '../data/facts.ts'
import { COLORS } from '../map/colors.ts'
import { type Rgb, rgbOf } from '../map/ground/ink.ts'
import { colorsOf } from '../map/ground/paint-grid.ts'
import type { Mark } from './cell-textures.ts'

const [SALE, MINE, HELD] = [COLORS.sale, COLORS.mine, COLORS.held].map(rgbOf) as [Rgb, Rgb, Rgb]

/**
 * Returns one mark at most for each district. It shows the first of these that the district has: plots for sale, the
 * user's own plots, a nation's land, plots founded by others.
 */
export function mapMarks({ layers, sales, founded, realms, store }: Facts): Mark[] {
  const marks = new Map<number, Mark>()
  const add = (height: number, [red, green, blue]: Rgb, strength: number) => {
    if (!marks.has(height)) marks.set(height, [height, red, green, blue, strength])
  }
  if (layers.land) {
    for (const height of sales.keys()) add(height, SALE, 0.85)
    for (const height of founded.own) add(height, MINE, 0.62)
  }
  if (layers.world) {
    const nations = colorsOf(realms)
    for (const [height, nation] of realms.seats) add(height, nations[nation] ?? HELD, 0.62)
    for (const [height, [most]] of realms.lands)
      if (most) add(height, nations[most.nation] ?? HELD, Math.min(0.55, 0.42 + 0.02 * most.plots))
  }
  if (layers.land)
    founded.founded.forEach((held, height) => {
      const parcels = store.parcels[height] || Number.POSITIVE_INFINITY
      if (held > 0) add(height, HELD, held >= parcels ? 0.56 : 0.42)
    })
  return [...marks.values()]
}
