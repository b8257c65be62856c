// Draws the skier in every pose, with skis and shadow, and the word above the skier's head.
import { drawPixelText, pixelTextWidth } from '#games/pixels/pen/pixel-font.ts'
import { drawPixelLine } from '#games/pixels/pen/pixel-sprite.ts'
import { box, sprite } from '#games/pixels/pen/strokes.ts'
import type { Skier, Trick } from '#games/ski/skier.ts'
import { TRICK_SECONDS, TURN } from '#games/ski/step.ts'
import { ellipse, type Pen } from './pen.ts'
import { shadow } from './shadows.ts'

const SKIS = '#2b3f8f'
const ski = (pen: Pen, x0: number, y0: number, x1: number, y1: number) => drawPixelLine(pen, x0, y0, x1, y1, SKIS)

/** How high above the snow the skier is now. */
function liftOf({ air, airMax, high }: Skier): number {
  if (air <= 0) return 0
  return Math.round(Math.sin(Math.PI * (1 - air / airMax)) * (high ? 8 + 16 * airMax : 7))
}

/** `time` is the current time in milliseconds. */
export function drawSkier(pen: Pen, skier: Skier, x: number, y: number, time: number): void {
  if (skier.down > 0) {
    drawFallen(pen, skier.hole, x, y, time)
    return
  }
  const blinks = skier.clear > 0 && Math.floor(time / 90) % 2 === 0
  pen.globalAlpha = blinks ? 0.4 : 1
  if (skier.air > 0) ellipse(pen, 'rgba(40,50,70,.25)', x, y + 1, 6, 1.5)
  const up = y - liftOf(skier)
  if (skier.trick) TRICKS[skier.trick.kind](pen, x, up, quarterOf(skier.trick.t))
  else drawUpright(pen, skier, x, up)
  pen.globalAlpha = 1
}

function drawFallen(pen: Pen, inHole: boolean, x: number, y: number, time: number): void {
  if (inHole) {
    ellipse(pen, '#eef6fb', x, y, 10, 4)
    ellipse(pen, '#2c5d86', x, y, 8, 3)
    sprite(pen, 'guy-hole', x, y)
    box(pen, '#eef6fb', x - 7, y + 2, 14)
  } else {
    ski(pen, x - 1, y - 3, x + 11, y + 3)
    ski(pen, x + 1, y + 3, x + 13, y - 3)
    sprite(pen, 'guy-fallen', x, y)
  }
  if (Math.floor(time / 150) % 2 !== 0) return
  for (const [dx, dy] of STARS) box(pen, '#f0b81a', x + dx, y + dy, 2, 2)
}

const STARS = [
  [-6, -10],
  [2, -12],
  [7, -9],
] as const

const quarterOf = (seconds: number): number => Math.min(3, Math.floor((4 * seconds) / TRICK_SECONDS))

const TRICKS: Readonly<Record<Trick, (pen: Pen, x: number, y: number, quarter: number) => void>> = {
  spread: (pen, x, y) => {
    for (const side of [-1, 1]) ski(pen, x + 4 * side, y + 1, x + 10 * side, y + 6)
    sprite(pen, 'guy-spread', x, y)
  },
  flip: (pen, x, y, quarter) => {
    pen.save()
    pen.translate(x, y - 6)
    pen.rotate((quarter * Math.PI) / 2)
    for (const side of [-2, 2]) ski(pen, side, 4, side, 10)
    sprite(pen, 'guy-air', 0, 6)
    pen.restore()
  },
  spin: (pen, x, y, quarter) => {
    ski(pen, x - 9, y + 1, x + 9, y + 1)
    ski(pen, x - 8, y + 2, x + 10, y + 2)
    sprite(pen, quarter % 2 === 0 ? 'guy-side' : 'guy-side-l', x, y)
  },
}

function drawUpright(pen: Pen, skier: Skier, x: number, y: number): void {
  const sin = Math.sin(skier.dir * TURN)
  const cos = Math.cos(skier.dir * TURN)
  for (const side of [-2, 2]) {
    const midX = x + side * cos
    const midY = y + 1 - 0.5 * side * sin
    ski(pen, midX - 7 * sin, midY - 3.85 * cos, midX + 7 * sin, midY + 3.85 * cos)
  }
  const pose = poseOf(skier)
  if (skier.air <= 0) shadow(pen, pose, x, y)
  sprite(pen, pose, x, y)
}

const TURNED = ['front', 'slight', 'diag', 'side']

function poseOf({ air, tuck, brake, dir }: Skier): string {
  const sharp = Math.abs(dir)
  if (air > 0) return 'guy-air'
  if (tuck && sharp <= 1 && !brake) return 'guy-tuck'
  return `guy-${TURNED[sharp]}${dir < 0 ? '-l' : ''}`
}

const SAID_SECONDS = 0.9
const WORD_COLORS: Readonly<Record<string, string>> = { WIPEOUT: '#ff8a80', GATE: '#8fd3ff' }

/** Draws a word that rises above the skier's head, also while the skier is in the air. */
export function drawSaid(pen: Pen, skier: Skier, x: number, y: number): void {
  const { said, t } = skier
  const age = said ? t - said.t : SAID_SECONDS
  if (!said || age >= SAID_SECONDS) return
  const wide = pixelTextWidth(said.text)
  const left = Math.round(x - wide / 2)
  const line = Math.round(y - liftOf(skier) - 30 - (10 * age) / SAID_SECONDS)
  box(pen, 'rgba(27,23,20,.8)', left - 2, line - 2, wide + 4, 9)
  drawPixelText(pen, said.text, left, line, WORD_COLORS[said.text] ?? '#f0b81a')
}
