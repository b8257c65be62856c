// The grey pictures that give hair its strands or its curls, each drawn once and shared by everybody.
import { CanvasTexture, RepeatWrapping } from 'three'
import { type Draw, hashUtf16, mulberry32 } from '#common/seeded.ts'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import { forAll } from '../../world3d/track.ts'

const { PI, sin } = Math
const SIZE = 256

type Pen = CanvasRenderingContext2D
const grey = (tone: number, opacity: number) => {
  const whole = Math.floor(tone)
  return `rgba(${whole},${whole},${whole},${opacity})`
}

function fill(pen: Pen, tone: number): void {
  pen.fillStyle = grey(tone, 1)
  pen.fillRect(0, 0, SIZE, SIZE)
}

function drawCurls(pen: Pen, next: Draw): void {
  fill(pen, 150)
  for (let curl = 0; curl < 700; curl++) {
    const x = SIZE * next()
    const y = SIZE * next()
    const r = 3 + 5 * next()
    const bright = 175 + 80 * next()
    const ring = (cx: number, cy: number, from: number, to: number, colour: string) => {
      pen.strokeStyle = colour
      pen.beginPath()
      pen.arc(cx, cy, r, from * PI, to * PI)
      pen.stroke()
    }
    // Draw copies beyond the edges, too, so that the picture repeats without a seam.
    for (const [dx, dy] of [
      [0, 0],
      [-SIZE, 0],
      [SIZE, 0],
      [0, -SIZE],
      [0, SIZE],
    ] as const) {
      pen.lineWidth = 1.6 + 1.2 * next()
      ring(x + dx + 1, y + dy + 1, 0, 2, grey(0.55 * bright, 0.8))
      ring(x + dx, y + dy, 0.9, 2.2, grey(bright, 0.95))
    }
  }
}

function drawStrands(pen: Pen, next: Draw): void {
  fill(pen, 196)
  for (let strand = 0; strand < 420; strand++) {
    const x = SIZE * next()
    const tone = 120 + 135 * next()
    const wave = 2.2 * next()
    const phase = 6.28 * next()
    pen.lineWidth = 0.7 + 1.4 * next()
    pen.strokeStyle = grey(tone, 0.55 + 0.4 * next())
    for (const copy of [x, x + SIZE, x - SIZE]) {
      pen.beginPath()
      for (let y = 0; y <= SIZE; y += 8) pen.lineTo(copy + sin(y / 40 + phase) * wave, y)
      pen.stroke()
    }
  }
  const top = 0.16 * SIZE
  const bottom = 0.5 * SIZE
  const sheen = pen.createLinearGradient(0, top, 0, bottom)
  sheen.addColorStop(0, 'rgba(255,255,255,0)')
  sheen.addColorStop(0.45, 'rgba(255,255,255,0.42)')
  sheen.addColorStop(1, 'rgba(255,255,255,0)')
  pen.globalCompositeOperation = 'lighter'
  pen.fillStyle = sheen
  for (let x = 0; x < SIZE; x += 2) {
    const bright = next()
    if (bright < 0.35) continue
    pen.globalAlpha = 0.35 + 0.65 * bright
    pen.fillRect(x, top, 2, bottom - top)
  }
}

const PICTURES = { curl: drawCurls, strand: drawStrands } as const
type Kind = keyof typeof PICTURES

const drawn = new Map<Kind, CanvasTexture>()

/** The picture for a hair style; the beard uses it, too. */
export function hairPicture(style: AvatarLook['hair']): CanvasTexture {
  const kind: Kind = style === 'curly' || style === 'afro' ? 'curl' : 'strand'
  const known = drawn.get(kind)
  if (known) return known
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = SIZE
  const pen = canvas.getContext('2d')
  if (pen) PICTURES[kind](pen, mulberry32(hashUtf16(`hair-picture/${kind}`)))
  const picture = forAll(new CanvasTexture(canvas))
  picture.wrapS = picture.wrapT = RepeatWrapping
  picture.anisotropy = 4
  drawn.set(kind, picture)
  return picture
}
