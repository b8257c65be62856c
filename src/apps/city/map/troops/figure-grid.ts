// A figure is painted cell by cell, and drawn as a few rectangles for each colour.

/** The figure's ground point is (0, 0): row -1 is right above the ground, and columns go from -40 to 39. */
const SIDE = 80
const LEFT = -40
const TOP = -52

export interface FigureShape {
  readonly colors: readonly string[]
  /** For each colour: x, y, w and h of each rectangle, in cells. */
  readonly rects: readonly (readonly number[])[]
}

export class FigureGrid {
  /** Everything is painted this many cells further right (`dx`) and down (`dy`). */
  dx = 0
  dy = 0
  private readonly cells: (string | null)[] = Array(SIDE * SIDE).fill(null)

  /** Paints cells, including the last column and row; null empties them. Cells off the grid are ignored. */
  box(x0: number, x1: number, y0: number, y1: number, color: string | null): void {
    for (let y = y0 + this.dy; y <= y1 + this.dy; y++)
      for (let x = x0 + this.dx; x <= x1 + this.dx; x++)
        if (x >= LEFT && x < LEFT + SIDE && y >= TOP && y < TOP + SIDE) this.cells[(y - TOP) * SIDE + x - LEFT] = color
  }

  cell(x: number, y: number, color: string | null): void {
    this.box(x, x, y, y, color)
  }

  /** Turns the cells into rectangles. Equal runs of cells right below each other become one rectangle. */
  shape(isMirrored: boolean): FigureShape {
    const rects = new Map<string, number[]>()
    /**
     * The rectangles that end in the row above, by their columns and colour. An equal run in this row makes such a
     * rectangle one row taller.
     */
    let above = new Map<string, [list: number[], height: number]>()
    for (let row = 0; row < SIDE; row++) {
      const line = this.cells.slice(row * SIDE, (row + 1) * SIDE)
      if (isMirrored) line.reverse()
      const runs: typeof above = new Map()
      for (let from = 0, to = 0; from < SIDE; from = to) {
        const color = line[from] ?? null
        while (to < SIDE && (line[to] ?? null) === color) to++
        if (color === null) continue
        const list = rects.get(color) ?? []
        rects.set(color, list)
        const key = `${from} ${to} ${color}`
        const run = above.get(key)
        if (run) run[0][run[1]] = (run[0][run[1]] ?? 0) + 1
        else list.push(from + LEFT, row + TOP, to - from, 1)
        runs.set(key, run ?? [list, list.length - 1])
      }
      above = runs
    }
    return { colors: [...rects.keys()], rects: [...rects.values()] }
  }
}
