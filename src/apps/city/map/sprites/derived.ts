// Pictures made from other pictures: abandoned, outlined, smaller.
import { makeCanvas, penOf } from './canvas.ts'
import { drawSprite, type IsoSprite } from './sprite.ts'
import { keptUntilAtlas } from './until-atlas.ts'

const keyOf = ({ name, real, w, h }: IsoSprite, more = '') => `${name}|${real ? 1 : 0}|${w}x${h}|${more}`

const grayed = keptUntilAtlas<IsoSprite>()

/** An abandoned building: without its colours, and dim. */
export function grayedSprite(sprite: IsoSprite): IsoSprite {
  const key = keyOf(sprite)
  let gray = grayed.get(key)
  if (!gray) {
    const { w, h } = sprite
    const canvas = makeCanvas(w, h)
    const pen = penOf(canvas)
    drawSprite(pen, sprite, 0, 0)
    const cover = (how: GlobalCompositeOperation, colour: string) => {
      pen.globalCompositeOperation = how
      pen.fillStyle = colour
      pen.fillRect(0, 0, w, h)
    }
    cover('saturation', '#808080')
    cover('multiply', '#a2a4ab')
    pen.globalCompositeOperation = 'destination-in'
    drawSprite(pen, sprite, 0, 0)
    gray = { ...sprite, name: `${sprite.name}:gray`, src: canvas, sx: 0, sy: 0 }
    grayed.set(key, gray)
  }
  return gray
}

interface Outline {
  c: HTMLCanvasElement
  pad: number
}
const outlines = keptUntilAtlas<Outline>()

/** A ring around a picture's outside, `pad` pixels wide. Draw it `pad` pixels further up and left than the picture. */
export function outlineSprite(sprite: IsoSprite, pad: number, colour: string): Outline {
  const key = keyOf(sprite, `${pad}|${colour}`)
  let outline = outlines.get(key)
  if (!outline) {
    const shape = silhouette(sprite, pad, colour)
    const canvas = makeCanvas(shape.width, shape.height)
    const pen = penOf(canvas)
    for (let dy = -pad; dy <= pad; dy++)
      for (let dx = -pad; dx <= pad; dx++) if (dx * dx + dy * dy <= pad * pad + 1) pen.drawImage(shape, dx, dy)
    pen.globalCompositeOperation = 'destination-out'
    pen.drawImage(shape, 0, 0)
    outline = { c: canvas, pad }
    outlines.set(key, outline)
  }
  return outline
}

/** Pixels more transparent than this are the shadow on the ground, not part of the building. */
const SOLID = 128

function silhouette(sprite: IsoSprite, pad: number, colour: string): HTMLCanvasElement {
  const canvas = makeCanvas(sprite.w + 2 * pad, sprite.h + 2 * pad)
  const pen = penOf(canvas, true)
  drawSprite(pen, sprite, pad, pad)
  const image = pen.getImageData(0, 0, canvas.width, canvas.height)
  for (let at = 3; at < image.data.length; at += 4) image.data[at] = (image.data[at] ?? 0) >= SOLID ? 255 : 0
  pen.putImageData(image, 0, 0)
  pen.globalCompositeOperation = 'source-in'
  pen.fillStyle = colour
  pen.fillRect(0, 0, canvas.width, canvas.height)
  return canvas
}

interface Page {
  canvas: HTMLCanvasElement
  pen: CanvasRenderingContext2D
  x: number
  y: number
  /** The height of the row of pictures that is being filled. */
  row: number
}
/** The width and height of a page in pixels: `SMALL_PAGE` for pictures at full size, `PAGE` for smaller copies. */
const SMALL_PAGE = 512
const PAGE = 1024
const pages = keptUntilAtlas<Page>()
const scaled = keptUntilAtlas<IsoSprite>()
/** The copies at full size. Every car looks up its own in every frame, so that must be quick. */
const whole = new WeakMap<IsoSprite, IsoSprite>()

/**
 * Returns a copy of a picture to draw, smaller if the map is seen from afar. Copies share a few small canvases, because
 * browsers interrupt a frame that draws from more than 32 MB of pictures. The sheets alone have 24 MB.
 */
export function scaledSprite(sprite: IsoSprite, scale: number): IsoSprite {
  if (scale === 1) return wholeCopy(sprite)
  const key = keyOf(sprite, `${scale}`)
  let copy = scaled.get(key)
  if (!copy) {
    copy = pageSprite({ ...sprite, name: `${sprite.name}@${scale}` }, readyToShrink(sprite, scale), scale)
    scaled.set(key, copy)
  }
  return copy
}

function wholeCopy(sprite: IsoSprite): IsoSprite {
  let copy = whole.get(sprite)
  if (!copy) {
    const fits = Math.max(sprite.w, sprite.h) < SMALL_PAGE
    copy = fits ? pageSprite(sprite, readyToShrink(sprite, 1)) : sprite
    whole.set(sprite, copy)
  }
  return copy
}

/** Copies a picture onto a page: a canvas that holds many pictures. */
export function pageSprite(sprite: IsoSprite, picture: HTMLCanvasElement, scale = 1): IsoSprite {
  const w = sprite.w * scale
  const h = sprite.h * scale
  const page = roomFor(Math.max(1, Math.ceil(w)), Math.max(1, Math.ceil(h)), scale)
  page.pen.drawImage(picture, page.x, page.y, w, h)
  const copy = { ...sprite, src: page.canvas, sx: page.x, sy: page.y, w, h }
  page.x += Math.ceil(w) + 1
  page.row = Math.max(page.row, Math.ceil(h))
  if (scale === 1) whole.set(copy, copy)
  return copy
}

/** The page for copies of this scale. Its `x` and `y` are set to a free place of `w` by `h` pixels. */
function roomFor(w: number, h: number, scale: number): Page {
  const side = scale === 1 ? SMALL_PAGE : PAGE
  let page = pages.get(`${scale}`)
  if (page && page.x + w + 1 > side) {
    page.x = 0
    page.y += page.row + 1
    page.row = 0
  }
  if (!page || page.y + h + 1 > side) {
    const canvas = makeCanvas(side, side)
    page = { canvas, pen: penOf(canvas), x: 0, y: 0, row: 0 }
    page.pen.imageSmoothingQuality = 'high'
    pages.set(`${scale}`, page)
  }
  return page
}

/**
 * Cuts the picture out of its sheet, so that the pictures next to it don't show at its edges. Halves it if it will
 * become much smaller.
 */
function readyToShrink(sprite: IsoSprite, scale: number): HTMLCanvasElement {
  const cut = makeCanvas(sprite.w, sprite.h)
  drawSprite(penOf(cut), sprite, 0, 0)
  if (scale >= 0.5) return cut
  const half = makeCanvas(sprite.w / 2, sprite.h / 2)
  const pen = penOf(half)
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(cut, 0, 0, sprite.w / 2, sprite.h / 2)
  return half
}
