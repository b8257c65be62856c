// Draws an app's icon on a sign: a picture, a drawing or an emoji.
import type { Pen } from '#games/world3d/painting.ts'
import { APP_ICONS, type Drawing, PAINTS } from '#ui/icons/app-drawings.ts'

export type Picture = CanvasImageSource & { width: number; height: number }
/** Loads a picture; returns null if that fails. */
export type LoadPicture = (address: string) => Promise<Picture | null>

/** Drawings for signs that belong to no app: a plus for the free lot, crossed swords for the arena. */
const MORE: Readonly<Record<string, Drawing>> = {
  'oasis:lot': { line: 'M12 4.5V19.5M4.5 12H19.5' },
  arena: {
    line: 'M4 4L16.5 16.5M4 4V7.5L14.5 18M13 19.5L19 13.5M16.8 16.8L20 20',
    accentLine: 'M20 4L13.8 10.2M20 4V7.5L15.6 11.9M10.2 13.8L7.5 16.5M5 13.5L11 19.5M7.2 16.8L4 20',
  },
}

const EMOJI_FONT = '"Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", "Segoe UI Symbol", sans-serif'

/** The address of a glyph that is a picture ("img:./brand/mark.png"); null for any other glyph. */
export const pictureOfGlyph = (glyph: string): string | null => (glyph.startsWith('img:') ? glyph.slice(4) : null)

/** Draws an icon. A disc takes the place of a picture that is not loaded. */
export function paintGlyph(
  pen: Pen,
  { id, glyph }: { id: string; glyph: string },
  [x, y, size]: readonly [x: number, y: number, size: number],
  picture: Picture | null,
): void {
  const drawing = Object.hasOwn(APP_ICONS, id) ? APP_ICONS[id] : MORE[id]
  if (picture) pen.drawImage(picture, x - size / 2, y - size / 2, size, size)
  else if (pictureOfGlyph(glyph)) {
    pen.fillStyle = 'rgb(255 255 255 / 0.85)'
    pen.beginPath()
    pen.arc(x, y, 0.32 * size, 0, Math.PI * 2)
    pen.fill()
  } else if (drawing) {
    pen.save()
    pen.translate(x - size / 2, y - size / 2)
    pen.scale(size / 24, size / 24)
    paintDrawing(pen, drawing)
    pen.restore()
  } else {
    pen.fillStyle = '#fff'
    pen.textAlign = 'center'
    pen.textBaseline = 'middle'
    pen.font = `${Math.round(0.86 * size)}px ${EMOJI_FONT}`
    pen.fillText(glyph, x, y + 0.04 * size)
  }
}

/** Returns the colour to use on a sign for a colour in the drawing. The drawings are made for web pages. */
const onSign = (paint: string): string =>
  paint.startsWith('var(--violet') ? '#c9aef5' : paint === 'currentColor' ? '#fff6e2' : '#1a1426'

function paintDrawing(pen: Pen, drawing: Drawing): void {
  pen.lineCap = pen.lineJoin = 'round'
  for (const [kind, path] of Object.entries(drawing)) {
    const paint: { fill?: string; stroke?: string; strokeWidth?: number } = PAINTS[kind as keyof typeof PAINTS]
    const shape = new Path2D(path)
    if (paint.stroke) {
      pen.strokeStyle = onSign(paint.stroke)
      pen.lineWidth = paint.strokeWidth ?? 1.6
      pen.stroke(shape)
    }
    if (paint.fill && paint.fill !== 'none') {
      pen.fillStyle = onSign(paint.fill)
      pen.fill(shape)
    }
  }
}
