// Draws a map of the arena's floor, with the closing ring and the player.
import { ARENA_FLOOR, ARENA_FLOOR_RADIUS, ARENA_GATE_WIDTH, STANDS_OUTER_RADIUS } from './floor.ts'
import type { RingNow } from './ring.ts'

/** The side of the map in its own units. A larger canvas shows the same map with more detail. */
const SIDE = 180

export function drawArenaMap(canvas: HTMLCanvasElement, x: number, z: number, yaw: number, ring: RingNow | null): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  const middle = SIDE / 2
  const unit = (middle - 6) / STANDS_OUTER_RADIUS
  const at = (value: number) => middle + value * unit
  const disc = (cx: number, cz: number, radius: number) => {
    pen.beginPath()
    pen.arc(at(cx), at(cz), radius, 0, Math.PI * 2)
  }
  const fill = (color: string) => {
    pen.fillStyle = color
    pen.fill()
  }
  const fine = canvas.width / SIDE
  pen.setTransform(fine, 0, 0, fine, 0, 0)
  pen.clearRect(0, 0, SIDE, SIDE)
  disc(0, 0, middle - 2)
  fill('rgb(24 16 26 / 0.82)')
  disc(0, 0, ARENA_FLOOR_RADIUS * unit)
  fill('#b8936a')
  pen.fillStyle = '#5a4434'
  for (const { x0, z0, x1, z1 } of ARENA_FLOOR.boxes) pen.fillRect(at(x0), at(z0), (x1 - x0) * unit, (z1 - z0) * unit)
  for (const post of ARENA_FLOOR.posts) {
    disc(post.x, post.z, post.r * unit)
    fill('#5a4434')
  }
  if (ring?.next && ring.next.r > 0.05) {
    disc(ring.next.cx, ring.next.cz, ring.next.r * unit)
    pen.setLineDash([4, 4])
    pen.strokeStyle = 'rgb(255 255 255 / 0.9)'
    pen.lineWidth = 1.5
    pen.stroke()
    pen.setLineDash([])
  }
  if (ring && ring.r > 0.05) {
    disc(ring.cx, ring.cz, ring.r * unit)
    pen.strokeStyle = '#b98bff'
    pen.lineWidth = 2.5
    pen.stroke()
  }
  pen.fillStyle = '#ffd36a'
  pen.fillRect(at(-ARENA_GATE_WIDTH / 2), at(ARENA_FLOOR_RADIUS) - 2, ARENA_GATE_WIDTH * unit, 4)

  const dx = -Math.sin(yaw)
  const dz = -Math.cos(yaw)
  pen.beginPath()
  pen.moveTo(at(x) + 7 * dx, at(z) + 7 * dz)
  pen.lineTo(at(x) - 4 * dx - 4 * dz, at(z) - 4 * dz + 4 * dx)
  pen.lineTo(at(x) - 4 * dx + 4 * dz, at(z) - 4 * dz - 4 * dx)
  pen.closePath()
  fill('#ffffff')
}
