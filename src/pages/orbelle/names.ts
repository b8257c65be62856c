// Writes the names of circles where there is room, those with the most room first. Each name is drawn as a picture,
// which is then copied in every frame.

import { clamp } from '#common/numbers.ts'
import { grouped, stamp } from '../numbers.ts'
import type { Circle } from './circles.ts'
import type { Look } from './sheet.ts'

const RIM = 5
const MOST = 221

interface Named {
  readonly picture: ImageBitmap
  readonly size: number
  readonly hasCount: boolean
  readonly w: number
  readonly h: number
}

const pictures = new Map<Circle, Named>()
const ruler = new OffscreenCanvas(1, 1).getContext('2d')

export const forgetNames = () => pictures.clear()

function nameOf(circle: Circle, size: number, hasCount: boolean, dpr: number): Named {
  const isKind = circle.kids.length > 0
  const text = circle.label.length > 34 ? `${circle.label.slice(0, 33)}…` : circle.label
  const font = isKind
    ? `italic 400 ${size}px "Instrument Serif", Georgia, serif`
    : `400 ${size}px system-ui, sans-serif`
  const small = Math.max(10, 0.55 * size)
  const smallFont = `500 ${small}px system-ui, sans-serif`
  if (ruler) ruler.font = font
  let w = ruler?.measureText(text).width ?? 0
  if (ruler && hasCount) {
    ruler.font = smallFont
    w = Math.max(w, ruler.measureText(grouped(circle.n)).width)
  }
  w += 6
  const h = 1.4 * size + (hasCount ? 1.3 * small : 0)
  const picture = stamp((w + 2 * RIM) * dpr, (h + 2 * RIM) * dpr, (pen) => {
    pen.scale(dpr, dpr)
    pen.textAlign = 'center'
    pen.textBaseline = 'middle'
    pen.lineJoin = 'round'
    pen.lineWidth = 4
    pen.strokeStyle = 'rgba(4,5,16,.9)'
    const write = (line: string, inFont: string, colour: string, y: number) => {
      pen.font = inFont
      pen.fillStyle = colour
      pen.strokeText(line, w / 2 + RIM, y + RIM)
      pen.fillText(line, w / 2 + RIM, y + RIM)
    }
    write(text, font, isKind ? `hsl(${circle.hue},80%,90%)` : '#dfe3ff', 0.7 * size)
    if (hasCount) write(grouped(circle.n), smallFont, '#aab0dd', 1.4 * size + 0.55 * small)
  })
  return { picture, size, hasCount, w, h }
}

const open: Circle[] = []
const roomy: Circle[] = []
const boxes = new Float64Array(4 * (MOST + 8))
let taken = 0
/**
 * The circles whose names are on the screen. `boxes` contains the place of each name, after the `taken` places that
 * must stay free for the header and the buttons.
 */
const written: Circle[] = []

export function keepNamesOut(rectangles: readonly DOMRect[]) {
  taken = rectangles.length
  for (const [i, { left, top, right, bottom }] of rectangles.entries())
    boxes.set([left - 4, top - 4, right + 4, bottom + 4], 4 * i)
}

/**
 * Draws the names on the screen. Making the picture of a new name is slow, so no more are made after `milliseconds`. If
 * the picture of a name has the wrong size, it is stretched until there is a new one. Returns whether there are still
 * pictures to make.
 */
export function drawNames(
  pen: CanvasRenderingContext2D,
  root: Circle,
  look: Look,
  W: number,
  H: number,
  dpr: number,
  milliseconds: number,
  isMoving: boolean,
): boolean {
  const end = performance.now() + milliseconds
  let isMore = false
  const { k, tx, ty } = look
  open.length = roomy.length = written.length = 0
  open.push(root)
  for (let circle = open.pop(); circle; circle = open.pop()) {
    const r = circle.r * k
    const x = circle.x * k + tx
    const y = circle.y * k + ty
    if (x + r < 0 || x - r > W || y + r < 0 || y - r > H) continue
    const isKind = circle.kids.length > 0
    const room = isKind ? r : 2.2 * r
    if (room < (isKind ? 26 : 46)) continue
    if (circle !== root) {
      circle.room = room
      roomy.push(circle)
    }
    for (const kid of circle.kids) open.push(kid)
  }
  roomy.sort((a, b) => b.room - a.room)
  let n = taken
  for (const circle of roomy) {
    if (n >= taken + MOST) break
    const { room } = circle
    const isKind = circle.kids.length > 0
    const size = Math.round(2 * (isKind ? clamp(10 + room / 16, 10, 26) : clamp(11 + room / 30, 10, 15))) / 2
    const hasCount = isKind && room > 60 && circle.n > 0
    let named = pictures.get(circle)
    if (named?.size !== size || named.hasCount !== hasCount) {
      if ((!named || !isMoving) && performance.now() < end) {
        named = nameOf(circle, size, hasCount, dpr)
        pictures.set(circle, named)
      } else isMore = true
    }
    if (!named) continue
    const grown = size / named.size
    const w = named.w * grown
    const h = named.h * grown
    const r = circle.r * k
    const line = circle.y * k + ty + (!isKind ? r + 0.8 * size : room > 120 ? 1.3 * size - r : 0)
    const x0 = circle.x * k + tx - w / 2
    const y0 = line - 0.7 * size
    if (x0 < 4 || x0 + w > W - 4 || y0 < 4 || y0 + h > H - 4 || !isFree(x0, y0, x0 + w, y0 + h, n)) continue
    boxes[4 * n] = x0
    boxes[4 * n + 1] = y0
    boxes[4 * n + 2] = x0 + w
    boxes[4 * n + 3] = y0 + h
    n++
    written.push(circle)
    const { picture } = named
    const edge = RIM * grown
    // Letters only stay sharp on whole pixels.
    pen.drawImage(
      picture,
      Math.round((x0 - edge) * dpr) / dpr,
      Math.round((y0 - edge) * dpr) / dpr,
      (picture.width / dpr) * grown,
      (picture.height / dpr) * grown,
    )
  }
  if (pictures.size > 1200) pictures.clear()
  return isMore
}

/** The circle whose name is written at this point. */
export const namedAt = (x: number, y: number): Circle | undefined =>
  written.find((_, i) => {
    const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = boxes.subarray(4 * (taken + i))
    return x >= x0 && x <= x1 && y >= y0 && y <= y1
  })

function isFree(x0: number, y0: number, x1: number, y1: number, n: number): boolean {
  for (let i = 0; i < 4 * n; i += 4) {
    if (x0 < (boxes[i + 2] ?? 0) && x1 > (boxes[i] ?? 0) && y0 < (boxes[i + 3] ?? 0) && y1 > (boxes[i + 1] ?? 0))
      return false
  }
  return true
}
