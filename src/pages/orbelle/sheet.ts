// Keeps the map smooth while it is dragged. Drawing 20,000 lights takes too long to do it in every frame, so they are
// drawn on a picture (the sheet) that is larger than the window. While the user drags the map, the old sheet is moved
// and stretched. A new one is drawn bit by bit when the map rests, or when the old one no longer fits. A sheet consists
// of squares, because a single large canvas would do all its work at once when it is first shown.
import { stamp, TURN } from '../numbers.ts'
import type { Circle } from './circles.ts'

/** The part of the map that is shown. A point (x, y) of the map is drawn at (x k + tx, y k + ty) on the screen. */
export interface Look {
  k: number
  tx: number
  ty: number
}

interface Square {
  readonly x: number
  readonly y: number
  readonly picture: ImageBitmap
}

interface Sheet {
  readonly look: Look
  readonly squares: readonly Square[]
}

const glows: (ImageBitmap | undefined)[] = []

function glow(hue: number): ImageBitmap {
  const band = Math.round(hue / 8) % 45
  const known = glows[band]
  if (known) return known
  const made = stamp(64, 64, (pen) => {
    const light = pen.createRadialGradient(32, 32, 0, 32, 32, 32)
    light.addColorStop(0, '#fff')
    for (const [at, s, l, a] of [
      [0.12, 100, 88, 0.95],
      [0.3, 95, 66, 0.45],
      [0.6, 90, 55, 0.12],
      [1, 90, 50, 0],
    ] as const) {
      light.addColorStop(at, `hsla(${band * 8},${s}%,${l}%,${a})`)
    }
    pen.fillStyle = light
    pen.fillRect(0, 0, 64, 64)
  })
  glows[band] = made
  return made
}

/** How far a sheet reaches beyond the window on each side, as a share of the window. */
const SPARE = 0.2
const SIDE = 192
const BLOOM = 14

let shown: Sheet | null = null
let work: Generator<void, Sheet> | null = null

const isSame = (a: Look, b: Look) => a.k === b.k && a.tx === b.tx && a.ty === b.ty

export function forgetSheets() {
  work = null
  shown = null
}

/**
 * Whether the old sheet will do while the view moves: it must not be stretched or shrunk too much, and its edge must
 * stay out of sight.
 */
function isGoodEnough(look: Look, W: number, H: number): boolean {
  if (!shown) return false
  const grown = look.k / shown.look.k
  if (grown > 1.5 || grown < 0.75) return false
  const left = look.tx - (shown.look.tx + SPARE * W) * grown
  const top = look.ty - (shown.look.ty + SPARE * H) * grown
  const most = 1 + 2 * SPARE
  return left < -0.05 * W && top < -0.05 * H && left + most * W * grown > 1.05 * W && top + most * H * grown > 1.05 * H
}

/**
 * Works on the next sheet for `milliseconds`. While the map moves and the present sheet is good enough, no new sheet is
 * begun. Returns whether the present sheet still has to be replaced.
 */
export function drawOn(
  root: Circle,
  look: Look,
  W: number,
  H: number,
  dpr: number,
  milliseconds: number,
  isMoving: boolean,
): boolean {
  if (!work && shown && isSame(shown.look, look)) return false
  if (!work && isMoving && isGoodEnough(look, W, H)) return true
  work ??= draw(root, { ...look }, W, H, dpr)
  const end = performance.now() + milliseconds
  while (performance.now() < end) {
    const { done, value } = work.next()
    if (!done) continue
    work = null
    for (const { picture } of shown?.squares ?? []) picture.close()
    shown = value
    return !isSame(value.look, look)
  }
  return true
}

/** Shows the sheet, moved and stretched to match the view. */
export function showSheet(pen: CanvasRenderingContext2D, look: Look, W: number, H: number, dpr: number) {
  if (!shown) return
  const grown = look.k / shown.look.k
  const left = look.tx - (shown.look.tx + SPARE * W) * grown
  const top = look.ty - (shown.look.ty + SPARE * H) * grown
  // Round to whole pixels, or the squares' edges would show.
  const snap = (value: number) => Math.round(value * dpr) / dpr
  pen.globalAlpha = 1
  for (const { x, y, picture } of shown.squares) {
    const x0 = snap(left + x * grown)
    const y0 = snap(top + y * grown)
    const x1 = snap(left + (x + SIDE) * grown)
    const y1 = snap(top + (y + SIDE) * grown)
    if (x1 > 0 && y1 > 0 && x0 < W && y0 < H) pen.drawImage(picture, x0, y0, x1 - x0, y1 - y0)
  }
}

const penOf = (canvas: OffscreenCanvas) => canvas.getContext('2d') as OffscreenCanvasRenderingContext2D

function* draw(root: Circle, look: Look, W: number, H: number, dpr: number): Generator<void, Sheet> {
  const width = W * (1 + 2 * SPARE)
  const height = H * (1 + 2 * SPARE)
  const small = new OffscreenCanvas(Math.ceil(width / BLOOM), Math.ceil(height / BLOOM))
  const smallPen = penOf(small)
  smallPen.imageSmoothingQuality = 'high'
  const drawn: { readonly x: number; readonly y: number; readonly canvas: OffscreenCanvas }[] = []
  for (let y = 0; y < height; y += SIDE) {
    for (let x = 0; x < width; x += SIDE) {
      const canvas = new OffscreenCanvas(SIDE * dpr, SIDE * dpr)
      const pen = penOf(canvas)
      pen.scale(dpr, dpr)
      yield* drawSquare(pen, root, look.k, look.tx + SPARE * W - x, look.ty + SPARE * H - y)
      smallPen.drawImage(canvas, x / BLOOM, y / BLOOM, SIDE / BLOOM, SIDE / BLOOM)
      drawn.push({ x, y, canvas })
      yield
    }
  }
  // Lays a small, blurred copy of the whole over each square: the light spills over, and a field of dots glows like a
  // cloud.
  const squares: Square[] = []
  for (const { x, y, canvas } of drawn) {
    const pen = penOf(canvas)
    pen.globalCompositeOperation = 'lighter'
    pen.globalAlpha = 1
    pen.imageSmoothingQuality = 'high'
    for (const share of [1, 0.8]) {
      pen.globalAlpha = share
      pen.drawImage(small, -x, -y, small.width * BLOOM, small.height * BLOOM)
    }
    squares.push({ x, y, picture: canvas.transferToImageBitmap() })
    yield
  }
  return { look, squares }
}

function* drawSquare(
  pen: OffscreenCanvasRenderingContext2D,
  root: Circle,
  k: number,
  tx: number,
  ty: number,
): Generator<void, void> {
  const lights: Circle[] = []
  const open: Circle[] = [root]
  let count = 0
  pen.lineWidth = 1
  for (let circle = open.pop(); circle; circle = open.pop()) {
    const x = circle.x * k + tx
    const y = circle.y * k + ty
    const r = circle.r * k
    const reach = Math.max(2, 1.6 * r)
    if (x + reach < 0 || x - reach > SIDE || y + reach < 0 || y - reach > SIDE) continue
    if (!circle.kids.length || r <= 2.2) {
      lights.push(circle)
      continue
    }
    if (r > 14) {
      pen.beginPath()
      pen.arc(x, y, r, 0, TURN)
      if (circle.depth) {
        pen.fillStyle = `hsla(${circle.hue},60%,55%,.035)`
        pen.fill()
      }
      pen.strokeStyle = `hsla(${circle.hue},70%,75%,${Math.min(0.22, Math.max(0.05, 0.05 + r / 2400))})`
      pen.stroke()
    }
    for (const kid of circle.kids) open.push(kid)
    if (++count % 24 === 0) yield
  }
  pen.globalCompositeOperation = 'lighter'
  for (const [i, circle] of lights.entries()) {
    const r = circle.r * k
    const isKind = circle.kids.length > 0
    const size = isKind ? Math.max(3, 2.6 * r) : Math.max(2.2, 3.2 * r)
    pen.globalAlpha = isKind ? 0.5 : 0.55
    pen.drawImage(glow(circle.hue), circle.x * k + tx - size / 2, circle.y * k + ty - size / 2, size, size)
    if (i % 48 === 47) yield
  }
}
