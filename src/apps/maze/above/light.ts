// Light and dark over the view from above.
import type { TopCamera } from '../top/state.ts'
import type { Room } from './camera.ts'

type Pen = CanvasRenderingContext2D

interface Spot {
  readonly x: number
  readonly z: number
}

/** Darkens the view, except for a few steps around the player. */
export function paintDark(pen: Pen, { ox, oy, tile }: TopCamera, { x, z }: Spot, { width, height }: Room): void {
  const px = ox + x * tile
  const py = oy + (z - 0.3) * tile
  const night = pen.createRadialGradient(px, py, 0.4 * tile, px, py, 2.4 * tile)
  night.addColorStop(0, 'rgba(2,1,6,0)')
  night.addColorStop(1, 'rgba(2,1,6,0.93)')
  pen.fillStyle = night
  pen.fillRect(0, 0, width, height)
}

/** Paints the flickering glow of torches. */
export function paintGlows(pen: Pen, { ox, oy, tile }: TopCamera, torches: readonly Spot[], time: number): void {
  pen.globalCompositeOperation = 'lighter'
  for (const torch of torches) {
    const x = ox + torch.x * tile
    const y = oy + torch.z * tile
    const r = tile * (1.5 + 0.08 * Math.sin(11 * time + 3 * torch.x))
    const glow = pen.createRadialGradient(x, y, 0, x, y, r)
    glow.addColorStop(0, 'rgba(255,150,60,0.24)')
    glow.addColorStop(1, 'rgba(255,120,40,0)')
    pen.fillStyle = glow
    pen.fillRect(x - r, y - r, 2 * r, 2 * r)
  }
  pen.globalCompositeOperation = 'source-over'
}

export function paintVignette(pen: Pen, { width, height }: Room): void {
  const x = width / 2
  const y = height / 2
  const edge = pen.createRadialGradient(
    ...([x, y, 0.42 * Math.min(width, height)] as const),
    ...([x, y, 0.62 * Math.hypot(width, height)] as const),
  )
  edge.addColorStop(0, 'rgba(0,0,0,0)')
  edge.addColorStop(1, 'rgba(0,0,0,0.5)')
  pen.fillStyle = edge
  pen.fillRect(0, 0, width, height)
}
