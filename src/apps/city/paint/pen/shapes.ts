// Flat shapes straight on a canvas.
type Pen = CanvasRenderingContext2D

export function fillPath(pen: Pen, colour: string, trace: () => void): void {
  pen.fillStyle = colour
  pen.beginPath()
  trace()
  pen.fill()
}

export const oval = (pen: Pen, x: number, y: number, rx: number, ry: number, colour: string): void =>
  fillPath(pen, colour, () => pen.ellipse(x, y, rx, ry, 0, 0, 2 * Math.PI))

/** A heap or a shell: the upper half of an oval over the lower half of a flatter one. */
export const mound = (pen: Pen, x: number, y: number, rx: number, high: number, low: number, colour: string): void =>
  fillPath(pen, colour, () => {
    pen.ellipse(x, y, rx, high, 0, Math.PI, 2 * Math.PI)
    pen.ellipse(x, y, rx, low, 0, 0, Math.PI)
  })

export const disc = (pen: Pen, x: number, y: number, r: number, colour: string): void => oval(pen, x, y, r, r, colour)

export const shape = (pen: Pen, colour: string, points: readonly (readonly [x: number, y: number])[]): void =>
  fillPath(pen, colour, () => {
    for (const [x, y] of points) pen.lineTo(x, y)
  })

export function bar(pen: Pen, x: number, y: number, w: number, h: number, colour: string): void {
  pen.fillStyle = colour
  pen.fillRect(x, y, w, h)
}

/** An open line. */
export function stroke(pen: Pen, colour: string, width: number, trace: () => void): void {
  pen.strokeStyle = colour
  pen.lineWidth = width
  pen.beginPath()
  trace()
  pen.stroke()
}
