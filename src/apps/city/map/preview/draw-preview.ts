// Draws what the tool in hand would do, over the city.
import type { Era } from '../../sim/rules/calendar.ts'
import { drawFootprint } from '../footprint.ts'
import { type Frame, isCrisp } from '../frame.ts'
import { isoX, isoY } from '../projection.ts'
import { civicSprite } from '../sprites/buildings.ts'
import { shadeFootprint } from '../sprites/canvas.ts'
import { drawSprite, type IsoSprite, spriteAnchor } from '../sprites/sprite.ts'
import type { PreviewLabel, ToolPreview } from './preview.ts'

/**
 * Alpha runs to 255 like the colour channels, so 107 is about 42% opaque.
 */
type Rgba = readonly [r: number, g: number, b: number, alpha: number]

const TILE_COLOURS: Readonly<Record<'good' | 'bad', { fill: Rgba; edge: Rgba }>> = {
  good: { fill: [120, 255, 140, 107], edge: [170, 255, 180, 242] },
  bad: { fill: [255, 80, 64, 128], edge: [255, 120, 100, 242] },
}
/**
 * Sprites by tone, kept for the life of the module, so each of the two diamonds is shaded once and
 * not for every tile or frame.
 */
const diamonds = new Map<string, IsoSprite>()

/** The diamond that marks one tile: green if the tool can be used there, red if not. */
function diamondSprite(tone: 'good' | 'bad'): IsoSprite {
  let sprite = diamonds.get(tone)
  if (!sprite) {
    const { fill, edge } = TILE_COLOURS[tone]
    // `u` and `v` run from 0 to 1 across the tile, and the smallest of the four values is the
    // distance to the nearest side. At 0.5, 0.95 that is 0.05, which gives the edge colour; at
    // 0.5, 0.9 it is 0.1, which gives the fill.
    const src = shadeFootprint(1, 1, 0, (u, v) => (Math.min(u, v, 1 - u, 1 - v) < 0.06 ? edge : fill))
    sprite = { name: `diamond:${tone}`, src, sx: 0, sy: 0, w: src.width, h: src.height, fw: 1, fh: 1, real: false }
    diamonds.set(tone, sprite)
  }
  return sprite
}

/**
 * Paints from the ground up: area, line tiles, building, then the label, so that the text is never
 * covered by the rest.
 */
export function drawPreview(
  frame: Frame,
  { rect, tiles, build, label }: ToolPreview,
  era: Era,
  hasLabel: boolean,
): void {
  const { pen, ox, oy, zoom, dpr } = frame
  pen.imageSmoothingEnabled = !isCrisp(zoom)
  // Anchor and size are in unzoomed sprite pixels, so both are scaled before the frame's origin is
  // added.
  const stand = (sprite: IsoSprite, x: number, y: number, w = 1, h = 1) => {
    const at = spriteAnchor(sprite, x, y, w, h)
    drawSprite(pen, sprite, ox + at.x * zoom, oy + at.y * zoom, sprite.w * zoom, sprite.h * zoom)
  }
  if (rect) {
    drawFootprint(frame, rect, rect.fill, rect.edge)
    // Below half size the grid lines would crowd together and hide the fill.
    if (zoom >= 0.5) drawGrid(frame, rect)
  }
  for (const { x, y, ok } of tiles) stand(diamondSprite(ok ? 'good' : 'bad'), x, y)
  if (build) {
    const { kind, x, y, w, h, ok } = build
    if (ok) drawFootprint(frame, build, 'rgba(120,255,140,0.3)', '#9dffae')
    else drawFootprint(frame, build, 'rgba(255,80,64,0.38)', '#ff7a64')
    // Fades only the building, since the footprint is already painted with its own alpha. It must
    // go back to 1, or the label and later drawing would be faint too.
    pen.globalAlpha = ok ? 0.72 : 0.42
    stand(civicSprite(kind, era), x, y, w, h)
    pen.globalAlpha = 1
  }
  if (hasLabel) {
    const x = ox + isoX(label.x, label.y) * zoom
    // The gap of 10 grows with `dpr` but not with `zoom`, so it looks the same at every zoom.
    const y = oy + isoY(label.x, label.y) * zoom - 10 * dpr
    drawLabel(pen, x, y, label, dpr)
  }
}

/** The borders between the tiles of a rectangle. */
function drawGrid({ pen, ox, oy, zoom }: Frame, { x, y, w, h, edge }: NonNullable<ToolPreview['rect']>): void {
  const point = (u: number, v: number) => [ox + isoX(u, v) * zoom, oy + isoY(u, v) * zoom] as const
  pen.beginPath()
  // Draws inner borders only, because the outline comes from `drawFootprint`. An area 3 wide from
  // x = 4 gets lines at 5 and 6, and one that is 1 wide gets none.
  for (let u = x + 1; u < x + w; u++) {
    pen.moveTo(...point(u, y))
    pen.lineTo(...point(u, y + h))
  }
  for (let v = y + 1; v < y + h; v++) {
    pen.moveTo(...point(x, v))
    pen.lineTo(...point(x + w, v))
  }
  pen.globalAlpha = 0.35
  pen.strokeStyle = edge
  pen.lineWidth = 1
  // All lines share one path and one stroke, so the points where they cross do not turn out darker
  // at this alpha.
  pen.stroke()
  pen.globalAlpha = 1
}

const LABEL_COLOURS = {
  good: { box: 'rgba(10,26,16,.88)', border: 'rgba(120,230,140,.9)', text: '#e2ffe8' },
  bad: { box: 'rgba(40,12,10,.9)', border: 'rgba(255,96,72,.95)', text: '#ffe2dc' },
}

/** A box with a price or a refusal above a point, kept within the canvas. */
function drawLabel(
  pen: CanvasRenderingContext2D,
  x: number,
  y: number,
  { text, bad }: PreviewLabel,
  dpr: number,
): void {
  const colours = LABEL_COLOURS[bad ? 'bad' : 'good']
  pen.font = `600 ${Math.round(12 * dpr)}px "Inter Variable", system-ui, sans-serif`
  // The font has to be set before this measurement. The extra 14 is the padding of 7 on both
  // sides, which the text's own offset relies on.
  const wide = Math.ceil(pen.measureText(text).width) + 14 * dpr
  const high = Math.round(22 * dpr)
  // `end` is the canvas size less the box, so the far side keeps its margin too: a box of 100 on a
  // canvas of 800 starts between 4 and 696 at a `dpr` of 1. If the box does not fit, the left or
  // top margin wins.
  const within = (at: number, end: number) => Math.max(4 * dpr, Math.min(end - 4 * dpr, at))
  const left = within(x - wide / 2, pen.canvas.width - wide)
  const top = within(y - high, pen.canvas.height - high)
  pen.fillStyle = colours.box
  pen.fillRect(left, top, wide, high)
  pen.strokeStyle = colours.border
  pen.lineWidth = Math.max(1, dpr)
  pen.strokeRect(left + 0.5, top + 0.5, wide - 1, high - 1)
  pen.fillStyle = colours.text
  pen.textAlign = 'left'
  pen.textBaseline = 'middle'
  pen.fillText(text, left + 7 * dpr, top + high / 2 + 0.5)
}
