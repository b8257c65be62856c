// Changes the colours of the hero's sheet to those of a person. `sprite.ts` does the same on the graphics card, so
// change both together.
import type { HeroLook, Paint } from './looks.ts'

/** How bright the shirt, hair and legs are on the sheet: their largest colour channel, from 0 to 1. */
export const SHEET_BRIGHTNESS = { shirt: 0.675, hair: 0.267, legs: 0.145 } as const

type Colour = readonly [number, number, number]

/** All from 0 to 1. */
function hsv(hue: number, saturation: number, value: number): Colour {
  const channel = (n: number) => {
    const k = (n + 6 * hue) % 6
    return value - value * saturation * Math.max(0, Math.min(k, 4 - k, 1))
  }
  return [channel(5), channel(3), channel(1)]
}

function smoothstep(from: number, to: number, x: number) {
  const t = Math.min(1, Math.max(0, (x - from) / (to - from)))
  return t * t * (3 - 2 * t)
}

const mix = (a: Colour, b: Colour, t: number): Colour => [
  a[0] * (1 - t) + b[0] * t,
  a[1] * (1 - t) + b[1] * t,
  a[2] * (1 - t) + b[2] * t,
]

/**
 * Recolours cloth or hair and keeps its shading: a pixel that was darker than the old colour is darker than the new one
 * by the same factor. Highlights turn white.
 */
function clothColour([hue, saturation, brightness]: NonNullable<Paint>, bright: number, own: number): Colour {
  const lit = (brightness * bright) / own
  return hsv(hue / 360, saturation * (1 - smoothstep(0.9, 1.25, lit)), Math.min(1, lit))
}

function eyeColour([hue, saturation, brightness]: NonNullable<Paint>, colour: Colour): Colour {
  const bright = Math.max(...colour)
  if (brightness > 0.5) return hsv(hue / 360, 0.85, Math.min(1, bright * 0.4 + 0.75))
  const own = bright ? (bright - Math.min(...colour)) / bright : 0
  return hsv(hue / 360, Math.min(1, Math.max(0, (own * saturation) / 0.13)), bright)
}

/** How much of a pixel is shirt, hair, legs or eyes, each from 0 to 1. */
interface Parts {
  readonly shirt: number
  readonly hair: number
  readonly legs: number
  readonly eyes: number
}

/** Returns a pixel of the sheet in a person's colours. Channels are from 0 to 1. */
export function recolour(colour: Colour, parts: Parts, look: HeroLook): Colour {
  const bright = Math.max(...colour)
  let out = colour
  for (const part of ['shirt', 'hair', 'legs'] as const) {
    const { paint } = look[part]
    if (paint && parts[part] > 0) out = mix(out, clothColour(paint, bright, SHEET_BRIGHTNESS[part]), parts[part])
  }
  const { paint } = look.eyes
  return paint && parts.eyes > 0 ? mix(out, eyeColour(paint, colour), parts.eyes) : out
}
