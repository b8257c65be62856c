// A figure is painted cell by cell, and drawn as a few rectangles for each colour.

/** Drawn where the ground point is (0, 0): row -1 stands on the ground, columns run from -40 to 39. */
const SIDE = 80
const LEFT = -40
const TOP = -52

export interface FigureShape {
  readonly colors: readonly string[]
  /** For each colour x, y, w, h of each rectangle, in cells. */
  readonly rects: readonly (readonly number[])[]
}

export class FigureGrid {
  /** All that is painted moves by so many cells. */
  dx = 0
  dy = 0
  private readonly cells: (string | null)[] = Array(SIDE * SIDE).fill(null)

  /** Columns and rows count to the end; null empties them. Cells off the grid are dropped. */
  box(x0: number, x1: number, y0: number, y1: number, color: string | null): void {
    for (let y = y0 + this.dy; y <= y1 + this.dy; y++)
      for (let x = x0 + this.dx; x <= x1 + this.dx; x++)
        if (x >= LEFT && x < LEFT + SIDE && y >= TOP && y < TOP + SIDE) this.cells[(y - TOP) * SIDE + x - LEFT] = color
  }

  cell(x: number, y: number, color: string | null): void {
    this.box(x, x, y, y, color)
  }

  /** Equal runs of cells below each other are one rectangle. */
  shape(isMirrored: boolean): FigureShape {
    const rects = new Map<string, number[]>()
    /** Where the height of a run of the row above stands, by its start, length and colour. */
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
