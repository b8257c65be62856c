// A battle on the map. Troops stand between the buildings; shots and the player's commands are drawn on top.
import type { TroopKind } from '../../sim/rules/troops.ts'
import type { Frame } from '../frame.ts'
import { HALF_H, HALF_W } from '../projection.ts'
import type { RaidLayer } from '../renderer.ts'
import type { Figure } from '../standing/draw-standing.ts'
import { drawTroop, type TroopFigure } from './figure.ts'
import { TEAM_COLOURS } from './figure-colors.ts'

/** What the map asks about a battle in order to draw it. Places are in tiles, and `at` is a time on the map's clock. */
export interface RaidView {
  /** How many steps the battle has run. There are ten a second. */
  t(): number
  units(): readonly RaidUnit[]
  shots(): readonly { fx: number; fy: number; tx: number; ty: number; arrow: boolean; at: number }[]
  /** The places that the player's commands point at. */
  marks(): readonly { x: number; y: number; kind: 'attack' | 'amove' | 'move'; at: number }[]
}

export interface RaidUnit {
  id: number
  x: number
  y: number
  team: number
  kind: TroopKind
  era: number
  face: number
  moving: boolean
  /** The step in which the troop last struck or fired. */
  swung: number
  hp: number
}

/** How many steps the fallen stay on the map, fading. */
const LIES = 120
const FAINTEST = 0.2
const BLOW = 3
const CELL = 22

/** One troop, as the map draws it. Made once, then updated for each frame. */
class UnitFigure implements Figure {
  depth = 0
  ax = 0
  ay = 0
  readonly alpha = 1
  /** The step at which the troop was first seen down; -1 while it stands. */
  fallen = -1
  private readonly look: TroopFigure

  constructor({ id, era, kind, team }: RaidUnit) {
    this.look = { x: 0, y: 0, T: CELL, era, kind, team, dir: 0, pose: 'idle', frame: 0, seed: id, alpha: 1 }
  }

  /** Updates the figure from its troop; returns whether there is still something to see. */
  follow({ x, y, id, face, moving, swung, hp }: RaidUnit, step: number): boolean {
    const { look } = this
    if (hp <= 0 && this.fallen < 0) this.fallen = step
    const down = hp <= 0 ? step - this.fallen : 0
    if (down > LIES) return false
    this.depth = x + y + 0.03
    this.ax = (x - y) * HALF_W
    this.ay = (x + y) * HALF_H
    look.dir = face
    look.alpha = hp <= 0 ? Math.max(FAINTEST, 1 - down / LIES) : 1
    const since = step - swung
    if (hp <= 0) this.pose('fall', down)
    else if (since < BLOW) this.pose('attack', since)
    else if (moving) this.pose('walk', step + id)
    else this.pose('idle', step >> 2)
    return true
  }

  private pose(pose: TroopFigure['pose'], frame: number): void {
    this.look.pose = pose
    this.look.frame = frame
  }

  draw(pen: CanvasRenderingContext2D, x: number, y: number, zoom: number): void {
    const { look } = this
    look.x = x
    look.y = y
    look.T = CELL * Math.max(1, Math.round(zoom))
    if (this.fallen < 0) drawDisc(pen, look, zoom)
    drawTroop(pen, look)
  }
}

/**
 * Draws a disc in the team's colour under a troop. Without the disc, it would be hard to see which side a small soldier
 * is on.
 */
function drawDisc(pen: CanvasRenderingContext2D, { x, y, team, kind, era }: TroopFigure, zoom: number): void {
  const radius = (kind === 'brute' && era > 0 ? 9 : 4.5) * zoom
  pen.beginPath()
  pen.ellipse(x, y, radius, radius / 2, 0, 0, 2 * Math.PI)
  pen.globalAlpha = 0.32
  pen.fillStyle = TEAM_COLOURS[team === 0 ? 0 : 1]
  pen.fill()
  pen.globalAlpha = 0.9
  pen.lineWidth = Math.max(1, zoom / 2)
  pen.strokeStyle = pen.fillStyle
  pen.stroke()
  pen.globalAlpha = 1
}

/** The layer to pass to `view.setRaid`. Make a new one for each battle. */
export function raidLayer(raid: RaidView): RaidLayer {
  const figures = new Map<number, UnitFigure>()
  return {
    figures(list) {
      const step = raid.t()
      for (const unit of raid.units()) {
        const figure = figures.get(unit.id) ?? new UnitFigure(unit)
        figures.set(unit.id, figure)
        if (figure.follow(unit, step)) list.push(figure)
      }
    },
    drawMarks(frame) {
      const { pen } = frame
      pen.save()
      pen.lineCap = 'round'
      for (const shot of raid.shots()) drawShot(frame, shot)
      for (const mark of raid.marks()) drawMark(frame, mark)
      pen.restore()
    },
  }
}

const SHOT_MS = 200
const MARK_MS = 700
const MARK_COLORS = { attack: '#ff5a4e', amove: '#ffb347', move: '#7be07b' } as const

const placeX = ({ ox, zoom }: Frame, x: number, y: number) => ox + (x - y) * HALF_W * zoom
/** `lift` is how many map pixels above the ground. */
const placeY = ({ oy, zoom }: Frame, x: number, y: number, lift: number) => oy + ((x + y) * HALF_H - lift) * zoom

function drawShot(frame: Frame, { fx, fy, tx, ty, arrow, at }: ReturnType<RaidView['shots']>[number]): void {
  const { pen, zoom, now } = frame
  const age = (now - at) / SHOT_MS
  if (age < 0 || age > 1) return
  const x1 = placeX(frame, tx, ty)
  const y1 = placeY(frame, tx, ty, 5)
  pen.globalAlpha = 1 - age
  if (!arrow) {
    pen.fillStyle = '#fff6d0'
    pen.beginPath()
    pen.arc(x1, y1, Math.max(1.5, 3 * zoom * (1 - age)), 0, 2 * Math.PI)
    pen.fill()
    return
  }
  // A bullet is drawn as a dash that leaves the shooter, flies, and goes into the target.
  const tail = Math.max(0, 2 * age - 0.3)
  const head = Math.min(1, 2 * age)
  if (tail >= head) return
  const x0 = placeX(frame, fx, fy)
  const y0 = placeY(frame, fx, fy, 6)
  pen.strokeStyle = '#ffe24a'
  pen.lineWidth = Math.max(1, zoom)
  pen.beginPath()
  pen.moveTo(x0 + (x1 - x0) * tail, y0 + (y1 - y0) * tail)
  pen.lineTo(x0 + (x1 - x0) * head, y0 + (y1 - y0) * head)
  pen.stroke()
}

function drawMark(frame: Frame, { x, y, kind, at }: ReturnType<RaidView['marks']>[number]): void {
  const { pen, zoom, now } = frame
  const age = (now - at) / MARK_MS
  if (age < 0 || age > 1) return
  const radius = (1 - 0.6 * age) * 22 * zoom
  pen.globalAlpha = 1 - age
  pen.strokeStyle = MARK_COLORS[kind]
  pen.lineWidth = Math.max(1.5, 2 * zoom)
  pen.beginPath()
  pen.ellipse(placeX(frame, x, y), placeY(frame, x, y, 0), radius, radius / 2, 0, 0, 2 * Math.PI)
  pen.stroke()
}
