// The light and the colours that all our pictures share: one lamp over the viewer's left shoulder, shadows that lean to
// violet, lights that lean to cream, one ink. Take them from here when you draw icons, people or land.
import { between, unit, type Vec } from './solid/place.ts'

/** Right is +x, up is +y, the viewer looks along -z. The rim comes from behind on the other side. */
export const LAMP: Vec = unit([-0.55, 0.72, 0.62])
export const RIM: Vec = unit([0.75, 0.25, -0.55])

/** Red, green and blue from 0 to 255. */
export type Rgb = readonly [number, number, number]
export const INK: Rgb = [20, 12, 26]

/** How far each tone of a ramp lies from its middle colour: below 0 towards the shadow, above 0 towards the light. */
const STEPS = [-0.84, -0.62, -0.4, -0.19, 0, 0.2, 0.42, 0.7] as const
export const TONES = STEPS.length

/**
 * Eight tones of a colour, dark to light. Mixing makes a colour greyer, so the tones halfway to either end get some of
 * it back.
 */
export function ramp(hex: string): Rgb[] {
  const middle = labOf(hex)
  return STEPS.map((step) => {
    const [l, a, b] = between(middle, step < 0 ? SHADOW : WARMTH, Math.abs(step))
    const rich = 1 + 0.7 * (1 - Math.abs(step)) * Math.abs(step)
    return bytesOf([l, a * rich, b * rich])
  })
}

/** "#ff8000" as bytes. */
export function rgb(hex: string): Rgb {
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16))
  return [r ?? 0, g ?? 0, b ?? 0]
}

const linear = (byte: number) => (byte <= 10 ? byte / 255 / 12.92 : ((byte / 255 + 0.055) / 1.055) ** 2.4)
const gamma = (v: number) => (v <= 0.0031308 ? v * 12.92 : 1.055 * v ** (1 / 2.4) - 0.055)

/** Björn Ottosson's OKLab, in which an even step looks even. */
function labOf(hex: string): Vec {
  const [r, g, b] = rgb(hex)
  const x = linear(r)
  const y = linear(g)
  const z = linear(b)
  const l = Math.cbrt(0.4122214708 * x + 0.5363325363 * y + 0.0514459929 * z)
  const m = Math.cbrt(0.2119034982 * x + 0.6806995451 * y + 0.1073969566 * z)
  const s = Math.cbrt(0.0883024619 * x + 0.2817188376 * y + 0.6299787005 * z)
  return [
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ]
}

/** Lightness and the two colour axes of OKLab as bytes. */
export function bytesOf([lightness, a, b]: Vec): Rgb {
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3
  const byte = (v: number) => Math.round(255 * gamma(Math.min(1, Math.max(0, v))))
  return [
    byte(4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s),
    byte(-1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s),
    byte(-0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s),
  ]
}

const SHADOW = labOf('#140a24')
const WARMTH = labOf('#fff3cf')
