// Draws the whole view of the slope: first the snow, last the avalanche.
import { box, sprite } from '#games/pixels/pen/strokes.ts'
import { columnAt, districtAt } from '#games/ski/course.ts'
import type { FeaturesAt } from '#games/ski/course-cells.ts'
import type { LandBelow } from '#games/ski/ground.ts'
import type { Skier } from '#games/ski/skier.ts'
import { drawAvalanche } from './avalanche.ts'
import { LYING } from './features.ts'
import type { Pen, View } from './pen.ts'
import { shadow } from './shadows.ts'
import { drawGates, drawPennant, drawStart, type Pennant } from './signs.ts'
import { drawSaid, drawSkier } from './skier.ts'
import { drawSnow } from './snow.ts'
import { drawPowder, drawSnowfall } from './wind.ts'

interface Scene {
  readonly skier: Skier
  readonly view: View
  readonly landAt: (district: number) => LandBelow
  readonly featuresAt: FeaturesAt
  readonly pennants: readonly Pennant[]
}

/** How far down the skier is in the view, as a share of its height. */
const SKIER_AT = 0.3

export const viewAround = ({ x, y }: Pick<Skier, 'x' | 'y'>, width: number, height: number): View => ({
  left: x - width / 2,
  top: y - SKIER_AT * height,
  width,
  height,
})

/** Where the skier stands on the screen. */
export const skierInView = ({ width, height }: Pick<View, 'width' | 'height'>) => ({
  x: Math.round(width / 2),
  y: Math.round(SKIER_AT * height),
})

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => from + at)

/** `time` is the current time in milliseconds. */
export function drawCourse(pen: Pen, scene: Scene, time: number): void {
  const { skier, view, landAt, featuresAt, pennants } = scene
  const { left, top, width, height } = view
  pen.imageSmoothingEnabled = false
  const districts = range(districtAt(top) - 1, districtAt(top + height) + 1)
  const onSlope = districts.filter((district) => district >= 0)
  for (const district of districts) drawSnow(pen, view, district, landAt)
  drawStart(pen, view)
  drawTracks(pen, skier, view)
  for (const district of onSlope) drawGates(pen, view, district, landAt(district))

  // Things that stand on the snow are drawn from top to bottom, so that the lower ones cover those above them.
  const standing: { readonly y: number; draw(): void }[] = []
  for (const district of onSlope)
    for (const column of range(columnAt(left) - 1, columnAt(left + width) + 1))
      for (const { kind, x, y } of featuresAt(district, column)) {
        const atX = Math.round(x - left)
        const atY = Math.round(y - top)
        if (atX < -30 || atX > width + 30 || atY < -10 || atY > height + 40) continue
        const lying = LYING[kind]
        if (lying) lying(pen, atX, atY)
        else {
          shadow(pen, kind, atX, atY)
          standing.push({ y, draw: () => sprite(pen, kind, atX, atY) })
        }
      }
  for (const pennant of pennants) standing.push({ y: pennant.y, draw: () => drawPennant(pen, view, pennant) })
  const at = skierInView(view)
  standing.push({ y: skier.y, draw: () => drawSkier(pen, skier, at.x, at.y, time) })
  drawPowder(pen, skier, at.x, at.y, time)
  for (const { draw } of standing.sort((a, b) => a.y - b.y)) draw()
  drawSnowfall(pen, view, skier, time)

  drawSaid(pen, skier, at.x, at.y)
  if (skier.av.on) drawAvalanche(pen, width, Math.round(skier.av.y - top), time)
}

const TRACK = '#c4ccd6'

function drawTracks(pen: Pen, { trail }: Skier, { left, top, height }: View): void {
  for (let at = 1; at < trail.length; at++) {
    const from = trail[at - 1]
    const to = trail[at]
    if (!from || !to || from[2] || to[1] < top || from[1] > top + height) continue
    const x = Math.round(from[0] - left)
    const y = Math.round(from[1] - top)
    const aside = Math.round(to[0] - left) - x
    const down = Math.round(to[1] - top) - y
    const pieces = Math.abs(aside) + 1
    // Pixels that lie directly below each other are drawn as one box.
    for (let piece = 0; piece < pieces; piece++) {
      const begin = Math.floor((piece * down) / pieces)
      const high = Math.max(1, Math.floor(((piece + 1) * down) / pieces) - begin)
      for (const side of [-2, 2]) box(pen, TRACK, x + side + piece * Math.sign(aside), y + begin, 1, high)
    }
  }
}
