// Draws the black hole of the start-up animation, and the app's mascot in it.
import { VYK_PALETTE, VYK_SPRITE } from '#ui/vyk/vyk-sprite.ts'
import { addLight, type Scene } from './scene.ts'

export function drawHole(pen: CanvasRenderingContext2D, { x, y, radius, dpr }: Scene, seconds: number): void {
  const glow = pen.createRadialGradient(x, y, 0.95 * radius, x, y, 3 * radius)
  glow.addColorStop(0, 'rgba(255,175,90,0.6)')
  glow.addColorStop(0.22, 'rgba(205,95,255,0.28)')
  glow.addColorStop(1, 'transparent')
  addLight(pen, () => fillEllipse(pen, x, y, 3 * radius, 1.9 * radius, glow))
  fillEllipse(pen, x, y, radius, radius, '#000')
  addLight(pen, () => {
    pen.beginPath()
    pen.arc(x, y, 1.035 * radius, 0, 2 * Math.PI)
    pen.lineWidth = Math.max(1.5, 2.2 * dpr)
    pen.strokeStyle = `rgba(255,214,160,${0.55 + 0.3 * Math.sin(7 * seconds)})`
    pen.stroke()
  })
}

function fillEllipse(
  pen: CanvasRenderingContext2D,
  x: number,
  y: number,
  radiusX: number,
  radiusY: number,
  fill: CanvasGradient | string,
): void {
  pen.beginPath()
  pen.ellipse(x, y, radiusX, radiusY, 0, 0, 2 * Math.PI)
  pen.fillStyle = fill
  pen.fill()
}

/** Returns the size of the mascot as it appears: it grows from 0 to a little more than 1, and ends at 1. */
function ease(x: number): number {
  if (x <= 0) return 0
  if (x >= 1) return 1
  return 1 + 2.9 * (x - 1) ** 3 + 1.9 * (x - 1) ** 2
}

/** In a glitch, these rows of pixels slip sideways: each row, and by how many pixels. */
const SLIPPED = new Map([
  [3, 1],
  [6, -1],
])

export function drawVyk(
  pen: CanvasRenderingContext2D,
  { x, y, radius, dpr }: Scene,
  seconds: number,
  glitch: boolean,
): void {
  const size = ease((seconds - 0.3) / 0.6)
  if (size <= 0) return
  const cell = Math.max(1, Math.round(0.2 * radius * size))
  const left = x - 4.5 * cell
  const top = y - 4.5 * cell - 0.15 * radius * size
  const paint = () =>
    VYK_SPRITE.forEach((line, row) => {
      const slip = glitch ? (SLIPPED.get(row) ?? 0) : 0
      for (const [column, letter] of [...line].entries()) {
        const colour = VYK_PALETTE[letter]
        if (!colour) continue
        pen.fillStyle = colour
        pen.fillRect(left + (column + slip) * cell, top + row * cell, cell, cell)
      }
    })
  pen.save()
  pen.shadowColor = 'rgba(255,140,40,0.9)'
  pen.shadowBlur = 26 * dpr * Math.min(1, size)
  paint()
  pen.restore()
  // Paints the cells again, since the glow of each one has covered those before it.
  paint()
}
