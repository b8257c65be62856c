// A tile of road: dirt with ruts, bricks, or lanes with lines. It joins the roads on the tiles around it.
import { shadeFootprint } from '../../map/sprites/canvas.ts'
import { type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { ROAD_SURFACES, type RoadStyle, type RoadSurface } from '../palettes.ts'
import { grain } from './ground.ts'

const [NORTH, EAST, SOUTH, WEST] = [1, 2, 4, 8] as const
const KERB = 0.07

const isStyle = (style: string): style is RoadStyle => Object.hasOwn(ROAD_SURFACES, style)

/**
 * Whether a place lies on the road: in the middle square of the tile, or between that square and a side where the road
 * continues.
 */
function isOnRoad(u: number, v: number, mask: number, half: number): boolean {
  const across = Math.abs(u - 0.5) <= half
  const down = Math.abs(v - 0.5) <= half
  if (across && down) return true
  if (across) return (mask & (v < 0.5 ? NORTH : SOUTH)) !== 0
  return down && (mask & (u > 0.5 ? EAST : WEST)) !== 0
}

/** Which way the road on a tile runs; null for corners, crossings and lone squares. */
function runOf(mask: number): 'u' | 'v' | null {
  if (!mask) return null
  return mask & (EAST | WEST) ? (mask & (NORTH | SOUTH) ? null : 'u') : 'v'
}

interface Place {
  along: number
  across: number
  px: number
  py: number
}

const rest = (value: number) => value - Math.floor(value)

const dirt = ({ road, line }: RoadSurface, { across, px, py }: Place, runs: boolean): Rgb => {
  if (runs && (Math.abs(across - 0.38) < 0.035 || Math.abs(across - 0.62) < 0.035)) return line
  return grain(px, py, 11) < 12 ? shadeRgb(road, 0.86) : road
}

const bricks = ({ road, line }: RoadSurface, { along, across }: Place): Rgb => {
  const row = Math.floor(along * 14)
  return rest(along * 14) < 0.2 || rest(across * 7 + (row % 2) / 2) < 0.12 ? line : road
}

const lanes = ({ road, line, mark }: RoadSurface, { along, across, px, py }: Place, runs: boolean, ends: boolean) => {
  const dashes = !ends || Math.abs(along - 0.5) > 0.3
  if (runs && dashes && Math.abs(across - 0.5) < 0.03 && rest(along * 4) < 0.55) return line
  if (runs && mark && Math.abs(Math.abs(across - 0.5) - 0.26) < 0.02) return mark
  return grain(px, py, 13) < 6 ? shadeRgb(road, 0.86) : road
}

/** `mask` has the sides where the road continues. */
export function roadTile(style: string, mask: number): HTMLCanvasElement {
  const name = isStyle(style) ? style : 'dirt'
  const surface: RoadSurface = ROAD_SURFACES[name]
  const half = name === 'dirt' ? 0.33 : 0.3
  const run = runOf(mask)
  const ends = mask !== (NORTH | SOUTH) && mask !== (EAST | WEST)
  return shadeFootprint(1, 1, 0, (u, v, px, py) => {
    if (!isOnRoad(u, v, mask, half)) return name !== 'dirt' && isOnRoad(u, v, mask, half + KERB) ? surface.edge : null
    const place = run === 'v' ? { along: v, across: u, px, py } : { along: u, across: v, px, py }
    if (name === 'dirt') return dirt(surface, place, run !== null)
    return name === 'brick' ? bricks(surface, place) : lanes(surface, place, run !== null, ends)
  })
}
