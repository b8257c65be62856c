// The face of a look, painted on a see-through canvas of 256 by 256 that lies over the front of the skull. The left
// half of the picture is the person's right.
import { mulberry32 } from '#common/seeded.ts'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import { shade } from '../solids/solids.ts'

const { PI } = Math
export const FACE_PICTURE_SIZE = 256
const EYE_LINE = 117.76
const MOUTH_LINE = 189.44
const MIDDLE = 128
const PHOTO_MIDDLE = 135.68
/** An eye. `out` is the direction away from the nose: -1 is left in the picture, 1 is right. */
interface Side {
  x: number
  out: 1 | -1
}
const SIDES: readonly Side[] = [
  { x: 81.92, out: -1 },
  { x: 174.08, out: 1 },
]

const INK = '#2a1c16'
const WHITE = '#fbfaf6'

/** A mood replaces the look's own eyes and mouth. An empty text means no mood. */
export type Mood = '' | 'hurt' | 'ko' | 'happy'

type Pen = CanvasRenderingContext2D
type Path = (pen: Pen) => void

function stroke(pen: Pen, colour: string, width: number, path: Path): void {
  pen.strokeStyle = colour
  pen.lineWidth = width
  pen.lineCap = pen.lineJoin = 'round'
  pen.beginPath()
  path(pen)
  pen.stroke()
}

function fill(pen: Pen, colour: string, path: Path): void {
  pen.fillStyle = colour
  pen.beginPath()
  path(pen)
  pen.fill()
}

const lines =
  (...points: (readonly [number, number])[]): Path =>
  (pen) => {
    for (const [x, y] of points) pen.lineTo(x, y)
  }
const curve =
  (x0: number, y0: number, cx: number, cy: number, x1: number, y1: number): Path =>
  (pen) => {
    pen.moveTo(x0, y0)
    pen.quadraticCurveTo(cx, cy, x1, y1)
  }
const disc =
  (x: number, y: number, r: number): Path =>
  (pen) =>
    pen.arc(x, y, r, 0, 2 * PI)
const oval =
  (x: number, y: number, wide: number, high: number): Path =>
  (pen) =>
    pen.ellipse(x, y, wide, high, 0, 0, 2 * PI)

/** White hair has grey brows. Brows rise towards the nose, because the other way round everybody would look angry. */
function drawBrow(pen: Pen, { brows, hairColor }: AvatarLook, { x, out }: Side): void {
  if (brows === 'none') return
  const colour = shade(hairColor === '#e9e7e3' ? '#8e8e93' : hairColor, 0.85)
  const width = brows === 'thick' ? 13 : brows === 'thin' ? 5 : 8
  const inner = x - 26 * out
  const outer = x + 24 * out
  const path =
    brows === 'arched'
      ? curve(inner, EYE_LINE - 35, x - 2 * out, EYE_LINE - 50, outer, EYE_LINE - 29)
      : curve(inner, EYE_LINE - 39, x, EYE_LINE - 44, outer, EYE_LINE - 32)
  stroke(pen, colour, width, path)
}

function drawEye(pen: Pen, look: AvatarLook, mood: Mood, { x, out }: Side): void {
  const y = EYE_LINE
  if (mood === 'ko') {
    for (const rise of [13, -13]) stroke(pen, INK, 7, lines([x - 13, y - rise], [x + 13, y + rise]))
  } else if (mood === 'hurt') {
    stroke(pen, INK, 7, lines([x + 14 * out, y - 12], [x - 10 * out, y], [x + 14 * out, y + 12]))
  } else if (mood === 'happy' || look.eyeShape === 'happy') {
    stroke(pen, INK, 7, (arc) => arc.arc(x, y + 6, 15, 1.1 * PI, 1.9 * PI))
  } else drawOpenEye(pen, look, { x, out })
}

const EYE_SIZES = { round: [19, 18], almond: [22, 14], lashes: [19, 18], sleepy: [19, 12], happy: [19, 18] } as const

function drawOpenEye(pen: Pen, { eyeShape, eyes, skin }: AvatarLook, { x, out }: Side): void {
  const y = EYE_LINE
  const [wide, high] = EYE_SIZES[eyeShape]
  const sleepy = eyeShape === 'sleepy'
  fill(pen, WHITE, oval(x, y, wide, high))
  pen.save()
  pen.beginPath()
  oval(x, y, wide, high)(pen)
  pen.clip()
  fill(pen, eyes, disc(x + out, y + 1, 13))
  fill(pen, '#120d0b', disc(x + out, y + 1, 6.5))
  fill(pen, '#ffffff', disc(x - 4, y - 5, 4))
  if (sleepy) fill(pen, skin, (lid) => lid.rect(x - wide - 2, y - high - 4, 2 * wide + 4, 0.95 * high + 4))
  pen.restore()
  const rim: Path = sleepy
    ? lines([x - wide, y - 1], [x + wide, y - 1])
    : (arc) => arc.ellipse(x, y, wide, high, 0, 1.05 * PI, 1.95 * PI)
  stroke(pen, INK, eyeShape === 'lashes' ? 4.5 : 2.5, rim)
  if (eyeShape !== 'lashes') return
  for (const lash of [-5, 0, 5]) {
    const root = x + out * (wide - 3) + lash
    const tip = x + out * (wide + 6) + lash
    stroke(pen, INK, 3, lines([root, y - high + 4], [tip, y - high - 5]))
  }
}

const MOUTHS = {
  neutral: lines([110, MOUTH_LINE + 2], [146, MOUTH_LINE + 2]),
  smirk: curve(110, MOUTH_LINE + 4, 134, MOUTH_LINE + 8, 150, MOUTH_LINE - 6),
  smile: curve(104, MOUTH_LINE - 3, MIDDLE, MOUTH_LINE + 16, 152, MOUTH_LINE - 3),
} as const
const ZIGZAG = lines(...[2, -4, 8, -4, 8, -4, 8].map((down, at) => [102 + (at * 52) / 6, MOUTH_LINE + down] as const))

function drawMouth(pen: Pen, { mouth, lips, skin }: AvatarLook, mood: Mood): void {
  const y = MOUTH_LINE
  const colour = lips || shade(skin, 0.6)
  if (mood === 'ko') {
    stroke(pen, colour, 5, ZIGZAG)
    return
  }
  const shape = mood === 'hurt' ? 'open' : mood === 'happy' ? 'grin' : mouth
  if (shape !== 'open' && shape !== 'grin') {
    stroke(pen, colour, lips ? 9 : 5, MOUTHS[shape])
    return
  }
  const outline: Path = (path) => {
    curve(98, y - 6, MIDDLE, y + (shape === 'open' ? 34 : 24), 158, y - 6)(path)
    path.closePath()
  }
  fill(pen, '#5a1f22', outline)
  fill(pen, WHITE, lines([102, y - 4], [154, y - 4], [150, y + 4], [106, y + 4]))
  if (shape === 'open') fill(pen, '#e0707a', oval(MIDDLE, y + 18, 12, 7))
  stroke(pen, colour, lips ? 6 : 4, outline)
}

function drawFreckles(pen: Pen): void {
  const next = mulberry32(7)
  for (let dot = 0; dot < 18; dot++) {
    const x = MIDDLE + (dot % 2 ? 1 : -1) * (22 + 40 * next())
    fill(pen, 'rgba(120,70,40,0.55)', disc(x, EYE_LINE + 28 + 18 * next(), 2.2))
  }
}

function drawStubble(pen: Pen, hairColor: string): void {
  const at = (share: number) => share * FACE_PICTURE_SIZE
  pen.globalAlpha = 0.22
  fill(pen, hairColor, (jaw) => {
    jaw.moveTo(at(0.14), at(0.6))
    jaw.quadraticCurveTo(at(0.2), at(0.98), MIDDLE, at(1))
    jaw.quadraticCurveTo(at(0.8), at(0.98), at(0.86), at(0.6))
    jaw.lineTo(at(0.7), at(0.66))
    jaw.quadraticCurveTo(MIDDLE, at(0.6), at(0.3), at(0.66))
  })
  pen.globalAlpha = 1
}

/** The photograph in an oval that fades into the skin. */
function drawPhoto(pen: Pen, photo: HTMLImageElement): void {
  const wide = 0.8 * FACE_PICTURE_SIZE
  const high = 0.94 * FACE_PICTURE_SIZE
  const scale = Math.max(wide / photo.naturalWidth, high / photo.naturalHeight)
  const shownWide = photo.naturalWidth * scale
  const shownHigh = photo.naturalHeight * scale
  pen.save()
  pen.beginPath()
  oval(MIDDLE, PHOTO_MIDDLE, wide / 2, high / 2)(pen)
  pen.clip()
  pen.drawImage(photo, MIDDLE - shownWide / 2, PHOTO_MIDDLE - shownHigh / 2, shownWide, shownHigh)
  const inner = 0.24 * FACE_PICTURE_SIZE
  const fade = pen.createRadialGradient(MIDDLE, PHOTO_MIDDLE, inner, MIDDLE, PHOTO_MIDDLE, high / 2)
  fade.addColorStop(0.82, 'rgba(0,0,0,1)')
  fade.addColorStop(1, 'rgba(0,0,0,0)')
  pen.globalCompositeOperation = 'destination-in'
  pen.fillStyle = fade
  pen.fillRect(0, 0, FACE_PICTURE_SIZE, FACE_PICTURE_SIZE)
  pen.restore()
}

/**
 * Draws the photograph if the look has one and it is loaded, otherwise the features. `bold` enlarges them, so that they
 * can be seen from afar.
 */
export function drawFace(
  canvas: HTMLCanvasElement,
  look: AvatarLook,
  photo: HTMLImageElement | null,
  mood: Mood = '',
  bold = 1,
): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  pen.clearRect(0, 0, FACE_PICTURE_SIZE, FACE_PICTURE_SIZE)
  if (look.face === 'photo' && photo?.naturalWidth) drawPhoto(pen, photo)
  else drawFeatures(pen, look, mood, bold)
}

/** Draws something enlarged `times` times, with the point `x`, `y` as its middle. */
function larger(pen: Pen, times: number, x: number, y: number, draw: () => void): void {
  pen.save()
  pen.translate(x * (1 - times), y * (1 - times))
  pen.scale(times, times)
  draw()
  pen.restore()
}

function drawFeatures(pen: Pen, look: AvatarLook, mood: Mood, bold: number): void {
  // Brows are enlarged less, or they would meet.
  for (const { x, out } of SIDES) larger(pen, 0.7 + 0.3 * bold, x, EYE_LINE + 20, () => drawBrow(pen, look, { x, out }))
  for (const side of SIDES) larger(pen, bold, side.x, EYE_LINE, () => drawEye(pen, look, mood, side))
  if (look.blush)
    for (const { x, out } of SIDES) fill(pen, 'rgba(240,110,120,0.34)', oval(x + 6 * out, EYE_LINE + 40, 20, 11))
  if (look.freckles) drawFreckles(pen)
  if (look.beard === 'stubble') drawStubble(pen, look.hairColor)
  stroke(pen, shade(look.skin, 0.72), 4, curve(121, EYE_LINE + 38, MIDDLE, EYE_LINE + 45, 135, EYE_LINE + 38))
  larger(pen, bold, MIDDLE, MOUTH_LINE, () => drawMouth(pen, look, mood))
}
