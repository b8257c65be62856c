// Places the foes of a district. Everybody meets the same foes in the same cells, but the cells around a player who has
// just come in stay free.
import { hashUnit } from '#common/seeded.ts'
import { cellKey, toWorld } from '../layout/ground/grid.ts'
import {
  corridorFoes,
  districtFoes,
  type FoePlacement,
  gritForHeight,
  isSoldierPlacement,
} from '../layout/rules/foes.ts'
import type { Maze, MazeDistrict, MazeRoom } from '../layout/types.ts'
import type { MazeFoe } from './foe.ts'
import { foeFrame } from './frames.ts'

const LOOKS = ['beard', 'bald', 'gray'] as const
const HEALTH = { soldier: 45, brute: 60 }
/** A corridor with fewer cells than this has no foes. */
const LONG = 3
/** How far from the chosen cell to search for a free one, in cells. */
const RINGS = 3

/** Returns the foes of a district. Places none in the cells of `taken`, and adds the cells of the foes to `taken`. */
export function foesOf(
  { grid, rooms, corridors }: Pick<Maze, 'grid' | 'rooms' | 'corridors'>,
  district: MazeDistrict,
  taken = new Set<number>(),
) {
  const foes: MazeFoe[] = []
  const isFree = (gx: number, gy: number) => !grid.at(gx, gy).wall && !taken.has(cellKey(gx, gy))
  const stand = (placement: FoePlacement, gx: number, gy: number) => {
    taken.add(cellKey(gx, gy))
    foes.push(foeAt(district, placement, gx, gy, grid.at(gx, gy).lift))
  }

  const room = rooms.get(district.height)
  if (room) {
    for (const placement of districtFoes(district)) {
      const cell = freeCell(room, placement, isFree)
      if (cell) stand(placement, ...cell)
    }
  }
  const way = corridors.get(district.height) ?? []
  for (const placement of way.length < LONG ? [] : corridorFoes(district)) {
    const key = way[Math.min(way.length - 1, Math.floor(placement.u * way.length))] ?? 0
    if (isFree(key >> 12, key & 4095)) stand(placement, key >> 12, key & 4095)
  }
  return foes
}

/**
 * Returns the cell that was chosen for a foe, or a free one near it; null if there is none. The cell where players
 * start is never used.
 */
function freeCell(
  { x0, y0, x1, y1, ox, oy }: MazeRoom,
  { u, v }: FoePlacement,
  isFree: (gx: number, gy: number) => boolean,
): [number, number] | null {
  const wide = x1 - x0 - 1
  const deep = y1 - y0 - 1
  if (wide < 1 || deep < 1) return null
  const gx = x0 + 1 + Math.min(wide - 1, Math.floor(u * wide))
  const gy = y0 + 1 + Math.min(deep - 1, Math.floor(v * deep))
  for (let ring = 0; ring <= RINGS; ring++) {
    for (let y = gy - ring; y <= gy + ring; y++) {
      for (let x = gx - ring; x <= gx + ring; x++) {
        if (Math.max(Math.abs(x - gx), Math.abs(y - gy)) !== ring) continue
        const isInside = x > x0 && x < x1 && y > y0 && y < y1
        if (isInside && (x !== ox || y !== oy) && isFree(x, y)) return [x, y]
      }
    }
  }
  return null
}

function foeAt(district: MazeDistrict, placement: FoePlacement, gx: number, gy: number, floor: number): MazeFoe {
  const { hash = '', height } = district
  const draw = (what: string) => hashUnit(hash, `${placement.id}/${what}`)
  const who = LOOKS[Math.min(2, Math.floor(draw('who') * 3))] ?? 'beard'
  const kind = isSoldierPlacement(district, placement) ? 'soldier' : 'brute'
  const grit = gritForHeight(height)
  const max = Math.round(HEALTH[kind] * grit.health)
  const home = { x: toWorld(gx), z: toWorld(gy), floor }
  return {
    id: placement.id,
    height,
    who,
    kind,
    grit,
    max,
    isOther: draw('alt') < 0.5,
    health: max,
    home,
    ...home,
    state: 'idle',
    t: 0,
    isAwake: false,
    seesPlayer: false,
    looksIn: draw('look') * 0.3,
    next: 0,
    isEnraged: false,
    roars: 0,
    hurt: 0,
    muzzle: 0,
    shots: 0,
    carries: null,
    liftsIn: 1.5,
    throwing: 0,
    lasersIn: 1.6,
    flare: 0,
    eyesGlow: false,
    burning: 0,
    blind: 0,
    isCharred: false,
    around: null,
    panic: { angle: 0, left: 0 },
    slide: { x: 0, z: 0, left: 0 },
    bledAt: -1,
    criedAt: -1,
    frame: foeFrame(who, 'walk', 1),
    isMirrored: false,
  }
}
