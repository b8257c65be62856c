// Draws the buildings, and what stands and moves between them, from back to front.
import type { Frame } from '../frame.ts'
import { isSeen } from '../projection.ts'
import { outlineSprite, scaledSprite } from '../sprites/derived.ts'
import { drawSprite, type IsoSprite } from '../sprites/sprite.ts'
import type { StandingItem } from './items.ts'

/** A car, a walker, or a figure that draws itself. Its place is in map pixels. */
export interface Figure {
  depth: number
  ax: number
  ay: number
  alpha: number
  sp?: IsoSprite
  draw?(pen: CanvasRenderingContext2D, x: number, y: number, zoom: number): void
}

interface Pass {
  selected: StandingItem | undefined
  /** Whether the tiles are coloured by a value such as traffic. Then buildings and cars are dimmed. */
  dimmed: boolean
}

/** The scale of the copies to draw: the further away the map is, the smaller they are. */
const copyScale = (zoom: number) => (zoom < 0.375 ? 0.25 : zoom < 0.75 ? 0.5 : 1)

/** The pulse of a selected building: from -1 to 1 and back in 1.6 seconds. */
const pulse = (now: number) => Math.sin(now / 260)

/** Draws the buildings and figures, and returns how many of them were in view. Sorts `figures` in place. */
export function drawStanding(frame: Frame, items: readonly StandingItem[], figures: Figure[], pass: Pass): number {
  const { pen } = frame
  const { selected, dimmed } = pass
  const alpha = dimmed ? 0.55 : 1
  figures.sort((a, b) => a.depth - b.depth)
  let drawn = 0
  let next = 0
  const drawFiguresBefore = (depth: number) => {
    for (let figure = figures[next]; figure && figure.depth < depth; figure = figures[++next])
      drawn += drawFigure(frame, figure, dimmed)
    pen.globalAlpha = alpha
  }
  pen.globalAlpha = alpha
  for (const item of items) {
    if ((figures[next]?.depth ?? Number.POSITIVE_INFINITY) < item.depth) drawFiguresBefore(item.depth)
    drawn += drawItem(frame, item, selected)
  }
  drawFiguresBefore(Number.POSITIVE_INFINITY)
  pen.globalAlpha = 1
  return drawn
}

function drawItem(frame: Frame, item: StandingItem, selected: StandingItem | undefined): number {
  const { pen, ox, oy, zoom, view } = frame
  const { left, top, w, h } = item
  if (!isSeen(view, left, top, w, h)) return 0
  const scale = copyScale(zoom)
  let { copy } = item
  if (!copy || item.scale !== scale) {
    copy = scaledSprite(item.sp, scale)
    item.copy = copy
    item.scale = scale
  }
  const x = ox + Math.round(left * zoom)
  const y = oy + Math.round(top * zoom)
  drawSprite(pen, copy, x, y, w * zoom, h * zoom)
  if (item !== selected) return 1
  const alpha = pen.globalAlpha
  pen.globalCompositeOperation = 'lighter'
  pen.globalAlpha = 0.2 + 0.12 * pulse(frame.now)
  drawSprite(pen, copy, x, y, w * zoom, h * zoom)
  pen.globalCompositeOperation = 'source-over'
  pen.globalAlpha = alpha
  return 1
}

function drawFigure({ pen, ox, oy, zoom, view }: Frame, figure: Figure, dimmed: boolean): number {
  const { ax, ay, alpha, sp } = figure
  if (!sp) {
    if (!isSeen(view, ax - 48, ay - 96, 96, 112)) return 0
    pen.globalAlpha = alpha
    figure.draw?.(pen, ox + ax * zoom, oy + ay * zoom, zoom)
    return 1
  }
  const { w, h } = sp
  const left = ax - w / 2
  const top = ay - h / 2
  if (!isSeen(view, left, top, w, h)) return 0
  const scale = copyScale(zoom)
  pen.globalAlpha = dimmed ? alpha / 2 : alpha
  const copy = scaledSprite(sp, scale)
  drawSprite(pen, copy, ox + Math.round(left * zoom), oy + Math.round(top * zoom), w * zoom, h * zoom)
  return 1
}

const CHOSEN = '#ffe27a'

/** The ring around the chosen building. */
export function drawChosen({ pen, ox, oy, zoom, now }: Frame, { sp, left, top }: StandingItem): void {
  const { c, pad } = outlineSprite(sp, Math.max(1, Math.round(2 / zoom)), CHOSEN)
  const x = ox + Math.round((left - pad) * zoom)
  const y = oy + Math.round((top - pad) * zoom)
  pen.globalAlpha = 0.75 + 0.25 * pulse(now)
  pen.drawImage(c, x, y, c.width * zoom, c.height * zoom)
  pen.globalAlpha = 1
}
