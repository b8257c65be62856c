// Draws walls and doors as they look from above. A wall leans towards the viewer, and is drawn in six bands from its
// top to the floor.
import { TOP_SPRITES } from '#games/pixels/sheets.ts'
import { cellKey, keyX, keyY } from '../layout/ground/grid.ts'
import type { TopCamera } from '../top/state.ts'
import type { Cell, WallStyle } from './cells.ts'

type Pen = CanvasRenderingContext2D
type Face = 'south' | 'north' | 'east' | 'west'

/**
 * What to paint: the keys of the cells, row by row. `at` tells how a cell looks, `isFloor` whether it is visible floor.
 */
export interface Plan extends TopCamera {
  readonly cells: readonly number[]
  readonly at: (gx: number, gy: number) => Cell
  readonly isFloor: (gx: number, gy: number) => boolean
}

const STEPS: Readonly<Record<Face, readonly [dx: number, dy: number]>> = {
  south: [0, 1],
  north: [0, -1],
  east: [1, 0],
  west: [-1, 0],
}
const FACES = ['south', 'north', 'east', 'west'] as const
const CORNERS = [-1, 1].flatMap((dx) => [-1, 1].map((dy) => [dx, dy] as const))
const DARK: Readonly<Record<Face, number>> = { south: 0, north: 0.1, east: 0.16, west: 0.16 }
/** For each part of a wall, the first row of its pixels in the wall's picture, and the row after the last. */
const PARTS = { cap: [0, 15], blocks: [15, 37], base: [37, 55] } as const
type Part = keyof typeof PARTS
const BANDS = ['cap', 'blocks', 'blocks', 'blocks', 'blocks', 'base'] as const
/** The height of each band, compared with the one above it. */
const SHRINKS = 0.8
const STRIPS = 18

/**
 * Returns how far down a part of a wall is drawn. `part` and the result go from 0 at the top of the wall to 1 at the
 * floor.
 */
const depthAt = (part: number): number => (1 - SHRINKS ** (6 * part)) / (1 - SHRINKS ** 6)

interface Run {
  readonly face: Face
  readonly cells: readonly number[]
  /** Whether the wall turns a corner at its beginning and at its end. */
  readonly leans: readonly [boolean, boolean]
}

export function paintWalls(pen: Pen, style: WallStyle, plan: Plan): void {
  const runs = runsOf(plan)
  for (const run of runs) paintRun(pen, style, plan, run)
  for (const { face, cells } of runs)
    for (const key of cells) if (plan.at(keyX(key), keyY(key)).door) paintDoor(pen, plan, face, key)
}

/** Joins neighbouring cells of the same wall, so that they are painted together. */
function runsOf({ cells, at, isFloor }: Plan): Run[] {
  const faces = new Map<number, Face | 'corner' | null>()
  const isWall = (gx: number, gy: number) => {
    const { blocks, door } = at(gx, gy)
    return blocks || door !== null
  }
  const findFace = (gx: number, gy: number): Face | 'corner' | null => {
    if (!isWall(gx, gy)) return null
    const face = FACES.find((name) => isFloor(gx + STEPS[name][0], gy + STEPS[name][1]))
    if (face) return face
    const corner = CORNERS.find(([dx, dy]) => isFloor(gx + dx, gy + dy))
    if (!corner) return null
    const [dx, dy] = corner
    // In a corner of two walls, each wall takes half of the cell. If only one of the walls continues here, it takes the
    // whole cell.
    const hasRow = isWall(gx + dx, gy)
    if (hasRow === isWall(gx, gy + dy)) return 'corner'
    if (hasRow) return dy > 0 ? 'south' : 'north'
    return dx > 0 ? 'east' : 'west'
  }
  const faceOf = (key: number) => {
    const known = faces.get(key)
    if (known !== undefined) return known
    const found = findFace(keyX(key), keyY(key))
    faces.set(key, found)
    return found
  }
  const shown = new Set(cells)
  const used = new Set<number>()
  const runs: Run[] = []
  for (const key of cells) {
    const face = faceOf(key)
    if (!face || face === 'corner' || used.has(key)) continue
    const step = face === 'south' || face === 'north' ? cellKey(1, 0) : 1
    const belongs = (next: number) => shown.has(next) && faceOf(next) === face
    let first = key
    let last = key
    while (belongs(first - step)) first -= step
    while (belongs(last + step)) last += step
    const run = Array.from({ length: (last - first) / step + 1 }, (_, n) => first + n * step)
    for (const one of run) used.add(one)
    const leans = (next: number) => faceOf(next) !== null && faceOf(next) !== face
    runs.push({ face, cells: run, leans: [leans(first - step), leans(last + step)] })
  }
  return runs
}

/**
 * Turns the canvas so that x runs along a wall, and y from the top of the wall (0) to the floor (the size of a cell).
 */
function turnTo(pen: Pen, { ox, oy, tile }: TopCamera, face: Face, first: number, last: number): void {
  const left = ox + (keyX(first) - 0.5) * tile
  const top = oy + (keyY(first) - 0.5) * tile
  const right = ox + (keyX(last) + 0.5) * tile
  const bottom = oy + (keyY(last) + 0.5) * tile
  const [x, y, turn] = {
    south: [left, top, 0] as const,
    north: [right, bottom, Math.PI] as const,
    east: [left, bottom, -Math.PI / 2] as const,
    west: [right, top, Math.PI / 2] as const,
  }[face]
  pen.translate(Math.round(x), Math.round(y))
  pen.rotate(turn)
}

function paintRun(pen: Pen, style: WallStyle, plan: Plan, { face, cells, leans }: Run): void {
  const { tile } = plan
  const first = cells[0] ?? 0
  const last = cells.at(-1) ?? first
  // On walls that face north or east, x runs in the opposite direction to the order of the cells.
  const [startLeans, endLeans] = face === 'south' || face === 'west' ? leans : [leans[1], leans[0]]
  const long = cells.length * tile
  const start = (v: number) => (startLeans ? v - tile : 0)
  const end = (v: number) => (endLeans ? long + tile - v : long)
  pen.save()
  turnTo(pen, plan, face, first, last)
  const deepest = depthAt(1 / 6) * tile
  for (const [band, part] of BANDS.entries()) {
    const top = depthAt(band / 6) * tile
    const foot = depthAt((band + 1) / 6) * tile
    pen.beginPath()
    pen.moveTo(start(top), top)
    pen.lineTo(end(top), top)
    pen.lineTo(end(foot), foot)
    pen.lineTo(start(foot), foot)
    pen.closePath()
    const slice = sliceOf(style, part)
    const pattern = slice && pen.createPattern(slice, 'repeat')
    if (pattern) {
      const tall = (foot - top) / slice.height
      const wide = Math.sqrt((tall * deepest) / 22)
      const shift = band % 2 === 1 ? (slice.width * wide) / 2 : 0
      pattern.setTransform(new DOMMatrix([wide, 0, 0, tall, (startLeans ? -tile : 0) + shift, top]))
      pen.fillStyle = pattern
      pen.fill()
    }
    pen.fillStyle = `rgba(6,4,12,${DARK[face] + 0.05 * band})`
    pen.fill()
  }
  paintLine(pen, 'rgba(255,248,230,0.28)', Math.max(1, 0.014 * tile), start(0.5), 0.5, end(0.5), 0.5)
  paintLine(pen, 'rgba(0,0,0,0.6)', Math.max(1.5, 0.022 * tile), 0, tile, long, tile)
  paintLine(pen, 'rgba(0,0,0,0.42)', Math.max(1, 0.012 * tile), start(0), 0, 0, tile)
  paintLine(pen, 'rgba(0,0,0,0.42)', Math.max(1, 0.012 * tile), end(0), 0, long, tile)
  pen.restore()
}

const slices = new Map<string, HTMLCanvasElement>()

function sliceOf(style: WallStyle, part: Part): HTMLCanvasElement | null {
  const name = `${style} ${part}`
  const known = slices.get(name)
  const picture = known ? null : (TOP_SPRITES.picture(`wall-${style}`) ?? TOP_SPRITES.picture('wall-stone'))
  if (!picture) return known ?? null
  const [from, to] = PARTS[part]
  const slice = document.createElement('canvas')
  slice.width = picture.width
  slice.height = Math.min(to, picture.height) - from
  slice.getContext('2d')?.drawImage(picture, 0, -from)
  slices.set(name, slice)
  return slice
}

function paintLine(pen: Pen, color: string, width: number, x0: number, y0: number, x1: number, y1: number): void {
  pen.strokeStyle = color
  pen.lineWidth = width
  pen.beginPath()
  pen.moveTo(x0, y0)
  pen.lineTo(x1, y1)
  pen.stroke()
}

/** Paints a door in narrow strips, because it leans like its wall and gets narrower towards the floor. */
function paintDoor(pen: Pen, plan: Plan, face: Face, key: number): void {
  const { tile, at } = plan
  const { door, blocks } = at(keyX(key), keyY(key))
  const kind = blocks ? 'door' : 'sill'
  const picture = TOP_SPRITES.picture(`${kind}-${door}`) ?? TOP_SPRITES.picture(`${kind}-wood`)
  if (!picture) return
  pen.save()
  turnTo(pen, plan, face, key, key)
  for (let strip = 0; strip < STRIPS; strip++) {
    const top = depthAt(strip / STRIPS) * tile
    const foot = depthAt((strip + 1) / STRIPS) * tile
    const deep = (top + foot) / 2 / tile
    const wide = Math.round(tile * (1 - 0.3 * deep))
    const place = [(tile - wide) / 2, top, wide, foot - top + 0.6] as const
    const row = (strip * picture.height) / STRIPS
    pen.drawImage(picture, 0, row, picture.width, picture.height / STRIPS, ...place)
    const shade = DARK[face] + 0.3 * deep + (blocks ? 0 : 0.45 * (1 - deep))
    pen.fillStyle = `rgba(6,4,12,${Math.min(0.85, shade)})`
    pen.fillRect(...place)
  }
  const width = Math.max(1, 0.014 * tile)
  paintLine(pen, 'rgba(0,0,0,0.5)', width, 0, 0, 0.15 * tile, tile)
  paintLine(pen, 'rgba(0,0,0,0.5)', width, tile, 0, 0.85 * tile, tile)
  pen.restore()
}
