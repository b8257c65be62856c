// Draws everything that lies on top of the ground.
import { districtCell } from '#games/land/cells.ts'
import type { Facts } from '../../data/facts.ts'
import { type Camera, type MapSize, toScreen } from '../camera.ts'
import { middleOf } from './gather.ts'
import {
  drawFarMarks,
  drawFlags,
  drawFrontier,
  drawGenesis,
  drawSales,
  drawSectorSales,
  type Flags,
} from './land-marks.ts'
import { type Canvas, disc, type Pen, Plates } from './pen.ts'
import { drawMaze, drawSkiers } from './people-marks.ts'

/** Districts that stand out: the one under the mouse, the one with an open card, and one that is shown for a moment. */
export interface Pointed {
  readonly hovered: number | null
  readonly selected: number | null
  readonly ringed: number | null
}

interface Marks {
  readonly pen: Pen
  readonly camera: Camera
  readonly size: MapSize
  readonly facts: Facts
  readonly flags: Flags
  readonly pointed: Pointed
  readonly isWorld: boolean
  readonly isAbove: boolean
}

const NO_PLAYERS = { pins: 0, runners: 0, skulls: 0 }

/** Draws the marks; returns how many there are of each kind, which tests can read on the page. */
export function drawMarks({ pen, camera, size, facts, flags, pointed, isWorld, isAbove }: Marks) {
  const canvas: Canvas = { pen, camera, size, plates: new Plates() }
  const { layers, tip } = facts
  const isFar = camera.sector > 1
  if (layers.land && isFar) (isAbove ? drawFarMarks : drawSectorSales)(canvas, facts)
  if (!isFar) {
    outline(canvas, pointed.hovered, 'rgba(255,255,255,.6)', 1)
    outline(canvas, pointed.selected, '#ffffff', 2)
    if (layers.land) drawSales(canvas, facts)
  }
  drawGenesis(canvas, isAbove)
  if (tip !== null && (isWorld || isFar)) drawFrontier(canvas, tip)
  const flagsDrawn = layers.world ? drawFlags(canvas, facts, flags) : 0
  const players = layers.skarn ? drawMaze(canvas, facts) : NO_PLAYERS
  const mazePlates = canvas.plates.count
  const skiers = layers.ski ? drawSkiers(canvas, facts) : 0
  drawRings(canvas, pointed.ringed)
  return {
    ...players,
    plates: mazePlates,
    nations: layers.world ? facts.realms.nations.length : 0,
    flags: flagsDrawn,
    sales: layers.land ? facts.listings.length : 0,
    skiers,
  }
}

function outline({ pen, camera, size }: Canvas, height: number | null, color: string, wide: number): void {
  if (height === null) return
  const { x, y } = districtCell(height)
  const at = toScreen(camera, size, x, y)
  pen.lineWidth = wide
  pen.strokeStyle = color
  pen.strokeRect(at.x + wide / 2, at.y + wide / 2, camera.cell - wide, camera.cell - wide)
}

/** Two rings around a district that the user was taken to. */
function drawRings({ pen, camera, size }: Canvas, height: number | null): void {
  if (height === null) return
  const at = middleOf(camera, size, height)
  disc(pen, at, Math.max(14, 0.75 * camera.cell))
  pen.lineWidth = 3
  pen.strokeStyle = 'rgba(255,230,120,.95)'
  pen.stroke()
  disc(pen, at, Math.max(22, 1.1 * camera.cell))
  pen.lineWidth = 1.5
  pen.strokeStyle = 'rgba(255,230,120,.5)'
  pen.stroke()
}
