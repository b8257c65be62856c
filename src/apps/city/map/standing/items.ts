// Buildings, and the trees, rocks and poles that cover part of what is behind them, in the order to draw them: the
// furthest back comes first.
import type { Footprint } from '../../sim/grid.ts'
import { CITY_CELLS, CITY_W, TERRAIN_OPEN, TERRAIN_WATER } from '../../sim/rules/map.ts'
import type { CityBuilding } from '../../sim/state.ts'
import { type Land, objectsAt } from '../ground/tile-pictures.ts'
import { HALF_H, HALF_W, onMap } from '../projection.ts'
import { buildingLook } from '../sprites/buildings.ts'
import { type IsoSprite, spriteAnchor } from '../sprites/sprite.ts'

export interface StandingItem {
  readonly sp: IsoSprite
  /** The building in the picture; undefined for trees, rocks and poles. */
  readonly b?: CityBuilding
  readonly foot: Footprint
  /** The picture's place and size, in map pixels. */
  readonly left: number
  readonly top: number
  readonly w: number
  readonly h: number
  readonly depth: number
  /** The copy of the picture that was drawn most recently, and its scale. */
  copy?: IsoSprite
  scale?: number
}

const itemDepth = (x: number, y: number, w: number, h: number): number => x + y + (w + h) / 2

/**
 * 1 on tiles whose trees, rocks or poles cover part of a building or road behind them. These are drawn among the
 * buildings, all others as part of the ground.
 */
export function liveSet(land: Land): Uint8Array {
  const { terrain, wire, bld, road } = land.sim
  const live = new Uint8Array(CITY_CELLS)
  for (let cell = 0; cell < CITY_CELLS; cell++) {
    const ground = terrain[cell] ?? 0
    if (!wire[cell] && (ground === TERRAIN_OPEN || ground === TERRAIN_WATER)) continue
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    const objects = objectsAt(land, x, y)
    const left = Math.min(...objects.map((object) => object.left))
    const top = Math.min(...objects.map((object) => object.top))
    const right = Math.max(...objects.map((object) => object.left + object.sp.w))
    if (isAnyBehind(x, y, left, top, right, (behind) => bld[behind] !== 0 || road[behind] === 1)) live[cell] = 1
  }
  return live
}

/** Whether a picture on a tile covers part of a tile behind it that passes the test `counts`. */
function isAnyBehind(
  x: number,
  y: number,
  left: number,
  top: number,
  right: number,
  counts: (cell: number) => boolean,
) {
  const last = Math.ceil(right / HALF_W)
  for (let sum = Math.max(0, Math.floor(top / HALF_H) - 1); sum <= x + y; sum++)
    for (let across = Math.floor(left / HALF_W); across <= last; across++) {
      if ((sum + across) % 2) continue
      const u = (sum + across) / 2
      const v = (sum - across) / 2
      if (u <= x && v <= y && (u !== x || v !== y) && onMap(u, v) && counts(v * CITY_W + u)) return true
    }
  return false
}

export function standingItems(land: Land, live: Uint8Array): StandingItem[] {
  const { buildings, era, tick } = land.sim
  const items: StandingItem[] = buildings.map((b) => {
    const { x, y, w, h } = b
    const sp = buildingLook(b, era, tick)
    const at = spriteAnchor(sp, x, y, w, h)
    return { sp, b, foot: b, left: at.x, top: at.y, w: sp.w, h: sp.h, depth: itemDepth(x, y, w, h) }
  })
  for (let cell = 0; cell < CITY_CELLS; cell++) {
    if (!live[cell]) continue
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    const foot = { x, y, w: 1, h: 1 }
    for (const [place, { sp, left, top }] of objectsAt(land, x, y).entries())
      items.push({ sp, foot, left, top, w: sp.w, h: sp.h, depth: itemDepth(x, y, 1, 1) + 0.001 * place })
  }
  items.sort((a, b) => a.depth - b.depth || a.left - b.left)
  for (const item of items.filter(({ b }) => b && b.w !== b.h)) reorderWideItem(items, item)
  return items
}

type Placed = Pick<StandingItem, 'foot' | 'left' | 'top' | 'w' | 'h'>

const overlap = (a: Placed, b: Placed) =>
  a.left < b.left + b.w && b.left < a.left + a.w && a.top < b.top + b.h && b.top < a.top + a.h

/**
 * Moves an oblong building to its right place in the drawing order. Sorted by its middle, it can come too early or too
 * late.
 */
export function reorderWideItem<Item extends Placed>(items: Item[], item: Item): void {
  const { x, y, w, h } = item.foot
  const from = items.indexOf(item)
  let after = -1
  let before = items.length
  for (const [at, other] of items.entries()) {
    if (other === item || !overlap(other, item)) continue
    const { foot } = other
    if (foot.x + foot.w <= x || foot.y + foot.h <= y) after = at
    else if ((foot.x >= x + w || foot.y >= y + h) && before === items.length) before = at
  }
  const to = after > from ? after : Math.min(before, from)
  if (to === from) return
  items.splice(from, 1)
  items.splice(to, 0, item)
}
