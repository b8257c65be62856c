// The districts around a given one, with their free plots, which a city's player can claim.
import { cellDistrict, districtCell } from '#games/land/cells.ts'
import type { World } from '../../../../world.ts'
import { deedsOf } from '../../land.ts'
import { districtOf } from './survey.ts'

/**
 * Two steps each way make a square of 5 by 5, so at most 25 districts are returned.
 */
const REACH = 2
const offsets = Array.from({ length: 2 * REACH + 1 }, (_, at) => at - REACH)

/** `surveyed` is how many districts the reader has read. Plots in `vykDistrict` cannot be claimed here. */
export function aroundOf(
  world: World,
  height: number,
  me: string | null,
  { surveyed, vykDistrict }: { surveyed: number; vykDistrict: number | null },
) {
  const deeds = deedsOf(world)
  const here = districtCell(height)
  const tip = world.main.tip.height
  const districts = offsets.flatMap((dy) =>
    offsets.flatMap((dx) => {
      // Cells beyond the newest block are left out, so callers must place a district by its dx and
      // dy, not by its position in the list.
      const near = cellDistrict(here.x + dx, here.y + dy)
      if (near > tip) return []
      const { parcels, biome, underwater } = districtOf(world.main, near)
      const plots = Array.from({ length: parcels }, (_, index) => `${near}.${index}`)
      // Runs parallel to the plots: the holder at an index belongs to the plot at that index,
      // which the two filters below rely on.
      const holders = plots.map((plot) => deeds.get(plot)?.founder ?? null)
      const yours = me ? plots.filter((_, at) => holders[at] === me) : []
      const free = near === vykDistrict ? [] : plots.filter((_, at) => holders[at] === null)
      // Plot 0 is the district's seat.
      const [seat] = holders
      return {
        dx,
        dy,
        height: near,
        read: near < surveyed,
        parcels,
        biome,
        underwater,
        vykes: near === vykDistrict,
        founded: holders.filter(Boolean).length,
        mine: yours.length,
        yours,
        freeCount: free.length,
        free,
        seat: seat ? { mine: seat === me, holder: seat } : null,
      }
    }),
  )
  // True as soon as one district in the square is at or past the surveyed count, as happens close
  // to the tip.
  return { districts, unread: districts.some(({ read }) => !read) }
}
