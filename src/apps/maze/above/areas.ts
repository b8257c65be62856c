// Divides the maze into areas that the view from above shows one at a time. An area is a room, or a stretch of
// passages.
import { cellKey, DIRECTIONS, keyX, keyY } from '../layout/ground/grid.ts'
import type { Maze } from '../layout/types.ts'

/** The first and last cells of an area, in both directions. Both are included. */
export interface Bounds {
  readonly x0: number
  readonly y0: number
  readonly x1: number
  readonly y1: number
}

export interface Area extends Bounds {
  readonly key: string
  /**
   * Set for a stretch of passages, because it doesn't fill a rectangle. `cells` are the passages; `shown` also contains
   * the walls around them.
   */
  readonly stretch?: { readonly cells: ReadonlySet<number>; readonly shown: ReadonlySet<number> }
}

const LONGEST = 800

const areaOf = ({ x0, y0, x1, y1 }: Bounds, stretch?: Area['stretch']): Area => ({
  x0,
  y0,
  x1,
  y1,
  key: [x0, y0, x1, y1].join(),
  ...(stretch && { stretch }),
})

export const isShown = ({ x0, y0, x1, y1, stretch }: Area, gx: number, gy: number): boolean =>
  stretch ? stretch.shown.has(cellKey(gx, gy)) : gx >= x0 && gx <= x1 && gy >= y0 && gy <= y1

/** Whether a cell belongs to the area itself and not to the walls around it. */
export const isInside = ({ x0, y0, x1, y1, stretch }: Area, gx: number, gy: number): boolean =>
  stretch ? stretch.cells.has(cellKey(gx, gy)) : gx > x0 && gx < x1 && gy > y0 && gy < y1

export class Areas {
  private readonly known = new Map<number, Area>()
  private readonly rooms = new Map<number, Area>()

  constructor(private readonly maze: Pick<Maze, 'grid' | 'rooms'>) {}

  at(gx: number, gy: number): Area {
    return this.known.get(cellKey(gx, gy)) ?? this.roomAt(gx, gy) ?? this.spread(gx, gy)
  }

  private roomAt(gx: number, gy: number): Area | null {
    const { wall, district } = this.maze.grid.at(gx, gy)
    const room = wall || !district ? undefined : this.maze.rooms.get(district.height)
    if (!room || !isShown(areaOf(room), gx, gy)) return null
    const known = this.rooms.get(room.d.height) ?? areaOf(room)
    this.rooms.set(room.d.height, known)
    return known
  }

  private spread(gx: number, gy: number): Area {
    const { grid } = this.maze
    const cells = new Set([cellKey(gx, gy)])
    // Continue from the newest cell. This follows a long passage instead of spreading in all directions.
    const open = [cellKey(gx, gy)]
    while (open.length > 0 && cells.size < LONGEST) {
      const key = open.pop() ?? 0
      for (const [dx, dy] of DIRECTIONS) {
        const x = keyX(key) + dx
        const y = keyY(key) + dy
        const next = cellKey(x, y)
        if (cells.has(next) || !grid.isOpen(x, y) || grid.isRoom(x, y)) continue
        cells.add(next)
        open.push(next)
      }
    }
    const shown = new Set<number>()
    const bounds = { x0: gx, y0: gy, x1: gx, y1: gy }
    for (const key of cells) {
      const x = keyX(key)
      const y = keyY(key)
      bounds.x0 = Math.min(bounds.x0, x - 1)
      bounds.y0 = Math.min(bounds.y0, y - 1)
      bounds.x1 = Math.max(bounds.x1, x + 1)
      bounds.y1 = Math.max(bounds.y1, y + 1)
      for (let dy = -1; dy <= 1; dy++) for (let dx = -1; dx <= 1; dx++) shown.add(cellKey(x + dx, y + dy))
    }
    const area = areaOf(bounds, { cells, shown })
    for (const key of cells) this.known.set(key, area)
    return area
  }
}

const SETTLES = 0.14
const LINGERS = 0.6

/**
 * Decides which area the view from above shows. The area stays the same if the player only steps over a threshold and
 * back.
 */
export class Framing {
  area: Area
  /** The area that the player has just left. It is kept while the camera may still show it. */
  before: Area | null = null
  private next: Area | null = null
  private since = 0

  constructor(
    private readonly areas: Areas,
    gx: number,
    gy: number,
  ) {
    this.area = areas.at(gx, gy)
  }

  step(gx: number, gy: number, time: number): void {
    const here = this.areas.at(gx, gy)
    if (this.before && time - this.since > LINGERS) this.before = null
    if (here === this.area) {
      this.next = null
      return
    }
    if (here !== this.next) {
      this.next = here
      this.since = time
      this.before = null
    }
    if (time - this.since <= SETTLES) return
    this.before = this.area
    this.area = here
    this.next = null
    this.since = time
  }
}
