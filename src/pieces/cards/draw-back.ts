// Draws the back of a trading card, with the product's logo, name and slogan.
import { toBase64, utf8 } from '#common/bytes.ts'
import { loadPicture } from '#common/picture.ts'
import { newSurface } from '../pictures/surface.ts'
import { CARD, CARD_PALETTE as COLOUR, faded, type Picture, SCALE } from './face.ts'
import {
  drawCardGround,
  drawFoilRim,
  drawSheen,
  foilGradient,
  newCardSurface,
  type Pen,
  panel,
  roundedRectPath,
  setLetters,
  withStops,
  write,
} from './steps.ts'

const MARK_SIDE = 240

interface Shape {
  width: number
  height: number
}

/** The back's size in card units for a card of this shape. */
export function backSize({ width, height }: Shape): Shape {
  const aspect = width / height
  return aspect >= 1
    ? { width: Math.round(CARD.height * aspect), height: CARD.height }
    : { width: CARD.width, height: Math.round(CARD.width / aspect) }
}

/**
 * Draws the back of a card. `mark` is the logo, as SVG rectangles inside `viewBox`. If it can't be loaded, the back is
 * drawn without it.
 */
export async function drawCardBack(mark: string, viewBox: string, shape: Shape = CARD): Promise<HTMLCanvasElement> {
  const { width, height } = backSize(shape)
  const { surface, pen } = newCardSurface(width, height)
  if (!pen) return surface
  drawCardGround(pen, width, height)
  drawGlowAndGrid(pen, width, height)
  const frame = [60, 130, width - 120, height - 260] as const
  panel(pen, frame, { radius: 18, fill: faded(COLOUR.panel, 0.7), border: foilGradient(pen, frame), line: 2 })
  setLetters(pen, 'backBrand', 12)
  write(pen, 'QUENRIX', [width / 2 + 6, height - 88], COLOUR.copperHi, 'center')
  setLetters(pen, 'slogan', 3)
  write(pen, 'ONE WALLET FOR EVERY KEY', [width / 2 + 1, height - 60], COLOUR.muted, 'center')
  const picture = await loadPicture(markUrl(mark, viewBox)).catch(() => null)
  if (picture) {
    pen.imageSmoothingEnabled = false
    pen.drawImage(inWholePixels(picture, viewBox), (width - MARK_SIDE) / 2, 220, MARK_SIDE, MARK_SIDE)
  }
  drawSheen(pen, width, height)
  drawFoilRim(pen, width, height)
  return surface
}

/**
 * Enlarges the logo so that each of its squares is a whole number of pixels wide. Otherwise, thin lines would show
 * between them.
 */
function inWholePixels(picture: Picture, viewBox: string): HTMLCanvasElement {
  const cells = Number(viewBox.split(' ')[2]) || MARK_SIDE
  const side = cells * Math.max(1, Math.round((SCALE * MARK_SIDE) / cells))
  const surface = newSurface(side, side)
  surface.getContext('2d')?.drawImage(picture, 0, 0, side, side)
  return surface
}

const markUrl = (mark: string, viewBox: string): string =>
  `data:image/svg+xml;base64,${toBase64(
    utf8(
      `<svg xmlns="http://www.w3.org/2000/svg" width="${MARK_SIDE}" height="${MARK_SIDE}" viewBox="${viewBox}" shape-rendering="crispEdges">${mark}</svg>`,
    ),
  )}`

function drawGlowAndGrid(pen: Pen, width: number, height: number): void {
  const middle = [width / 2, 0.45 * height] as const
  pen.save()
  roundedRectPath(pen, [0, 0, width, height], CARD.radius)
  pen.clip()
  pen.fillStyle = withStops(pen.createRadialGradient(...middle, 40, ...middle, 0.75 * width), [
    [0, faded(COLOUR.copper, 0.22)],
    [1, faded(COLOUR.copper, 0)],
  ])
  pen.fillRect(0, 0, width, height)
  pen.lineWidth = 1
  pen.strokeStyle = faded(COLOUR.copper, 0.07)
  pen.beginPath()
  for (let x = 0.5; x < width; x += 20) {
    pen.moveTo(x, 0)
    pen.lineTo(x, height)
  }
  for (let y = 0.5; y < height; y += 20) {
    pen.moveTo(0, y)
    pen.lineTo(width, y)
  }
  pen.stroke()
  pen.restore()
}
