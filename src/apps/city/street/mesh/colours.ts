// Colours in the streets: converted for the 3D library, and faded for abandoned buildings.
import { hexRgb, type Rgb } from '../../map/sprites/colours.ts'

const linear = new Map<number, Rgb>()

const toLinear = (channel: number) => {
  const c = channel / 255
  return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
}

/** Works out each colour only once, because a hundred thousand triangles share them. */
export function linearColour([r, g, b]: Rgb): Rgb {
  const key = ((r & 255) << 16) | ((g & 255) << 8) | (b & 255)
  let colour = linear.get(key)
  if (!colour) {
    colour = [toLinear(r & 255), toLinear(g & 255), toLinear(b & 255)]
    linear.set(key, colour)
  }
  return colour
}

/** The colour as it is on an abandoned building: nearly grey. */
export function dullColour([r, g, b]: Rgb): Rgb {
  const grey = 0.8 * (0.3 * r + 0.59 * g + 0.11 * b)
  return [grey + 0.2 * r, grey + 0.2 * g, grey + 0.2 * b]
}

/** Reads "#f2e08a" or "rgba(30,40,60,.8)"; returns null for other forms, such as "red" or "#333". */
export function cssRgb(text: string): Rgb | null {
  if (text.startsWith('#') && text.length >= 7) return hexRgb(text.slice(0, 7))
  const [r, g, b] = /rgba?\(([^)]*)/.exec(text)?.[1]?.split(',').map(Number) ?? []
  return r === undefined || g === undefined || b === undefined ? null : [r, g, b]
}
