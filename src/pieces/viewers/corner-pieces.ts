// The strips that close the rounded corners of a card with some thickness.

export interface CornerPiece {
  /** The middle of the strip. */
  x: number
  y: number
  length: number
  height: number
  /** By how much the strip is turned clockwise on the screen, in radians. */
  turn: number
  colour: string
}

/** The gold of a card's rim at a lightness in percent. */
export const rimColour = (lightness: number): string => `hsl(43, 82%, ${lightness.toFixed(1)}%)`

const inRadians = (degrees: number) => (degrees * Math.PI) / 180

const onCircle = (x: number, y: number, radius: number, angle: number) =>
  [x + radius * Math.cos(inRadians(angle)), y + radius * Math.sin(inRadians(angle))] as const

/** Returns the strips for all four corners; none if the corners are hardly round. All lengths are in pixels. */
export function cornerPieces(width: number, height: number, radius: number, thickness: number): CornerPiece[] {
  if (radius < 1.5) return []
  const segments = radius < 8 ? 3 : radius < 20 ? 5 : 7
  const corners = [
    [radius, radius, 180],
    [width - radius, radius, 270],
    [width - radius, height - radius, 0],
    [radius, height - radius, 90],
  ] as const
  return corners.flatMap(([x, y, start]) =>
    Array.from({ length: segments }, (_, segment) => {
      const from = start + (90 * segment) / segments
      const to = start + (90 * (segment + 1)) / segments
      const [x0, y0] = onCircle(x, y, radius, from)
      const [x1, y1] = onCircle(x, y, radius, to)
      return {
        x: (x0 + x1) / 2,
        y: (y0 + y1) / 2,
        // One pixel longer, so that neighbouring strips overlap.
        length: Math.hypot(x1 - x0, y1 - y0) + 1,
        height: thickness,
        turn: Number(Math.atan2(y1 - y0, x1 - x0).toFixed(4)),
        // Lightest towards the top left.
        colour: rimColour(46 + 16 * Math.cos(inRadians((from + to) / 2 - 225))),
      }
    }),
  )
}
