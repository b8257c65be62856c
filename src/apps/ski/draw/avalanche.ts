// Draws the avalanche: a wall of white with a rolling edge. `front` is its distance from the top of the view in pixels;
// `time` is the current time in milliseconds.
import { box } from '#games/pixels/pen/strokes.ts'
import { ellipse, type Pen } from './pen.ts'

const FLAKES = 18

export function drawAvalanche(pen: Pen, width: number, front: number, time: number): void {
  if (front <= -14) return
  box(pen, '#f7f9fb', 0, 0, width, Math.max(0, front))
  const rolled = (time / 40) % 10
  for (let puff = -1; puff <= width / 10 + 1; puff++) {
    const x = Math.round(10 * puff + rolled)
    const radius = 7 + ((37 * puff) % 5)
    ellipse(pen, puff % 3 === 0 ? '#ffffff' : '#e8edf3', x, front - 2, radius, radius)
    box(pen, '#c9d2dc', x - radius + 2, front + radius - 4, 2 * radius - 4)
  }
  for (let flake = 0; flake < FLAKES; flake++) {
    const x = (53 * flake + time / 7) % width
    const y = front - 30 + ((29 * flake + time / 5) % 34)
    box(pen, '#ffffff', Math.round(x), Math.round(y), 2, 2)
  }
}
