// Lights up the stars that a new record touches, and writes a line about the record.
import { later } from '#common/clock.ts'
import { element } from '../../parts.ts'
import type { Level, Star } from '../level.ts'
import { page } from '../page.ts'
import { hasLessMotion, view } from '../view.ts'
import { ring } from './draw.ts'
import { RAYS, sprite, tint } from './glow.ts'

interface Pulse {
  readonly level: Level
  readonly star: Star
  /** The star to draw a line to, or null to let `star` itself light up. */
  readonly to: Star | null
  readonly start: number
  readonly hue: number
}

const SECONDS = 2.6
const MOST = 60
const LINES = 4
const LINE_MS = 9200

let pulses: Pulse[] = []

const add = (more: readonly Pulse[]) => {
  pulses = [...pulses, ...more].slice(-MOST)
}

export const pulse = (level: Level, stars: readonly Star[], hue: number, delay: number) =>
  add(stars.map((star) => ({ level, star, to: null, start: view.time + delay, hue })))

export const spark = (level: Level, star: Star, to: Star, hue: number) =>
  add([{ level, star, to, start: view.time, hue }])

export function drawPulses(pen: CanvasRenderingContext2D, level: Level) {
  for (let i = pulses.length - 1; i >= 0; i--) {
    const one = pulses[i] as Pulse
    const age = view.time - one.start
    if (one.level !== level || age > SECONDS) pulses.splice(i, 1)
    else if (age >= 0 && one.star.seen > 0.05) drawPulse(pen, one, age)
  }
}

function drawPulse(pen: CanvasRenderingContext2D, { star, to, hue }: Pulse, age: number) {
  const left = 1 - age / SECONDS
  if (to) {
    if (to.seen <= 0.05) return
    pen.globalAlpha = 0.9 * left
    pen.strokeStyle = tint(hue, 84)
    pen.lineWidth = 2
    pen.beginPath()
    pen.moveTo(star.sx, star.sy)
    pen.lineTo(to.sx, to.sy)
    pen.stroke()
    return
  }
  const grown = hasLessMotion ? 0 : age
  const size = star.radius * (5 + 5 * grown)
  pen.globalAlpha = 0.75 * left
  pen.drawImage(sprite(hue, RAYS), star.sx - size / 2, star.sy - size / 2, size, size)
  ring(pen, star.sx, star.sy, 1.6 * star.radius + 4 + 28 * grown, 1.6, tint(hue, 86), left)
}

export function tell(app: string, words: string, hue: number) {
  const line = element('li', '', ` ${words}`)
  line.style.setProperty('--app', `hsl(${hue} 85% 72%)`)
  line.prepend(element('b', '', app))
  page.ticker.append(line)
  while (page.ticker.childElementCount > LINES) page.ticker.firstChild?.remove()
  later(LINE_MS, () => line.remove())
}
