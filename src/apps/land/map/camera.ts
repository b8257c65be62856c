// The part of the land that the map shows: all surveyed land ("world"), or a place from closer up ("region").
import { cellDistrict, districtRing, FINE_CELL, sectorSize } from '#games/land/cells.ts'

export interface MapSize {
  readonly width: number
  readonly height: number
}

/** The size until the map is measured. */
export const DEFAULT_MAP_SIZE: MapSize = { width: 760, height: 560 }
/** The map's width below which an open panel covers the land. */
export const NARROW = 760
const MAX_CELL = 44
const FIRST_ZOOM = 18

/** The part of the land that the user has chosen. `cameraOf` turns this into what is drawn. */
export interface View {
  readonly mode: 'world' | 'region'
  /** The cell in the middle of a region. */
  readonly x: number
  readonly y: number
  /** How many pixels a district takes in a region. */
  readonly zoom: number
  /** The zoom before it was rounded. It is kept so that small steps of the mouse wheel add up. */
  readonly wanted: number
}
/** The land around district 0, close enough to see nations and shores. */
export const FIRST_VIEW: View = { mode: 'region', x: 0, y: 0, zoom: FIRST_ZOOM, wanted: FIRST_ZOOM }

export interface Camera {
  /** How many pixels a district takes. */
  readonly cell: number
  /** The point of the land in the middle of the map. */
  readonly cx: number
  readonly cy: number
  /** The width of a drawn square in districts. From far away, a square stands for several districts. */
  readonly sector: number
}

export interface Point {
  readonly x: number
  readonly y: number
}

/** How many pixels a district takes when all surveyed land is in view. */
export function worldCell(surveyed: number, { width, height }: MapSize): number {
  const ring = Math.max(1, districtRing(Math.max(1, surveyed - 1)))
  const cell = Math.min(width, height - 20) / (2 * ring + 1)
  return cell >= FINE_CELL ? Math.floor(cell) : cell
}

export function cameraOf({ mode, x, y, zoom }: View, world: number): Camera {
  // If all of the land fits on the map at this zoom, show it as a whole.
  if (mode === 'world' || zoom <= world) return { cell: world, cx: 0.5, cy: 0.5, sector: sectorSize(world) }
  return { cell: zoom, cx: x + 0.5, cy: y + 0.5, sector: sectorSize(zoom) }
}

export const toScreen = ({ cell, cx, cy }: Camera, { width, height }: MapSize, x: number, y: number): Point => ({
  x: width / 2 + (x - cx) * cell,
  y: height / 2 + (y - cy) * cell,
})

export const toWorld = ({ cell, cx, cy }: Camera, { width, height }: MapSize, at: Point): Point => ({
  x: (at.x - width / 2) / cell + cx,
  y: (at.y - height / 2) / cell + cy,
})

export function districtAt(camera: Camera, size: MapSize, at: Point): number {
  const { x, y } = toWorld(camera, size, at)
  return cellDistrict(Math.floor(x), Math.floor(y))
}

/** How to move and scale a drawn picture so that it fits another view of the land. */
interface Shift extends Point {
  readonly scale: number
}

export function shiftOf(from: Camera, to: Camera, size: MapSize): Shift {
  const { x, y } = toScreen(to, size, from.cx - size.width / 2 / from.cell, from.cy - size.height / 2 / from.cell)
  return { x, y, scale: to.cell / from.cell }
}

export const isSameCamera = (one: Camera, other: Camera): boolean =>
  one.cell === other.cell && one.cx === other.cx && one.cy === other.cy

/** Whether a picture that was moved and scaled still covers most of the map, at about its own size. */
export function isNear({ x, y, scale }: Shift, { width, height }: MapSize): boolean {
  const most = Math.min(width, height) / 4
  const right = x + width * scale
  const bottom = y + height * scale
  return scale > 0.7 && scale < 1.4 && Math.max(x, y, width - right, height - bottom) < most
}

const drawnCell = (zoom: number): number => (zoom >= FINE_CELL ? Math.round(zoom) : zoom)

interface Zoom {
  readonly view: View
  readonly size: MapSize
  readonly world: number
  readonly wanted: number
  /** The point on the map to zoom in on. */
  readonly at: Point
  /** The place on the land that should end up at `at`. If missing, the land at this point stays in place. */
  readonly keep?: Point
}

export function zoomed({ view, size, world, wanted, at, keep }: Zoom): View {
  const point = keep ?? toWorld(cameraOf(view, world), size, at)
  const zoom = Math.max(world, Math.min(MAX_CELL, wanted))
  if (zoom <= world) return { ...view, mode: 'world', wanted: zoom }
  const cell = drawnCell(zoom)
  return {
    mode: 'region',
    x: point.x - (at.x - size.width / 2) / cell - 0.5,
    y: point.y - (at.y - size.height / 2) / cell - 0.5,
    zoom: cell,
    wanted: zoom,
  }
}

/**
 * Returns the zoom from which the next step of the mouse wheel starts. This is the zoom before rounding, unless the map
 * is now drawn at a different one, for example because it shows the whole world.
 */
export function wheelBase({ wanted }: View, { cell }: Camera): number {
  return Math.abs(drawnCell(wanted) - cell) < 1e-6 ? wanted : cell
}

const WHEEL_LINE = 16
const WHEEL_SPEED = 0.0022

/** Returns the factor by which a step of the mouse wheel zooms in. */
export function wheelFactor({ deltaY, deltaMode }: Pick<WheelEvent, 'deltaY' | 'deltaMode'>, height: number): number {
  const pixels = [1, WHEEL_LINE, height][deltaMode] ?? 1
  return Math.exp(-deltaY * pixels * WHEEL_SPEED)
}

/** The region around a cell, at a given zoom. */
export const around = ({ x, y }: Point, zoom: number): View => ({
  mode: 'region',
  x,
  y,
  wanted: zoom,
  zoom: drawnCell(zoom),
})

/** Returns the innermost and outermost ring of districts that the map shows. Rings are counted from district 0. */
export function ringsInSight(camera: Camera, size: MapSize): readonly [first: number, last: number] {
  const from = toWorld(camera, size, { x: 0, y: 0 })
  const to = toWorld(camera, size, { x: size.width, y: size.height })
  const reach = (a: number, b: number) => Math.max(Math.abs(Math.floor(a)), Math.abs(Math.floor(b)))
  const nearest = (a: number, b: number) =>
    a <= 1 && b >= 0 ? 0 : Math.min(Math.abs(Math.floor(a)), Math.abs(Math.floor(b)))
  return [Math.max(nearest(from.x, to.x), nearest(from.y, to.y)), Math.max(reach(from.x, to.x), reach(from.y, to.y))]
}
