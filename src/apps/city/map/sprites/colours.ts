// Colours as three numbers from 0 to 255, and random-looking numbers for speckled surfaces.
import { hashUtf16 } from '#common/seeded.ts'

export type Rgb = readonly [r: number, g: number, b: number]

/** "#ff8000" → [255, 128, 0]. */
export function hexRgb(text: string): Rgb {
  const value = Number.parseInt(text.slice(1), 16)
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255]
}

export function rgbCss(rgb: Rgb, alpha = 1): string {
  const channels = rgb.map(Math.trunc).join(',')
  return alpha >= 1 ? `rgb(${channels})` : `rgba(${channels},${alpha})`
}

export const mixRgb = (a: Rgb, b: Rgb, t: number): Rgb => [
  a[0] + (b[0] - a[0]) * t,
  a[1] + (b[1] - a[1]) * t,
  a[2] + (b[2] - a[2]) * t,
]

/** Below 1, `k` makes the colour darker; above 1, lighter: 1.2 goes a fifth of the way to white. */
export const shadeRgb = (rgb: Rgb, k: number): Rgb =>
  k >= 1 ? mixRgb(rgb, [255, 255, 255], k - 1) : [rgb[0] * k, rgb[1] * k, rgb[2] * k]

/** A random-looking number that is always the same for the same tile or pixel. */
export function cellHash(a: number, b: number, c = 0): number {
  const sum = (Math.imul(a, 374761393) + Math.imul(b, 668265263) + Math.imul(c, 2246822519)) | 0
  const stirred = Math.imul(sum ^ (sum >>> 13), 1274126177)
  return (stirred ^ (stirred >>> 16)) >>> 0
}

/** The seed of a painted picture. */
export const nameSeed = (name: string): number => hashUtf16(name, 7)
