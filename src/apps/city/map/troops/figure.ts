// Troops as tiny figures that need no picture: painted once for each look, then drawn as rectangles.
import { clampEra, type Era } from '../../sim/rules/calendar.ts'
import { TROOP_KINDS, type TroopKind } from '../../sim/rules/troops.ts'
import type { Team } from './figure-colors.ts'
import { FigureGrid, type FigureShape } from './figure-grid.ts'
import { paintSoldier } from './soldiers.ts'
import { paintVehicle } from './vehicles.ts'

const POSES = ['idle', 'walk', 'attack', 'fall'] as const
type Pose = (typeof POSES)[number]

export interface TroopFigure {
  /** Where the figure stands on the canvas. */
  x: number
  y: number
  /** The figure's size: 22 draws each of its cells one pixel wide, 44 two pixels. */
  T: number
  era: number
  kind: TroopKind
  /** 0 raids, 1 defends. */
  team: number
  /** The way the figure faces: 0 towards the viewer (down-left), 1 left, 2 away, 3 right. */
  dir: number
  pose: Pose
  frame: number
  /** The troop's id, which decides what its face looks like. */
  seed?: number
  alpha?: number
}

/** Everything that decides what a figure looks like. */
export interface FigureLook {
  readonly era: Era
  readonly kind: TroopKind
  readonly team: Team
  /** 3 also stands for a figure that faces left: it is painted facing right, then mirrored. */
  readonly facing: 0 | 2 | 3
  readonly pose: Pose
  readonly frame: number
  /** Made from the troop's id. Decides the figure's skin and hair. */
  readonly bits: number
}

/** Scrambles a number into an unsigned one, so that the troops' looks don't follow the order of their ids. */
export function lookHash(n: number): number {
  let h = Math.imul(n, 2654435761)
  h = Math.imul(h ^ (h >>> 15), 2246822507)
  h = Math.imul(h ^ (h >>> 13), 3266489909)
  return (h ^ (h >>> 16)) >>> 0
}

const CELL = 22
/** How many pixels wide a figure's cells are drawn. */
export const figureScale = (tile: number): number => Math.max(1, Math.round(tile / CELL) || 1)

function frameOf(pose: Pose, asked: number, isVehicle: boolean): number {
  const frame = Math.floor(asked) || 0
  if (pose === 'idle') return isVehicle ? 0 : frame & 1
  if (pose === 'walk') return frame & 3
  if (pose === 'attack') return Math.max(0, Math.min(2, frame))
  return frame < 2 ? Math.max(0, frame) : 2 + (isVehicle ? frame & 1 : 0)
}

const shapes = new Map<number, FigureShape>()

export function figureShape(figure: Omit<TroopFigure, 'x' | 'y' | 'T'>): FigureShape {
  const era = clampEra(figure.era)
  const kindAt = Math.max(0, TROOP_KINDS.indexOf(figure.kind))
  const poseAt = Math.max(0, POSES.indexOf(figure.pose))
  const pose = POSES[poseAt] ?? 'idle'
  const team = figure.team === 0 || figure.team === 1 ? figure.team : 2
  const dir = figure.dir & 3
  const isVehicle = kindAt === 2 && era > 0
  const frame = frameOf(pose, figure.frame, isVehicle)
  const bits = isVehicle || figure.seed === undefined ? 0 : lookHash(Math.floor(figure.seed) || 0) & 7
  const key = ((((((era * 4 + kindAt) * 3 + team) * 4 + dir) * 4 + poseAt) * 4 + frame) << 8) + bits
  const known = shapes.get(key)
  if (known) return known

  const facing = dir === 0 || dir === 2 ? dir : 3
  const look: FigureLook = { era, kind: TROOP_KINDS[kindAt] ?? 'militia', team, facing, pose, frame, bits }
  const grid = new FigureGrid()
  if (isVehicle) paintVehicle(grid, look)
  else paintSoldier(grid, look)
  const shape = grid.shape(dir === 1)
  shapes.set(key, shape)
  return shape
}

export function drawTroop(pen: CanvasRenderingContext2D, figure: TroopFigure): void {
  const alpha = Math.max(0, Math.min(1, figure.alpha ?? 1))
  if (alpha === 0) return
  const scale = figureScale(figure.T)
  const x = Math.round(figure.x)
  const y = Math.round(figure.y)
  const { colors, rects } = figureShape(figure)
  const before = pen.globalAlpha
  pen.globalAlpha = before * alpha
  for (const [at, list] of rects.entries()) {
    pen.fillStyle = colors[at] ?? ''
    for (let i = 0; i < list.length; i += 4)
      pen.fillRect(
        x + (list[i] ?? 0) * scale,
        y + (list[i + 1] ?? 0) * scale,
        (list[i + 2] ?? 0) * scale,
        (list[i + 3] ?? 0) * scale,
      )
  }
  pen.globalAlpha = before
}
