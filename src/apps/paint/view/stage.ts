// Draws the canvas, what is waiting on it, and what the user is doing: one frame at a time, and only when something has
// changed.
import { BLANK, type Box, type Colour, colourText, type Key, xOf, yOf } from '../canvas/cells.ts'
import type { Easel } from '../canvas/easel.ts'
import type { Piece } from '../screen/piece.ts'
import type { Dab } from '../tools/shapes.ts'
import { type Layer, newLayer } from './layer.ts'
import { fitted, heldScale, type Sight } from './zoom.ts'

/** A canvas with more cells than this is drawn cell by cell. */
const DENSE_CELLS = 4_194_304
const STAGE_GROUND = '#0b0812'
const GRID_FROM = 10

/** What is drawn over the canvas. The studio and its gestures write this. */
export interface Overlay {
  preview: readonly Dab[]
  piece: Piece | null
  selection: Box | null
  hasGrid: boolean
  isDrawing: boolean
  /** The cells that the brush would touch. */
  brush: { x: number; y: number; size: number; isEraser: boolean } | null
}

export function openStage(canvas: HTMLCanvasElement, easel: Easel, over: Overlay) {
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D
  const sight: Sight = { scale: 8, ox: 0, oy: 0 }
  let isTouched = false
  let frame = 0
  let world: Layer | null = null
  let wait: Layer | null = null

  const requestFrame = () => {
    if (frame === 0) frame = requestAnimationFrame(draw)
  }
  const size = () => ({ W: canvas.clientWidth || 600, H: canvas.clientHeight || 400 })

  /** Returns where the top left corner of the canvas is on the stage. */
  function corner() {
    const { x0 = 0, y0 = 0 } = easel.bounds() ?? {}
    const { W, H } = size()
    const at = (first: number, middle: number, long: number) => Math.round((first - middle) * sight.scale + long / 2)
    return { left: at(x0, sight.ox, W), top: at(y0, sight.oy, H), x0, y0 }
  }

  function makeLayers(bounds: Box) {
    const isDense = (bounds.x1 - bounds.x0 + 1) * (bounds.y1 - bounds.y0 + 1) <= DENSE_CELLS
    world = isDense ? newLayer(bounds, BLANK) : null
    wait = isDense ? newLayer(bounds, null) : null
    for (const [key, { colour }] of easel.painted) world?.put(key, colour)
    for (const [key, colour] of easel.waiting) wait?.put(key, colour)
  }

  easel.drawnBy(
    (key, colour) => {
      wait?.put(key, colour)
      requestFrame()
    },
    ({ keys, colours, counts }, hasGrown) => {
      const bounds = easel.bounds()
      if (hasGrown && bounds) makeLayers(bounds)
      else for (const [i, key] of keys.entries()) world?.put(key, counts[i] ? colours[i] : undefined)
      if (hasGrown && !isTouched) seeAll()
      requestFrame()
    },
  )

  function seeAll() {
    const bounds = easel.bounds()
    const { W, H } = size()
    if (bounds) Object.assign(sight, fitted(bounds, W, H))
    requestFrame()
  }

  function draw() {
    frame = 0
    const { W, H } = size()
    const sharp = devicePixelRatio
    const width = Math.round(W * sharp)
    const height = Math.round(H * sharp)
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    pen.setTransform(sharp, 0, 0, sharp, 0, 0)
    pen.imageSmoothingEnabled = false
    pen.fillStyle = STAGE_GROUND
    pen.fillRect(0, 0, W, H)
    const bounds = easel.bounds()
    if (!bounds) return
    const { scale: s } = sight
    const { left, top } = corner()
    const wide = (bounds.x1 - bounds.x0 + 1) * s
    const high = (bounds.y1 - bounds.y0 + 1) * s
    if (world && wait) {
      for (const layer of [world, wait]) {
        layer.push()
        pen.drawImage(layer.canvas, left, top, wide, high)
      }
    } else drawSparse(bounds, left, top, wide, high)
    for (const [x, y, colour] of over.preview) fillCell(x, y, colour)
    pen.strokeStyle = 'rgb(169 132 232 / 0.45)'
    pen.lineWidth = 1
    pen.strokeRect(left - 0.5, top - 0.5, wide + 1, high + 1)
    if (over.hasGrid && s >= GRID_FROM) drawGrid(left, top, wide, high)
    const box = easel.box()
    if (box && !over.isDrawing)
      dash(
        { x0: box.x0 - 1, y0: box.y0 - 1, x1: box.x1 + 1, y1: box.y1 + 1 },
        'rgb(193 166 242 / 0.55)',
        'rgb(0 0 0 / 0.35)',
      )
    if (over.piece) drawPiece(over.piece)
    if (over.selection) dash(over.selection, '#fff', '#000')
    if (over.brush && !over.piece) drawBrush(over.brush)
  }

  function fillCell(x: number, y: number, colour: Colour) {
    const { left, top, x0, y0 } = corner()
    const side = Math.max(1, sight.scale)
    pen.fillStyle = colourText(colour)
    pen.fillRect(left + (x - x0) * sight.scale, top + (y - y0) * sight.scale, side, side)
  }

  /** Draws a canvas that is too large for a picture of its own: only what is in view, cell by cell. */
  function drawSparse(bounds: Box, left: number, top: number, wide: number, high: number) {
    pen.fillStyle = colourText(BLANK)
    pen.fillRect(left, top, wide, high)
    const { W, H } = size()
    const { scale: s } = sight
    const x0 = Math.floor(-left / s) + bounds.x0 - 1
    const y0 = Math.floor(-top / s) + bounds.y0 - 1
    const x1 = x0 + W / s + 3
    const y1 = y0 + H / s + 3
    const show = (key: Key, colour: Colour) => {
      const x = xOf(key)
      const y = yOf(key)
      if (x >= x0 && x <= x1 && y >= y0 && y <= y1) fillCell(x, y, colour)
    }
    for (const [key, { colour }] of easel.painted) show(key, colour)
    for (const [key, colour] of easel.waiting) show(key, colour)
  }

  function drawGrid(left: number, top: number, wide: number, high: number) {
    const { W, H } = size()
    const { scale: s } = sight
    pen.strokeStyle = 'rgb(255 255 255 / 0.07)'
    pen.beginPath()
    for (let x = left + s * Math.max(1, Math.ceil(-left / s)); x < Math.min(W, left + wide); x += s) {
      pen.moveTo(x + 0.5, Math.max(0, top))
      pen.lineTo(x + 0.5, Math.min(H, top + high))
    }
    for (let y = top + s * Math.max(1, Math.ceil(-top / s)); y < Math.min(H, top + high); y += s) {
      pen.moveTo(Math.max(0, left), y + 0.5)
      pen.lineTo(Math.min(W, left + wide), y + 0.5)
    }
    pen.stroke()
  }

  /** Draws a dashed frame in two colours, one of which is visible on any background. */
  function dash(box: Box, over: string, under: string) {
    const { left, top, x0, y0 } = corner()
    const { scale: s } = sight
    const at = [
      left + (box.x0 - x0) * s + 0.5,
      top + (box.y0 - y0) * s + 0.5,
      (box.x1 - box.x0 + 1) * s - 1,
      (box.y1 - box.y0 + 1) * s - 1,
    ] as const
    pen.strokeStyle = under
    pen.strokeRect(...at)
    pen.setLineDash([4, 4])
    pen.strokeStyle = over
    pen.strokeRect(...at)
    pen.setLineDash([])
  }

  function drawPiece({ x, y, clip, picture, source }: Piece) {
    const { left, top, x0, y0 } = corner()
    const { scale: s } = sight
    pen.drawImage(picture, left + (x - x0) * s, top + (y - y0) * s, clip.w * s, clip.h * s)
    dash({ x0: x, y0: y, x1: x + clip.w - 1, y1: y + clip.h - 1 }, '#fff', '#000')
    if (!source) return
    pen.fillStyle = '#fff'
    pen.strokeStyle = '#000'
    const hold = [left + (x - x0 + clip.w) * s - 6, top + (y - y0 + clip.h) * s - 6, 12, 12] as const
    pen.fillRect(...hold)
    pen.strokeRect(...hold)
  }

  function drawBrush({ x, y, size: cells, isEraser }: NonNullable<Overlay['brush']>) {
    const { left, top, x0, y0 } = corner()
    const { scale: s } = sight
    const first = Math.floor((cells - 1) / 2)
    pen.strokeStyle = `rgb(255 255 255 / ${isEraser ? 0.8 : 0.55})`
    pen.strokeRect(left + (x - first - x0) * s - 0.5, top + (y - first - y0) * s - 0.5, cells * s + 1, cells * s + 1)
  }

  /** Turns a point of the screen into cells, with fractions. */
  function pointAt(clientX: number, clientY: number): [number, number] {
    const { left: stageLeft, top: stageTop } = canvas.getBoundingClientRect()
    const { left, top, x0, y0 } = corner()
    return [(clientX - stageLeft - left) / sight.scale + x0, (clientY - stageTop - top) / sight.scale + y0]
  }

  /** How far a point of the screen is from the middle of the stage. */
  function fromMiddle(clientX: number, clientY: number): [number, number] {
    const { left, top } = canvas.getBoundingClientRect()
    const { W, H } = size()
    return [clientX - left - W / 2, clientY - top - H / 2]
  }

  const first = easel.bounds()
  if (first) {
    makeLayers(first)
    seeAll()
  }

  return {
    sight,
    requestFrame,
    fromMiddle,
    pointAt,
    cellAt(clientX: number, clientY: number): [number, number] | null {
      const [x, y] = pointAt(clientX, clientY)
      return easel.bounds() ? [Math.floor(x), Math.floor(y)] : null
    },
    /** Zooms so that the canvas stays in place at this point, or in the middle if no point is given. */
    zoomAbout(scale: number, clientX?: number, clientY?: number) {
      const [dx, dy] = clientX === undefined || clientY === undefined ? [0, 0] : fromMiddle(clientX, clientY)
      sight.ox += dx / sight.scale - dx / scale
      sight.oy += dy / sight.scale - dy / scale
      sight.scale = heldScale(scale)
      isTouched = true
      requestFrame()
    },
    moveTo(ox: number, oy: number) {
      Object.assign(sight, { ox, oy })
      isTouched = true
      requestFrame()
    },
    /** Shows the whole canvas, and keeps it that way until the user moves or zooms it. */
    showAll() {
      isTouched = false
      seeAll()
    },
    resized() {
      if (!isTouched) seeAll()
      requestFrame()
    },
    /**
     * The canvas with the waiting pixels as one picture; null if it is too large for that, or has not been read yet.
     */
    photo(): HTMLCanvasElement | null {
      const bounds = easel.bounds()
      if (!world || !wait || !bounds) return null
      const wide = bounds.x1 - bounds.x0 + 1
      const high = bounds.y1 - bounds.y0 + 1
      const grown = wide * high <= 1_000_000 ? 4 : 1
      const picture = document.createElement('canvas')
      Object.assign(picture, { width: wide * grown, height: high * grown })
      const own = picture.getContext('2d')
      if (!own) return null
      own.imageSmoothingEnabled = false
      for (const layer of [world, wait]) {
        layer.push()
        own.drawImage(layer.canvas, 0, 0, picture.width, picture.height)
      }
      return picture
    },
    end: () => cancelAnimationFrame(frame),
  }
}
