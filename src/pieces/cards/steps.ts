// The drawing steps that the fronts and backs of cards share. Lengths are card units.
import { newSurface } from '../pictures/surface.ts'
import { CARD, CARD_PALETTE, FONTS, faded, SCALE } from './face.ts'

export type Pen = CanvasRenderingContext2D
type Box = readonly [x: number, y: number, width: number, height: number]

/** Creates a canvas on which lengths are in card units. `pen` is null if the device can't draw on it. */
export function newCardSurface(width: number, height: number): { surface: HTMLCanvasElement; pen: Pen | null } {
  const surface = newSurface(SCALE * width, SCALE * height)
  const pen = surface.getContext('2d')
  pen?.scale(SCALE, SCALE)
  if (pen) pen.textBaseline = 'middle'
  return { surface, pen }
}

export function roundedRectPath(pen: Pen, [x, y, width, height]: Box, radius: number): void {
  const right = x + width
  const bottom = y + height
  pen.beginPath()
  pen.moveTo(x + radius, y)
  pen.lineTo(right - radius, y)
  pen.quadraticCurveTo(right, y, right, y + radius)
  pen.lineTo(right, bottom - radius)
  pen.quadraticCurveTo(right, bottom, right - radius, bottom)
  pen.lineTo(x + radius, bottom)
  pen.quadraticCurveTo(x, bottom, x, bottom - radius)
  pen.lineTo(x, y + radius)
  pen.quadraticCurveTo(x, y, x + radius, y)
  pen.closePath()
}

type Stops = readonly (readonly [at: number, colour: string])[]

export function withStops(gradient: CanvasGradient, stops: Stops): CanvasGradient {
  for (const [at, colour] of stops) gradient.addColorStop(at, colour)
  return gradient
}

export const foilGradient = (pen: Pen, [x, y, width, height]: Box): CanvasGradient =>
  withStops(pen.createLinearGradient(x, y, x + width, y + height), [
    [0, CARD_PALETTE.foilA],
    [0.5, CARD_PALETTE.foilB],
    [1, CARD_PALETTE.foilC],
  ])

/** Draws a filled panel with a thin border. */
export function panel(
  pen: Pen,
  box: Box,
  look: { radius: number; fill: string; border: string | CanvasGradient; line: number },
): void {
  roundedRectPath(pen, box, look.radius)
  pen.fillStyle = look.fill
  pen.fill()
  pen.lineWidth = look.line
  pen.strokeStyle = look.border
  pen.stroke()
}

/** Sets the font and the spacing for whatever is measured or written next. */
export function setLetters(pen: Pen, font: keyof typeof FONTS, spacing = 0): void {
  pen.font = FONTS[font]
  pen.letterSpacing = `${spacing}px`
}

export function write(
  pen: Pen,
  text: string,
  [x, y]: readonly [number, number],
  colour: string,
  align: CanvasTextAlign = 'left',
): void {
  pen.textAlign = align
  pen.fillStyle = colour
  pen.fillText(text, x, y)
}

/** The text, cut with "…" if it is wider than `most` in the current font. */
export function fitTextToWidth(pen: Pick<Pen, 'measureText'>, text: string, most: number): string {
  const fits = (tried: string) => pen.measureText(tried).width <= most
  if (fits(text)) return text
  // A stranger's text may be as long as a novel, so find the place to cut by halving, not letter by letter.
  let shortest = 1
  let longest = text.length
  while (shortest < longest) {
    const length = Math.ceil((shortest + longest) / 2)
    if (fits(`${text.slice(0, length)}…`)) shortest = length
    else longest = length - 1
  }
  return `${text.slice(0, shortest)}…`
}

/** Draws the dark background with its thin diagonal lines. */
export function drawCardGround(pen: Pen, width: number, height: number): void {
  roundedRectPath(pen, [0, 0, width, height], CARD.radius)
  pen.fillStyle = withStops(pen.createLinearGradient(0, 0, 0.4 * width, height), [
    [0, CARD_PALETTE.ground0],
    [1, CARD_PALETTE.ground1],
  ])
  pen.fill()
  pen.save()
  pen.clip()
  pen.lineWidth = 1
  pen.strokeStyle = faded(CARD_PALETTE.copper, 0.045)
  pen.beginPath()
  for (let x = -height; x < width + height; x += 9) {
    pen.moveTo(x, 0)
    pen.lineTo(x + height, height)
  }
  pen.stroke()
  pen.restore()
}

/** Draws a faint shine in two corners of the card. */
export function drawSheen(pen: Pen, width: number, height: number): void {
  roundedRectPath(pen, [0, 0, width, height], CARD.radius)
  pen.fillStyle = withStops(pen.createLinearGradient(0, 0, width, height), [
    [0, faded('#ffffff', 0.07)],
    [0.35, '#ffffff00'],
    [0.65, '#ffffff00'],
    [1, faded('#ffffff', 0.05)],
  ])
  pen.fill()
}

export function drawFoilRim(pen: Pen, width: number, height: number): void {
  roundedRectPath(pen, [7, 7, width - 14, height - 14], 16)
  pen.lineWidth = 3
  pen.strokeStyle = foilGradient(pen, [0, 0, width, height])
  pen.stroke()
  roundedRectPath(pen, [12, 12, width - 24, height - 24], 12)
  pen.lineWidth = 1
  pen.strokeStyle = faded(CARD_PALETTE.bone, 0.12)
  pen.stroke()
}
