// Draws what shows the skier's speed: falling snow, and the powder behind the skis.
import type { Skier } from '#games/ski/skier.ts'
import { TURN } from '#games/ski/step.ts'
import { ellipse, type Pen, type View } from './pen.ts'

const FLAKES = 26
/** The slowest flakes move this many times as fast as the slope, so that they look nearer. */
const NEARER = 1.45

const rest = (value: number, by: number): number => ((value % by) + by) % by

/** `time` is the current time in milliseconds. */
export function drawSnowfall(pen: Pen, { left, top, width, height }: View, { speed }: Skier, time: number): void {
  const long = 1 + Math.floor(speed / 45)
  pen.fillStyle = '#ffffff'
  for (let flake = 0; flake < FLAKES; flake++) {
    const near = NEARER + 0.05 * (flake % 7)
    const x = rest(flake * 83.7 - near * left + time / 60, width)
    const y = rest(flake * 131.3 - near * top + time / 25, height + 20) - 10
    pen.fillRect(Math.round(x), Math.round(y), 1 + (flake % 3 === 0 ? 1 : 0), long)
  }
}

/** Draws small clouds of snow behind the skis. They are larger when the skier turns sharply or brakes. */
export function drawPowder(
  pen: Pen,
  { dir, speed, brake, air, down }: Skier,
  x: number,
  y: number,
  time: number,
): void {
  if (air > 0 || down > 0 || speed < 40) return
  const sin = Math.sin(dir * TURN)
  const cos = Math.cos(dir * TURN)
  const sharp = Math.min(3, Math.abs(dir) + (brake ? 2 : 0))
  const puffs = Array.from({ length: 5 + 2 * sharp }, (_, puff) => {
    const age = rest(time / 420 + puff / (5 + 2 * sharp), 1)
    const back = 4 + age * (0.16 * speed + 3 * sharp)
    const aside = (puff % 2 ? 1 : -1) * (2 + (3 + sharp) * age)
    const size = (1.3 + 0.6 * sharp) * (0.5 + 2 * age * (1 - age) * 1.6) * (1 - 0.5 * age)
    return { x: x - sin * back + aside * cos, y: y - cos * back - aside * sin, size }
  })
  for (const [color, lower] of LIGHTS)
    for (const puff of puffs)
      ellipse(pen, color, Math.round(puff.x), Math.round(puff.y) + lower, puff.size + 1, puff.size + 1)
}

const LIGHTS = [
  ['#aebbe0', 1],
  ['#ffffff', 0],
] as const
