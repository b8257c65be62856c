// Smoke over chimneys. If a public building that smokes has no chimney, the smoke rises from its roof.
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import { INDUSTRIAL, zoneClass, zoneDensity } from '../../sim/rules/zones.ts'
import type { CityBuilding } from '../../sim/state.ts'
import type { Frame } from '../frame.ts'
import type { Box } from '../projection.ts'
import { makeCanvas, penOf } from '../sprites/canvas.ts'
import { chimneyPoints, roofPoints } from '../sprites/solid.ts'
import type { StandingItem } from './items.ts'

/** Dark, gray, white. */
type Tone = 0 | 1 | 2

interface Emitter {
  readonly x: number
  readonly y: number
  readonly tone: Tone
  /** Seconds until the chimney's next puff. */
  next: number
}

/**
 * Place and speed are in map pixels and map pixels per second; `age` and `life` are in seconds.
 */
interface Puff {
  x: number
  y: number
  vx: number
  vy: number
  age: number
  readonly life: number
  readonly tone: Tone
}

/**
 * Buildings outside zones follow the table of public buildings. In zones, only industry before era
 * 3 smokes, if it is dense or its `v` is 0, and not while `power` is 0.
 */
export function smokes({ kind, z, era, v, power }: CityBuilding): boolean {
  if (!z) return (CIVIC_BY_KIND.get(kind)?.smoke ?? 0) > 0
  return zoneClass(z) === INDUSTRIAL && era < 3 && (zoneDensity(z) >= 2 || v === 0) && power !== 0
}

export function emittersOf(items: readonly StandingItem[]): Emitter[] {
  return items.flatMap(({ b, sp, left, top }) => {
    if (b?.state !== 'ok' || !smokes(b)) return []
    const isCivic = CIVIC_BY_KIND.has(b.kind)
    const chimneys = chimneyPoints(sp)
    // Only public buildings fall back to the roof; a zone building without chimneys gets no
    // emitter.
    const points = chimneys.length || !isCivic ? chimneys : roofPoints(sp)
    const tone = isCivic ? 2 : b.era < 2 ? 0 : 1
    return points.map(([x, y]): Emitter => ({ x: left + x, y: top + y, tone, next: 0 }))
  })
}

const MOST = 400
const FAR_AWAY = 0.375

/**
 * The margin is widest below, because smoke from chimneys under the view rises into it.
 */
const isNear = ({ left, right, top, bottom }: Box, { x, y }: { x: number; y: number }) =>
  x >= left - 64 && x <= right + 64 && y >= top - 64 && y <= bottom + 160

/** Seconds between two puffs of a chimney: more if many chimneys smoke, above all when the map is seen from afar. */
export const puffInterval = (chimneys: number, zoom: number): number =>
  Math.max(0.43, (chimneys * 3.3) / mostPuffs(zoom))
/**
 * With 100 chimneys near, the interval is 330 / 400 = 0.825 seconds, or 1.65 from afar. Up to 52
 * chimneys, the minimum of 0.43 applies close up.
 */
const mostPuffs = (zoom: number) => (zoom < FAR_AWAY ? MOST / 2 : MOST)

export class Smoke {
  emitters: Emitter[] = []
  puffs: Puff[] = []

  constructor(private readonly chance: () => number = Math.random) {}

  draw(frame: Frame): void {
    this.emit(frame)
    if (!this.puffs.length) return
    const { pen, ox, oy, zoom, view, dt } = frame
    const pictures = puffPictures()
    pen.imageSmoothingEnabled = true
    // Surviving puffs move to the front of the same array, and the rest is cut off after the loop.
    // `kept` never overtakes the puff being read, so none is overwritten before its turn.
    let kept = 0
    for (const puff of this.puffs) {
      puff.age += dt
      puff.x += puff.vx * dt
      puff.y += puff.vy * dt
      puff.vy *= 1 - 0.25 * dt
      const { x, y, age, life, tone } = puff
      // Puffs drift right and up, so those past the right or top edge are dropped soon, while
      // those to the left or below may still come into view.
      if (age >= life || x > view.right + 16 || y < view.top - 16 || x < view.left - 64 || y > view.bottom + 160)
        continue
      this.puffs[kept++] = puff
      if (x < view.left - 8 || y > view.bottom + 8) continue
      const part = age / life
      const radius = Math.max(0.8, (1.6 + 5 * part) * zoom)
      // Each tone has two pictures, young then old: an old white puff uses 2 * 2 + 1 = 5.
      const picture = pictures[tone * 2 + (part < 0.4 ? 0 : 1)]
      pen.globalAlpha = 0.9 * (1 - part * part)
      if (picture) pen.drawImage(picture, ox + x * zoom - radius, oy + y * zoom - radius, 2 * radius, 2 * radius)
    }
    this.puffs.length = kept
    pen.globalAlpha = 1
  }

  private emit({ view, zoom, dt }: Frame): void {
    // The near chimneys are counted first, because the interval of each depends on their total.
    let near = 0
    for (const emitter of this.emitters) if (isNear(view, emitter)) near++
    const interval = puffInterval(near, zoom)
    for (const emitter of this.emitters) {
      if (!isNear(view, emitter)) continue
      emitter.next -= dt
      // At the limit, `next` stays at or below zero, so the chimney puffs as soon as there is
      // room.
      if (emitter.next > 0 || this.puffs.length >= mostPuffs(zoom)) continue
      const { chance } = this
      // The factor runs from 0.65 to 1.35, so that chimneys that start together fall out of step.
      emitter.next = interval * (0.65 + 0.7 * chance())
      const { x, y, tone } = emitter
      const vx = 5 + 4 * chance()
      const vy = -11 - 5 * chance()
      this.puffs.push({ x: x + (chance() - 0.5) * 2, y, vx, vy, age: 0, life: 2.4 + 1.2 * chance(), tone })
    }
  }
}

/** For each tone, the colours of young puffs and of old ones: the body, then the highlight. */
const COLOURS = [
  [
    ['#404044', '#66666a'],
    ['#6a6a6f', '#8c8c90'],
  ],
  [
    ['#8c8c93', '#c6c6ca'],
    ['#aeaeb3', '#d8d8da'],
  ],
  [
    ['#c6c6c4', '#f4f4f2'],
    ['#d6d6d4', '#f4f4f2'],
  ],
] as const

/**
 * Painted at the first puff and then shared by every `Smoke`.
 */
let pictures: readonly HTMLCanvasElement[] | undefined

function puffPictures(): readonly HTMLCanvasElement[] {
  pictures ??= COLOURS.flat().map(([body, highlight]) => {
    const canvas = makeCanvas(24, 24)
    const pen = penOf(canvas)
    const disc = (colour: string, at: number, radius: number) => {
      pen.fillStyle = colour
      pen.beginPath()
      pen.arc(at, at, radius, 0, 2 * Math.PI)
      pen.fill()
    }
    disc(body, 12, 11.5)
    disc(highlight, 10.6, 9.6)
    return canvas
  })
  return pictures
}
