// Gives pixels another colour. The pixels are changed in place. Each one is four numbers from 0 to 255: red, green,
// blue and alpha.
import type { Tint } from './egg.ts'

/** Hue in degrees; saturation and lightness from 0 to 1. */
type Hsl = [hue: number, saturation: number, lightness: number]

export function rgbToHsl(red: number, green: number, blue: number): Hsl {
  const r = red / 255
  const g = green / 255
  const b = blue / 255
  const most = Math.max(r, g, b)
  const least = Math.min(r, g, b)
  const range = most - least
  const lightness = (most + least) / 2
  if (range === 0) return [0, 0, lightness]
  const sixth = most === r ? (g - b) / range + (g < b ? 6 : 0) : most === g ? (b - r) / range + 2 : (r - g) / range + 4
  return [sixth * 60, range / (1 - Math.abs(2 * lightness - 1)), lightness]
}

export function hslToRgb(hue: number, saturation: number, lightness: number): [number, number, number] {
  const reach = saturation * Math.min(lightness, 1 - lightness)
  const channel = (offset: number) => {
    const at = (offset + hue / 30) % 12
    return 255 * (lightness - reach * Math.max(-1, Math.min(at - 3, 9 - at, 1)))
  }
  return [channel(0), channel(8), channel(4)]
}

const between0And1 = (value: number) => Math.min(1, Math.max(0, value))

/**
 * How close a pixel's colour is to the green of the Eggs, from 0 to 1. It is 0 for grey, red and blue, and low for
 * yellow.
 */
function greenness(red: number, green: number, hue: number, saturation: number): number {
  if (hue < 50 || hue > 175 || saturation <= 0.12) return 0
  return between0And1((green - red + 10) / 35) * (hue <= 165 ? 1 : (175 - hue) / 10)
}

/** Gives green pixels the hue of the tint, and keeps how light or dark they are. */
export function hueTint(pixels: Uint8ClampedArray, tint: Tint): void {
  const [tintHue] = rgbToHsl(...tint)
  for (let at = 0; at < pixels.length; at += 4) {
    const red = pixels[at] ?? 0
    const green = pixels[at + 1] ?? 0
    const blue = pixels[at + 2] ?? 0
    // To save time, skip pixels that can't be green.
    if (pixels[at + 3] === 0 || green - red <= -10) continue
    const [hue, saturation, lightness] = rgbToHsl(red, green, blue)
    const weight = greenness(red, green, hue, saturation)
    if (weight <= 0) continue
    const tinted = hslToRgb(tintHue, saturation, lightness)
    pixels[at] = red * (1 - weight) + tinted[0] * weight
    pixels[at + 1] = green * (1 - weight) + tinted[1] * weight
    pixels[at + 2] = blue * (1 - weight) + tinted[2] * weight
  }
}

/** Turns each pixel into the tint, as bright as the pixel was. */
export function glowRecolour(pixels: Uint8ClampedArray, tint: Tint): void {
  for (let at = 0; at < pixels.length; at += 4) {
    const brightness = Math.max(pixels[at] ?? 0, pixels[at + 1] ?? 0, pixels[at + 2] ?? 0) / 255
    pixels[at] = tint[0] * brightness
    pixels[at + 1] = tint[1] * brightness
    pixels[at + 2] = tint[2] * brightness
  }
}
