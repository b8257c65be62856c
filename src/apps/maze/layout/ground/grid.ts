// The grid of cells that a maze is carved into. All cells are rock at first. A cell has the coordinates `gx` (to the
// east) and `gy` (to the south), or one key for both.
import type { MazeCell, MazeRoom } from '../types.ts'

/**
 * The size of the grid in cells, and the coordinates of the cell in its middle. That cell is at (0, 0) in the world.
 */
export const GRID_SIZE = 400
export const GRID_CENTRE = 200
/** The size of a cell in units of the world. */
export const CELL_SIZE = 10
export const WALL_HEIGHT = 9

export const cellKey = (gx: number, gy: number): number => gx * 4096 + gy
export const keyX = (key: number): number => key >> 12
export const keyY = (key: number): number => key & 4095

/** `toCell` returns the cell at a coordinate in the world; `toWorld` returns the coordinate of a cell's middle. */
export const toCell = (at: number): number => Math.floor(at / CELL_SIZE + GRID_CENTRE + 0.5)
export const toWorld = (cell: number): number => (cell - GRID_CENTRE) * CELL_SIZE

/** Returns the middle of a room. The places of skulls are saved relative to it. */
export const roomCentre = ({ x0, y0, x1, y1 }: MazeRoom): { x: number; z: number } => ({
  x: toWorld((x0 + x1) / 2),
  z: toWorld((y0 + y1) / 2),
})

/** The steps to the four neighbours of a cell. Don't change their order: it decides which maze is carved. */
export const DIRECTIONS = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const

const ROCK: MazeCell = { wall: true, lift: 0 }
const OPEN = 1
const ROOM = 2

export class Grid {
  private readonly cells: MazeCell[] = new Array(GRID_SIZE * GRID_SIZE).fill(ROCK)
  /** For each cell: whether it is open, and whether it belongs to a room. */
  private readonly marks = new Uint8Array(GRID_SIZE * GRID_SIZE)

  /** Everything outside the grid is wall. */
  at(gx: number, gy: number): MazeCell {
    return isIn(gx, gy) ? (this.cells[gy * GRID_SIZE + gx] ?? ROCK) : ROCK
  }

  atKey(key: number): MazeCell {
    return this.at(keyX(key), keyY(key))
  }

  put(gx: number, gy: number, cell: MazeCell): void {
    if (!isIn(gx, gy)) return
    const at = gy * GRID_SIZE + gx
    this.cells[at] = cell
    this.marks[at] = ((this.marks[at] ?? 0) & ROOM) | (cell.wall ? 0 : OPEN)
  }

  /** Changes some properties of a cell and keeps the others. */
  mark(gx: number, gy: number, more: Partial<MazeCell>): void {
    this.put(gx, gy, { ...this.at(gx, gy), ...more })
  }

  claim({ x0, y0, x1, y1 }: MazeRoom): void {
    for (let gy = Math.max(0, y0); gy <= Math.min(GRID_SIZE - 1, y1); gy++) {
      const row = gy * GRID_SIZE
      for (let at = row + Math.max(0, x0); at <= row + Math.min(GRID_SIZE - 1, x1); at++)
        this.marks[at] = (this.marks[at] ?? 0) | ROOM
    }
  }

  isOpen(gx: number, gy: number): boolean {
    return isIn(gx, gy) && ((this.marks[gy * GRID_SIZE + gx] ?? 0) & OPEN) !== 0
  }

  /** Whether a cell is part of a room, including the room's walls. */
  isRoom(gx: number, gy: number): boolean {
    return isIn(gx, gy) && ((this.marks[gy * GRID_SIZE + gx] ?? 0) & ROOM) !== 0
  }

  /** Whether a way may be carved here: the cell is not open, not part of a room, and not at the grid's edge. */
  isRock(gx: number, gy: number): boolean {
    return isInner(gx, gy) && this.marks[gy * GRID_SIZE + gx] === 0
  }

  /** Whether the cell touches no open cell except (`fx`, `fy`), from which a new way comes. */
  isAlone(gx: number, gy: number, fx: number, fy: number): boolean {
    for (const [dx, dy] of DIRECTIONS) {
      const nx = gx + dx
      const ny = gy + dy
      if ((nx !== fx || ny !== fy) && this.isOpen(nx, ny)) return false
    }
    return true
  }

  /** Returns the keys of each district's cells. */
  byDistrict(): Map<number, number[]> {
    const found = new Map<number, number[]>()
    for (let at = 0; at < this.cells.length; at++) {
      const height = this.cells[at]?.district?.height
      if (height === undefined) continue
      const key = cellKey(at % GRID_SIZE, Math.floor(at / GRID_SIZE))
      const same = found.get(height)
      if (same) same.push(key)
      else found.set(height, [key])
    }
    return found
  }

  openNeighbours(gx: number, gy: number): MazeCell[] {
    return DIRECTIONS.map(([dx, dy]) => this.at(gx + dx, gy + dy)).filter(({ wall }) => !wall)
  }
}

const isIn = (gx: number, gy: number): boolean => gx >= 0 && gy >= 0 && gx < GRID_SIZE && gy < GRID_SIZE
export const isInner = (gx: number, gy: number): boolean => gx > 0 && gy > 0 && gx < GRID_SIZE - 1 && gy < GRID_SIZE - 1
