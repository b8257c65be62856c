// What people put on the slope: the start, the gates with their signs, and a pennant where somebody's best run ended.
import { drawPixelText, pixelTextWidth } from '#games/pixels/pen/pixel-font.ts'
import { box, sprite } from '#games/pixels/pen/strokes.ts'
import { DISTRICT, GATE, gateOffset } from '#games/ski/course.ts'
import { groundName, type LandBelow } from '#games/ski/ground.ts'
import { centred, type Pen, type View } from './pen.ts'
import { shadow } from './shadows.ts'

const WOOD = '#6b4a2b'
const PAPER = '#f6efe0'
const INK = '#1b1714'

export function drawStart(pen: Pen, { left, top }: View): void {
  if (top >= 0) return
  const x = Math.round(-left)
  const y = Math.round(-26 - top)
  for (const post of [-46, 44]) box(pen, WOOD, x + post, y - 18, 2, 22)
  box(pen, '#9a3328', x - 46, y - 20, 92, 11)
  centred(pen, 'START  GENESIS', x, y - 17, PAPER)
}

/** How far the combed snow around a gate reaches, in pixels. */
const COMBED = { half: 30, above: 48, below: 24 }
let combed: HTMLCanvasElement | null = null

function combedSnow(): HTMLCanvasElement {
  if (combed) return combed
  const canvas = document.createElement('canvas')
  const wide = 2 * COMBED.half
  const high = COMBED.above + COMBED.below
  canvas.width = wide
  canvas.height = high
  const pen = canvas.getContext('2d')
  for (let y = 0; pen && y < high; y++)
    for (let x = 0; x < wide; x++) {
      // The combed snow thins out towards its edges.
      const edge = Math.min(x, wide - 1 - x, y, high - 1 - y)
      if (edge < 12 && (7 * x + 11 * y + 3 * x * y) % 12 > edge) continue
      box(pen, x % 3 === 0 ? 'rgba(112,130,190,.2)' : 'rgba(255,255,255,.45)', x, y)
    }
  combed = canvas
  return canvas
}

/** Draws the row of gates on a district's upper line. */
export function drawGates(pen: Pen, view: View, district: number, land: LandBelow): void {
  const line = Math.round(DISTRICT * district - view.top)
  if (line < -COMBED.below || line > view.height + COMBED.above) return
  const offset = gateOffset(district)
  const from = Math.floor((view.left - offset) / GATE.spacing) - 1
  const to = Math.floor((view.left + view.width - offset) / GATE.spacing) + 1
  for (let gate = from; gate <= to; gate++) {
    const x = Math.round(GATE.spacing * gate + offset - view.left)
    pen.drawImage(combedSnow(), x - COMBED.half, line - COMBED.above)
    shadow(pen, 'flagR', x - GATE.half, line)
    shadow(pen, 'flagB', x + GATE.half, line)
    sprite(pen, 'flagR', x - GATE.half, line)
    sprite(pen, 'flagB', x + GATE.half, line)
    if (gate % 2 === 0) drawSign(pen, x + 26, line, district, land)
  }
}

const NAME_MAX = 22

function drawSign(pen: Pen, x: number, line: number, district: number, land: LandBelow): void {
  const title = district === 0 ? 'GENESIS' : `DISTRICT ${district}`
  const name = groundName(land).toUpperCase().slice(0, NAME_MAX)
  const wide = Math.max(pixelTextWidth(title), pixelTextWidth(name)) + 6
  box(pen, WOOD, x + Math.floor(wide / 2) - 1, line - 2, 2, 6)
  box(pen, PAPER, x, line - 16, wide, 15)
  for (const edge of [-16, -2]) box(pen, WOOD, x, line + edge, wide)
  drawPixelText(pen, title, x + 3, line - 14, INK)
  drawPixelText(pen, name, x + 3, line - 8, '#5c5246')
}

export interface Pennant {
  /** The pennant's place on the slope, in pixels from the start. */
  readonly x: number
  readonly y: number
  readonly text: string
  readonly isMine: boolean
}

export function drawPennant(pen: Pen, view: View, { x, y, text, isMine }: Pennant): void {
  const atX = Math.round(x - view.left)
  const atY = Math.round(y - view.top)
  sprite(pen, 'pennant', atX, atY)
  const cloth = isMine ? 'rgba(240,184,26,.9)' : 'rgba(27,23,20,.75)'
  box(pen, cloth, atX + 6, atY - 9, pixelTextWidth(text) + 4, 7)
  drawPixelText(pen, text, atX + 8, atY - 8, isMine ? INK : PAPER)
}
