// Draws floors, walls and doors from above, on a canvas that moves with the camera. This canvas is painted again when a
// door opens or shuts, when the camera shows something new, and while pictures load. Pools and the glow of secret walls
// are painted in each frame.
import { cellKey, keyX, keyY } from '../layout/ground/grid.ts'
import type { TopCamera } from '../top/state.ts'
import type { MazeWorld } from '../world.ts'
import { type Area, type Bounds, isInside, isShown } from './areas.ts'
import type { Seen } from './camera.ts'
import { type Cell, cellOf, type WallStyle } from './cells.ts'
import { fillWith } from './tiles.ts'
import { type Plan, paintWalls } from './walls.ts'

type Pen = CanvasRenderingContext2D

/**
 * How many cells to paint beyond the view, so that the view can scroll for a while before the canvas is painted again.
 */
const MARGIN = 3
const STREAMS = { lava: 3, water: 6 }
const PLANK = '#7d5a38'

interface GroundView {
  readonly areas: readonly Area[]
  readonly style: WallStyle
  readonly camera: Seen
  /** A number that changes whenever a door opens or shuts. */
  readonly doors: number
  readonly sharpness: number
}

const covers = (a: Bounds, b: Bounds): boolean => a.x0 <= b.x0 && a.y0 <= b.y0 && a.x1 >= b.x1 && a.y1 >= b.y1

/** Clears all of a canvas. If the canvas is new, this makes the browser look for memory, which takes long. */
export function wipe(pen: Pen): void {
  pen.setTransform(1, 0, 0, 1, 0, 0)
  pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height)
}

export class Ground {
  private readonly canvas = document.createElement('canvas')
  private key = ''
  private painted: Bounds = { x0: 0, y0: 0, x1: -1, y1: -1 }
  private tile = 1
  /** The size of the painted part of the canvas, in its own pixels. */
  private size = { width: 0, height: 0 }
  private pools: readonly number[] = []
  private secrets: readonly number[] = []
  private at: (gx: number, gy: number) => Cell = () => cellOf(this.world, 0, 0)

  constructor(private readonly world: Pick<MazeWorld, 'maze' | 'ground'>) {}

  /**
   * Returns whether the canvas had to grow for this view. That takes as long as painting, so leave the painting to the
   * next frame. The canvas never gets smaller.
   */
  grow(view: GroundView): boolean {
    const { canvas } = this
    const { width, height } = sizeOf(view)
    if (this.shows(view) || (canvas.width >= width && canvas.height >= height)) return false
    canvas.width = Math.max(canvas.width, width)
    canvas.height = Math.max(canvas.height, height)
    const pen = canvas.getContext('2d')
    if (pen) wipe(pen)
    this.key = ''
    return true
  }

  /** Call `grow` first. `time` in seconds. */
  paint(pen: Pen, view: GroundView, time: number): void {
    const { camera, sharpness } = view
    if (!this.shows(view)) this.key = this.repaint(view) ? keyOf(view) : ''
    const { x0, y0 } = this.painted
    const { width, height } = this.size
    const { ox, oy, tile } = camera
    const scale = tile / this.tile / sharpness
    const sharp = (at: number) => Math.round(at * sharpness) / sharpness
    const left = sharp(ox + (x0 - 0.5) * tile)
    const top = sharp(oy + (y0 - 0.5) * tile)
    pen.drawImage(this.canvas, 0, 0, width, height, left, top, width * scale, height * scale)
    for (const pool of this.pools) paintPool(pen, camera, this.at, pool, time)
  }

  /** Highlights the walls that people can walk through, for players with goggles. */
  paintSecrets(pen: Pen, camera: TopCamera, time: number): void {
    pen.fillStyle = `rgba(180,255,176,${0.22 + 0.08 * Math.sin(3 * time)})`
    for (const key of this.secrets) pen.fillRect(...squareOf(camera, key))
  }

  private shows(view: GroundView): boolean {
    return this.key === keyOf(view) && covers(this.painted, within(view.camera.cells, view.areas))
  }

  /** Returns false while pictures are still loading. */
  private repaint(view: GroundView): boolean {
    const { areas, style, camera, sharpness } = view
    const tile = camera.goal
    const pen = this.canvas.getContext('2d')
    if (!pen) return false
    this.painted = boundsOf(view)
    this.size = sizeOf(view)
    this.tile = tile
    const { x0, y0, x1, y1 } = this.painted
    wipe(pen)
    pen.save()
    // Without the clip, some pixels of the walls would look different on a larger canvas.
    pen.beginPath()
    pen.rect(0, 0, this.size.width, this.size.height)
    pen.clip()
    pen.scale(sharpness, sharpness)
    pen.imageSmoothingEnabled = false

    const known = new Map<number, Cell>()
    const at = (gx: number, gy: number) => {
      const key = cellKey(gx, gy)
      const cell = known.get(key) ?? cellOf(this.world, gx, gy)
      known.set(key, cell)
      return cell
    }
    this.at = at
    const cells: number[] = []
    for (let gy = y0; gy <= y1; gy++)
      for (let gx = x0; gx <= x1; gx++) if (areas.some((area) => isShown(area, gx, gy))) cells.push(cellKey(gx, gy))
    const isFloor = (gx: number, gy: number) =>
      !at(gx, gy).blocks && !at(gx, gy).door && areas.some((area) => isInside(area, gx, gy))
    const plan: Plan = { cells, at, isFloor, tile, ox: (0.5 - x0) * tile, oy: (0.5 - y0) * tile }

    const cellAt = (key: number) => at(keyX(key), keyY(key))
    this.pools = cells.filter((key) => cellAt(key).pool)
    this.secrets = cells.filter((key) => cellAt(key).isSecret)
    const isWhole = paintFloors(pen, plan)
    for (const key of cells) if (!cellAt(key).blocks) paintShadows(pen, plan, at, key)
    paintWalls(pen, style, plan)
    pen.restore()
    return isWhole
  }
}

const wider = ({ x0, y0, x1, y1 }: Bounds): Bounds => ({
  x0: x0 - MARGIN,
  y0: y0 - MARGIN,
  x1: x1 + MARGIN,
  y1: y1 + MARGIN,
})

/** Returns the part of `seen` that lies in the smallest rectangle around all `areas`. */
const within = (seen: Bounds, areas: readonly Area[]): Bounds => ({
  x0: Math.max(seen.x0, Math.min(...areas.map(({ x0 }) => x0))),
  y0: Math.max(seen.y0, Math.min(...areas.map(({ y0 }) => y0))),
  x1: Math.min(seen.x1, Math.max(...areas.map(({ x1 }) => x1))),
  y1: Math.min(seen.y1, Math.max(...areas.map(({ y1 }) => y1))),
})

const keyOf = ({ areas, style, camera, doors, sharpness }: GroundView): string =>
  [style, doors, camera.goal, sharpness, ...areas.map((area) => area.key)].join()

/** The cells to paint for a view. */
const boundsOf = ({ areas, camera }: GroundView): Bounds => within(wider(camera.cells), areas)

/** The size of these cells on the canvas, in its own pixels. */
function sizeOf(view: GroundView): { width: number; height: number } {
  const { x0, y0, x1, y1 } = boundsOf(view)
  const pixels = (cells: number) => Math.max(1, Math.ceil(cells * view.camera.goal * view.sharpness))
  return { width: pixels(x1 - x0 + 1), height: pixels(y1 - y0 + 1) }
}

/** The square that a cell fills on the canvas. Its edges lie on whole pixels, so that there are no seams. */
function squareOf({ ox, oy, tile }: TopCamera, key: number): [x: number, y: number, width: number, height: number] {
  const left = Math.round(ox + (keyX(key) - 0.5) * tile)
  const top = Math.round(oy + (keyY(key) - 0.5) * tile)
  const right = Math.round(ox + (keyX(key) + 0.5) * tile)
  const foot = Math.round(oy + (keyY(key) + 0.5) * tile)
  return [left, top, right - left, foot - top]
}

/** Returns false while a picture is missing. */
function paintFloors(pen: Pen, plan: Plan): boolean {
  const floors = new Map<string, number[]>()
  for (const key of plan.cells) {
    const { blocks, floor } = plan.at(keyX(key), keyY(key))
    if (!blocks) floors.set(floor, [...(floors.get(floor) ?? []), key])
  }
  let isWhole = true
  for (const [floor, keys] of floors) {
    if (fillWith(pen, floor, plan)) for (const key of keys) pen.fillRect(...squareOf(plan, key))
    else isWhole = false
  }
  return isWhole
}

/** Paints the shadows of the walls to the north, west and east. */
function paintShadows(pen: Pen, camera: TopCamera, at: Plan['at'], key: number): void {
  const gx = keyX(key)
  const gy = keyY(key)
  const [x, y, w, h] = squareOf(camera, key)
  const shade = (
    strength: number,
    line: readonly [number, number, number, number],
    ...part: Parameters<Pen['fillRect']>
  ) => {
    const soft = pen.createLinearGradient(...line)
    soft.addColorStop(0, `rgba(0,0,0,${strength})`)
    soft.addColorStop(1, 'rgba(0,0,0,0)')
    pen.fillStyle = soft
    pen.fillRect(...part)
  }
  if (at(gx, gy - 1).blocks) shade(0.5, [0, y, 0, y + 0.42 * h], x, y, w, 0.42 * h)
  if (at(gx - 1, gy).blocks) shade(0.32, [x, 0, x + 0.22 * w, 0], x, y, 0.22 * w, h)
  if (at(gx + 1, gy).blocks) shade(0.2, [x + w, 0, x + 0.86 * w, 0], x + 0.86 * w, y, 0.14 * w, h)
}

function paintPool(pen: Pen, camera: TopCamera, at: Plan['at'], key: number, time: number): void {
  const { pool, plank } = at(keyX(key), keyY(key))
  const [x, y, w, h] = squareOf(camera, key)
  if (pool === 'lava' || pool === 'water') {
    // The picture of the liquid repeats after four cells.
    if (fillWith(pen, `pool-${pool}`, camera, (time * STREAMS[pool]) % (4 * camera.tile))) pen.fillRect(x, y, w, h)
  } else {
    pen.fillStyle = '#07050c'
    pen.fillRect(x, y, w, h)
  }
  paintShadows(pen, camera, at, key)
  if (!plank) return
  const [wide, long] = plank === 'across' ? [w, 0.4 * h] : [0.4 * w, h]
  pen.fillStyle = PLANK
  pen.fillRect(x + (w - wide) / 2, y + (h - long) / 2, wide, long)
  pen.fillStyle = 'rgba(0,0,0,0.35)'
  for (let board = 1; board < 4; board++) {
    if (plank === 'across') pen.fillRect(x + (board * w) / 4, y + (h - long) / 2, 1, long)
    else pen.fillRect(x + (w - wide) / 2, y + (board * h) / 4, wide, 1)
  }
}
