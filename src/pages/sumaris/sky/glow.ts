// The light of the stars: drawn once for each hue, in steps of 6 degrees, and then copied.
import { stamp, TURN } from '../../numbers.ts'

export const HALO = 0
export const POINT = 1
export const RAYS = 2
export const ORB = 3

type Stop = readonly [at: number, saturation: number, lightness: number, alpha: number]

/** A hot core and a long soft tail, so that crowded halos add up like light. */
const HALO_STOPS: readonly Stop[] = [
  [0.05, 100, 96, 1],
  [0.12, 100, 84, 0.95],
  [0.22, 100, 70, 0.6],
  [0.36, 92, 60, 0.29],
  [0.55, 88, 54, 0.11],
  [0.8, 85, 50, 0.03],
  [1, 80, 46, 0],
]
const POINT_STOPS: readonly Stop[] = [
  [0.1, 100, 93, 1],
  [0.24, 100, 72, 0.78],
  [0.5, 95, 58, 0.24],
  [1, 90, 50, 0],
]

const cache: (ImageBitmap | undefined)[] = []

/** The light of a hue as a small picture. */
export function sprite(hue: number, kind: number): ImageBitmap {
  const band = Math.round(hue / 6) % 60
  const key = band * 4 + kind
  const known = cache[key]
  if (known) return known
  const size = kind === POINT ? 64 : 128
  const made = stamp(size, size, (pen) => [drawHalo, drawPoint, drawRays, drawOrb][kind]?.(pen, band * 6, size / 2))
  cache[key] = made
  return made
}

function fillWith(pen: OffscreenCanvasRenderingContext2D, m: number, hue: number, stops: readonly Stop[]) {
  const light = pen.createRadialGradient(m, m, 0, m, m, m)
  light.addColorStop(0, '#fff')
  for (const [at, s, l, a] of stops) light.addColorStop(at, `hsla(${hue},${s}%,${l}%,${a})`)
  pen.fillStyle = light
  pen.fillRect(0, 0, 2 * m, 2 * m)
}

const drawHalo = (pen: OffscreenCanvasRenderingContext2D, hue: number, m: number) => fillWith(pen, m, hue, HALO_STOPS)
const drawPoint = (pen: OffscreenCanvasRenderingContext2D, hue: number, m: number) => fillWith(pen, m, hue, POINT_STOPS)

function drawRays(pen: OffscreenCanvasRenderingContext2D, hue: number, m: number) {
  pen.globalCompositeOperation = 'lighter'
  for (const [angle, length, half, alpha] of [
    [0, m, 2.4, 0.95],
    [90, m, 2.4, 0.95],
    [45, m / 2, 1.7, 0.4],
    [-45, m / 2, 1.7, 0.4],
  ] as const) {
    pen.save()
    pen.translate(m, m)
    pen.rotate((angle / 360) * TURN)
    pen.scale(1, half / length)
    const light = pen.createRadialGradient(0, 0, 0, 0, 0, length)
    light.addColorStop(0, `hsla(${hue},100%,94%,${alpha})`)
    light.addColorStop(0.3, `hsla(${hue},100%,76%,${0.4 * alpha})`)
    light.addColorStop(1, `hsla(${hue},100%,70%,0)`)
    pen.fillStyle = light
    pen.fillRect(-length, -length, 2 * length, 2 * length)
    pen.restore()
  }
}

/** A ball lit from the upper left. Its dark edge keeps it apart from its neighbours. */
function drawOrb(pen: OffscreenCanvasRenderingContext2D, hue: number, m: number) {
  const light = pen.createRadialGradient(0.78 * m, 0.72 * m, 0.05 * m, m, m, m - 1)
  for (const [at, s, l, a] of [
    [0, 100, 95, 1],
    [0.35, 95, 74, 1],
    [0.82, 80, 50, 1],
    [0.97, 70, 34, 1],
    [1, 70, 30, 0],
  ] as const) {
    light.addColorStop(at, `hsla(${hue},${s}%,${l}%,${a})`)
  }
  pen.fillStyle = light
  pen.beginPath()
  pen.arc(m, m, m - 1, 0, TURN)
  pen.fill()
  pen.strokeStyle = 'rgba(8,6,18,.85)'
  pen.lineWidth = 1.5
  pen.beginPath()
  pen.arc(m, m, m - 1.5, 0, TURN)
  pen.stroke()
}

const tints = new Map<number, string>()

/** Returns the CSS colour for lines and letters. The string for each colour is made only once. */
export function tint(hue: number, lightness: number): string {
  const band = (Math.round(hue / 6) * 6) % 360
  const key = band * 101 + lightness
  let made = tints.get(key)
  if (!made) {
    made = `hsl(${band},${lightness > 80 ? 90 : 85}%,${lightness}%)`
    tints.set(key, made)
  }
  return made
}
