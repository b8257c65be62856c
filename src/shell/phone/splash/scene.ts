/** The size of the start-up animation, and the place of the black hole, in pixels of the canvas. */
export interface Scene {
  width: number
  height: number
  /** How many canvas pixels make one pixel of the page. */
  dpr: number
  /** A narrow window: the letters take up more of its width, and there are fewer particles. */
  small: boolean
  /** The centre of the black hole. `radius` is its radius. */
  x: number
  y: number
  radius: number
}

const SMALL_BELOW = 720

/** The measures for a window of this size. */
export function sceneOf(pageWidth: number, pageHeight: number, pixelRatio: number): Scene {
  const dpr = Math.min(2, pixelRatio)
  const small = pageWidth < SMALL_BELOW
  const width = Math.round(pageWidth * dpr)
  const height = Math.round(pageHeight * dpr)
  return {
    width,
    height,
    dpr,
    small,
    x: width / 2,
    y: height * (small ? 0.34 : 0.38),
    radius: Math.min(width, height) * (small ? 0.12 : 0.085),
  }
}

/** Draws with colours that add up like light, then goes back to plain paint. */
export function addLight(pen: CanvasRenderingContext2D, draw: () => void): void {
  pen.globalCompositeOperation = 'lighter'
  draw()
  pen.globalCompositeOperation = 'source-over'
}
