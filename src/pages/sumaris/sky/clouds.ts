// The clouds behind the stars: three gases, each in its own hue. They are made from noise once, and coloured for each
// level.

import { clamp } from '#common/numbers.ts'
import { steady } from '../../numbers.ts'
import type { Level } from '../level.ts'

const SIDE = 224
/** Milliseconds per frame for making the clouds, so that the stars can already move. */
const SLICE = 3
const GRID = 64

const heights = Float32Array.from({ length: GRID * GRID }, (_, i) => steady(`cloud${i}`, 7))

/** Smooth noise from 0 to 1 that repeats after `GRID`. */
function noise(x: number, y: number): number {
  const x0 = Math.floor(x)
  const y0 = Math.floor(y)
  const u = x - x0
  const v = y - y0
  const at = (dx: number, dy: number) => heights[((y0 + dy) & (GRID - 1)) * GRID + ((x0 + dx) & (GRID - 1))] ?? 0
  const su = u * u * (3 - 2 * u)
  const sv = v * v * (3 - 2 * v)
  const top = at(0, 0) + (at(1, 0) - at(0, 0)) * su
  const low = at(0, 1) + (at(1, 1) - at(0, 1)) * su
  return top + (low - top) * sv
}

/** Layers of noise, each finer and turned a little, so that no grid shows. */
function layered(x: number, y: number, layers = 6): number {
  let sum = 0
  let weight = 1
  let whole = 0
  for (let layer = 0; layer < layers; layer++) {
    sum += weight * noise(x, y)
    whole += weight
    const turned = 1.62 * x - 1.18 * y + 5.3
    y = 1.18 * x + 1.62 * y + 2.9
    x = turned
    weight *= 0.54
  }
  return sum / whole
}

/** How dense each gas is at each dot. Noise bent by noise gives the wisps, folded noise the dark lanes between them. */
async function weave(): Promise<Float32Array> {
  const gas = new Float32Array(SIDE * SIDE * 3)
  let end = performance.now() + SLICE
  for (let y = 0; y < SIDE; y++) {
    if (performance.now() > end) {
      await new Promise(requestAnimationFrame)
      end = performance.now() + SLICE
    }
    for (let x = 0; x < SIDE; x++) {
      const u = x / SIDE
      const v = y / SIDE
      const bentX = layered(3 * u + 1.7, 3 * v + 9.2, 4)
      const bentY = layered(3 * u + 8.3, 3 * v + 2.8, 4)
      const wisp = layered(2.6 * u + 2.2 * bentX, 2.6 * v + 2.2 * bentY)
      const fold = Math.abs(2 * layered(4 * u + 1.6 * bentY + 20, 4 * v + 1.6 * bentX + 11) - 1)
      // One band from the lower left to the upper right, like the Milky Way; it thins out towards its ends.
      const across = (u - 0.5) * 0.74 + (v - 0.5) * 0.67 + 0.5 * (bentX - 0.5)
      const along = (u - v) * 0.72 + 0.5 * (bentY - 0.5)
      const band = Math.exp(-((across / 0.2) ** 2) - (along / 0.5) ** 4)
      const light = clamp((wisp - 0.22) * 1.7, 0, 1) ** 2 * 1.05 * band * clamp(0.3 + 6 * fold, 0, 1)
      const i = 3 * (y * SIDE + x)
      gas[i] = light * Math.exp(-((along / 0.24) ** 2))
      gas[i + 1] = 0.7 * light * clamp(-2.4 * along, 0, 1)
      gas[i + 2] = light * clamp(2.4 * along, 0, 1)
    }
  }
  return gas
}

let woven: Promise<Float32Array> | null = null

function rgb(hue: number, saturation: number, lightness: number): [number, number, number] {
  const a = (saturation / 100) * Math.min(lightness, 100 - lightness)
  const channel = (n: number) => {
    const k = (n + hue / 30) % 12
    return 2.55 * (lightness - a * Math.max(-1, Math.min(k - 3, 9 - k, 1)))
  }
  return [channel(0), channel(8), channel(4)]
}

/** Paints a level's clouds on a small canvas, which the page stretches over the sky. */
export async function paintClouds(canvas: HTMLCanvasElement, level: Level) {
  woven ??= weave()
  const gas = await woven
  const hue = level.purity < 0.3 ? 250 : level.hue
  const s = 40 + 30 * clamp(1.5 * level.purity, 0, 1)
  const colours = [rgb(hue, s, 40), rgb((hue + 58) % 360, s - 8, 36), rgb((hue + 300) % 360, s, 35)] as const
  canvas.width = canvas.height = SIDE
  const pen = canvas.getContext('2d')
  if (!pen) return
  const picture = pen.createImageData(SIDE, SIDE)
  const dots = picture.data
  for (let i = 0, j = 0; i < dots.length; i += 4, j += 3) {
    const a = gas[j] ?? 0
    const b = gas[j + 1] ?? 0
    const c = gas[j + 2] ?? 0
    const all = a + b + c
    if (all === 0) continue
    for (let channel = 0; channel < 3; channel++) {
      dots[i + channel] =
        (a * (colours[0][channel] ?? 0) + b * (colours[1][channel] ?? 0) + c * (colours[2][channel] ?? 0)) / all
    }
    dots[i + 3] = 255 * Math.min(1, all)
  }
  pen.putImageData(picture, 0, 0)
}
