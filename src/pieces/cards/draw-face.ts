// Draws the front of a trading card.
import type { Attribute } from '#common/types/wallet.ts'
import { newSurface } from '../pictures/surface.ts'
import { CHIP_HEIGHT, type ChipRows, layChips } from './chips.ts'
import { CARD, type CardFace, CARD_PALETTE as COLOUR, faded, type Picture } from './face.ts'
import {
  drawCardGround,
  drawFoilRim,
  drawSheen,
  fitTextToWidth,
  foilGradient,
  newCardSurface,
  type Pen,
  panel,
  roundedRectPath,
  setLetters,
  withStops,
  write,
} from './steps.ts'

const MARGIN = 24
const INNER = CARD.width - 2 * MARGIN
const RIGHT = CARD.width - MARGIN
const WINDOW = [MARGIN, 64, INNER, INNER] as const
const MIDDLE = [250, 290] as const
/** Pictures that are narrower or lower than this count as pixel art, and are drawn without smoothing. */
const SMOOTH_FROM = 256

type Front = Pick<CardFace, 'name' | 'collection' | 'subtitle' | 'caption' | 'attributes'> & { image: Picture | null }

/** Draws 1500 × 2100 pixels. Load the fonts first (`loadCardFonts`). */
export function drawCardFace(face: Front): HTMLCanvasElement {
  const { surface, pen } = newCardSurface(CARD.width, CARD.height)
  if (!pen) return surface
  drawCardGround(pen, CARD.width, CARD.height)
  drawHeader(pen, face)
  drawWindow(pen, face.image)
  setLetters(pen, 'title')
  write(pen, fitTextToWidth(pen, face.name, INNER), [MARGIN, 540], COLOUR.bone)
  if (face.caption) {
    setLetters(pen, 'small')
    write(pen, fitTextToWidth(pen, face.caption, INNER), [MARGIN, 562], COLOUR.muted)
  }
  drawChips(pen, layChips(face.attributes, !!face.caption, { trait: traitWidth(pen), badge: smallWidth(pen) }))
  drawFooter(pen)
  drawSheen(pen, CARD.width, CARD.height)
  drawFoilRim(pen, CARD.width, CARD.height)
  return surface
}

function drawHeader(pen: Pen, { collection, subtitle }: Front): void {
  setLetters(pen, 'header', 2)
  const taken = subtitle ? pen.measureText(subtitle).width + 28 : 0
  write(pen, fitTextToWidth(pen, collection.toUpperCase(), INNER - taken - 8), [MARGIN, 42], COLOUR.copper)
  if (!subtitle) return
  setLetters(pen, 'pill')
  const width = pen.measureText(subtitle).width + 18
  const box = [RIGHT - width, 31, width, 22] as const
  panel(pen, box, { radius: 11, fill: COLOUR.panel, border: foilGradient(pen, box), line: 1.5 })
  write(pen, subtitle, [RIGHT - width / 2, 42], COLOUR.bone, 'center')
}

function drawWindow(pen: Pen, image: Picture | null): void {
  const [x, y, side] = WINDOW
  pen.save()
  roundedRectPath(pen, WINDOW, 12)
  pen.clip()
  pen.fillStyle = COLOUR.panel
  pen.fillRect(...WINDOW)
  if (image) drawPicture(pen, image)
  else {
    setLetters(pen, 'noPicture', 2)
    write(pen, 'NO IMAGE', MIDDLE, COLOUR.faint, 'center')
  }
  pen.fillStyle = withStops(pen.createRadialGradient(...MIDDLE, 0.45 * side, ...MIDDLE, 0.78 * side), [
    [0, '#00000000'],
    [1, faded('#000000', 0.35)],
  ])
  pen.fillRect(x, y, side, side)
  pen.restore()
  roundedRectPath(pen, WINDOW, 12)
  pen.lineWidth = 1.5
  pen.strokeStyle = faded(COLOUR.copper, 0.35)
  pen.stroke()
}

/**
 * The picture is drawn on squares with these sides, in pixels, one after the other. The small squares mix its details,
 * and the larger one at the end hides the pixels.
 */
const BLUR_SIDES = [160, 40, 20, 80]

/** Blurs a picture by shrinking it and enlarging it again. Safari's canvas has no other way. */
function blurred(image: Picture): CanvasImageSource {
  let from: CanvasImageSource = image
  for (const side of BLUR_SIDES) {
    const surface = newSurface(side, side)
    const pen = surface.getContext('2d')
    if (!pen) return from
    pen.imageSmoothingQuality = 'high'
    pen.drawImage(from, 0, 0, side, side)
    from = surface
  }
  return from
}

/**
 * Draws the whole picture in the middle of the window. Any space around it shows the same picture, blurred and dark.
 */
function drawPicture(pen: Pen, image: Picture): void {
  const [x, y, side] = WINDOW
  const { naturalWidth, naturalHeight } = image
  const scale = Math.min(side / naturalWidth, side / naturalHeight)
  const width = naturalWidth * scale
  const height = naturalHeight * scale
  if (width < side || height < side) {
    pen.imageSmoothingQuality = 'high'
    pen.drawImage(blurred(image), x - 40, y - 40, side + 80, side + 80)
    pen.fillStyle = faded('#000000', 0.45)
    pen.fillRect(...WINDOW)
  }
  pen.imageSmoothingEnabled = naturalWidth >= SMOOTH_FROM && naturalHeight >= SMOOTH_FROM
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(image, x + (side - width) / 2, y + (side - height) / 2, width, height)
}

const smallWidth = (pen: Pen) => (text: string) => {
  setLetters(pen, 'small')
  return pen.measureText(text).width
}

const traitWidth =
  (pen: Pen) =>
  ({ name, value }: Attribute) => {
    setLetters(pen, 'traitName', 1)
    const named = pen.measureText(name.toUpperCase()).width
    return Math.max(named, smallWidth(pen)(value))
  }

function drawChips(pen: Pen, { chips, badge }: ChipRows): void {
  for (const { x, y, width, trait } of chips) {
    const box = [x, y, width, CHIP_HEIGHT] as const
    const border = trait.rarity ? foilGradient(pen, box) : COLOUR.line
    panel(pen, box, { radius: 6, fill: COLOUR.panel, border, line: 1 })
    setLetters(pen, 'traitName', 1)
    write(pen, fitTextToWidth(pen, trait.name.toUpperCase(), width - 20), [x + 11, y + 9], COLOUR.faint)
    setLetters(pen, 'small')
    write(pen, fitTextToWidth(pen, trait.value, width - 20), [x + 11, y + 20], COLOUR.bone)
  }
  if (!badge) return
  const { x, y, width, text } = badge
  panel(pen, [x, y, width, CHIP_HEIGHT], { radius: 6, fill: COLOUR.panel, border: COLOUR.line, line: 1 })
  setLetters(pen, 'small')
  write(pen, text, [x + width / 2, y + 14], COLOUR.copper, 'center')
}

function drawFooter(pen: Pen): void {
  pen.lineWidth = 1
  pen.strokeStyle = faded(COLOUR.copper, 0.3)
  pen.beginPath()
  for (const [from, to] of [
    [24, 204],
    [296, 476],
  ] as const) {
    pen.moveTo(from, 678)
    pen.lineTo(to, 678)
  }
  pen.stroke()
  setLetters(pen, 'brand', 4)
  write(pen, 'QUENRIX', [252, 678], COLOUR.copper, 'center')
}
