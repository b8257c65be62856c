// Draws a map of the halls, with the player in the middle and north at the top.
import { framePoint, framesOfCell, HALLS_CELL, hasPillar, hasWall } from '../layout.ts'

/** How many cells to draw on each side of the player's own one. */
const REACH = 11
const WALL = '#a58fd0'
const FRAME = '#d29a5c'

export function drawHallsMap(canvas: HTMLCanvasElement, seed: number, x: number, z: number, yaw: number): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  const size = canvas.width
  const cell = size / (2 * REACH + 1)
  const across = (at: number) => size / 2 + ((at - x) / HALLS_CELL) * cell
  const down = (at: number) => size / 2 + ((at - z) / HALLS_CELL) * cell
  const dot = (px: number, pz: number, side: number) =>
    pen.fillRect(across(px) - side / 2, down(pz) - side / 2, side, side)
  const left = Math.floor(x / HALLS_CELL) - REACH
  const top = Math.floor(z / HALLS_CELL) - REACH

  pen.clearRect(0, 0, size, size)
  pen.fillStyle = 'rgb(18 14 26 / 0.86)'
  pen.fillRect(0, 0, size, size)

  pen.beginPath()
  const line = (x0: number, z0: number, x1: number, z1: number) => {
    pen.moveTo(across(x0), down(z0))
    pen.lineTo(across(x1), down(z1))
  }
  const pillars: [number, number][] = []
  const frames: [number, number][] = []
  for (let cz = top; cz <= top + 2 * REACH + 1; cz++)
    for (let cx = left; cx <= left + 2 * REACH + 1; cx++) {
      const wx = HALLS_CELL * cx
      const wz = HALLS_CELL * cz
      const inX = cx <= left + 2 * REACH
      const inZ = cz <= top + 2 * REACH
      if (inZ && hasWall(seed, 'v', cx, cz)) line(wx, wz, wx, wz + HALLS_CELL)
      if (inX && hasWall(seed, 'h', cx, cz)) line(wx, wz, wx + HALLS_CELL, wz)
      if (hasPillar(seed, cx, cz)) pillars.push([wx, wz])
      if (!inX || !inZ) continue
      for (const frame of framesOfCell(seed, cx, cz)) {
        const point = framePoint(frame)
        frames.push([point.x, point.z])
      }
    }
  pen.strokeStyle = WALL
  pen.lineWidth = Math.max(1.5, 0.16 * cell)
  pen.lineCap = 'round'
  pen.stroke()
  pen.fillStyle = WALL
  for (const [px, pz] of pillars) dot(px, pz, 0.3 * cell)
  pen.fillStyle = FRAME
  for (const [px, pz] of frames) dot(px, pz, 0.24 * cell)

  const [ahead, aside] = [
    [-Math.sin(yaw), -Math.cos(yaw)],
    [Math.cos(yaw), -Math.sin(yaw)],
  ] as const
  const corner = (forward: number, side: number) =>
    [
      size / 2 + cell * (forward * ahead[0] + side * aside[0]),
      size / 2 + cell * (forward * ahead[1] + side * aside[1]),
    ] as const
  pen.beginPath()
  pen.moveTo(...corner(0.9, 0))
  pen.lineTo(...corner(-0.45, 0.45))
  pen.lineTo(...corner(-0.45, -0.45))
  pen.closePath()
  pen.fillStyle = '#ffffff'
  pen.fill()
  pen.strokeStyle = 'rgb(165 143 208 / 0.5)'
  pen.lineWidth = 1
  pen.strokeRect(0.5, 0.5, size - 1, size - 1)
}
