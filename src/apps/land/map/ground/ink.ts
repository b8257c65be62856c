// Mixes colours, and writes them into the pixels of a picture. Tens of thousands of districts may be painted in a
// frame, so no objects are created for each of them.

export type Rgb = readonly [red: number, green: number, blue: number]

export const rgbOf = (hex: string): Rgb => [
  Number.parseInt(hex.slice(1, 3), 16),
  Number.parseInt(hex.slice(3, 5), 16),
  Number.parseInt(hex.slice(5, 7), 16),
]

const OPAQUE = 0xff000000

/** Mixes a colour: start with `set`, add others with `cover`, and read the result from `pixel`. */
export class Ink {
  #red = 0
  #green = 0
  #blue = 0

  set([red, green, blue]: Rgb): void {
    this.#red = red
    this.#green = green
    this.#blue = blue
  }

  cover([red, green, blue]: Rgb, strength: number): void {
    this.#red += (red - this.#red) * strength
    this.#green += (green - this.#green) * strength
    this.#blue += (blue - this.#blue) * strength
  }

  /** The colour as a number for `ImageData`, with red in the lowest byte. */
  get pixel(): number {
    return (OPAQUE | (Math.round(this.#blue) << 16) | (Math.round(this.#green) << 8) | Math.round(this.#red)) >>> 0
  }
}

export const pixelOf = ([red, green, blue]: Rgb): number => (OPAQUE | (blue << 16) | (green << 8) | red) >>> 0

/** The pixels of one picture. */
export class Sheet {
  readonly pixels: Uint32Array<ArrayBuffer>

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    this.pixels = new Uint32Array(width * height)
  }

  /** Fills a rectangle. `right` and `bottom` are not included. */
  fill(pixel: number, left: number, top: number, right: number, bottom: number): void {
    const { pixels, width } = this
    for (let row = top * width; row < bottom * width; row += width) pixels.fill(pixel, row + left, row + right)
  }

  /** Draws a frame inside the edges of a rectangle. */
  frame(pixel: number, wide: number, left: number, top: number, right: number, bottom: number): void {
    this.fill(pixel, left, top, right, Math.min(bottom, top + wide))
    this.fill(pixel, left, Math.max(top, bottom - wide), right, bottom)
    this.fill(pixel, left, top, Math.min(right, left + wide), bottom)
    this.fill(pixel, Math.max(left, right - wide), top, right, bottom)
  }
}
