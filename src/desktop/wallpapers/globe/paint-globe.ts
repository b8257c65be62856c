// Paints the flat world: sea, land and the wall of ice. This is done once for each size; from then on, the picture is
// only copied.

import { ICE_RIM, LANDMASSES } from '#common/coastlines.ts'
import { disc, TURN } from '../wall.ts'
import { polarPoint } from './polar-point.ts'

type Pen = OffscreenCanvasRenderingContext2D
type Stops = readonly (readonly [at: number, colour: string])[]

const SEA: Stops = [
  [0, '#2a86b8'],
  [0.55, '#17618f'],
  [1, '#0b3a61'],
]
/** From the pole outwards: ice, green, dry, green, dry, green. */
const LAND: Stops = [
  [0, '#f1f5f6'],
  [0.09, '#e3ebe6'],
  [0.15, '#9fb382'],
  [0.3, '#86a655'],
  [0.375, '#bba86a'],
  [0.47, '#5f9645'],
  [0.56, '#6f9d4a'],
  [0.64, '#ad9d60'],
  [0.76, '#7fa650'],
  [1, '#9db57e'],
]
const ICE: Stops = [
  [0, '#d9e8f1'],
  [0.6, '#f2f8fb'],
  [1, '#ffffff'],
]

function rings(pen: Pen, from: number, to: number, stops: Stops): CanvasGradient {
  const gradient = pen.createRadialGradient(0, 0, from, 0, 0, to)
  for (const [at, colour] of stops) gradient.addColorStop(at, colour)
  return gradient
}

/** Adds a closed line along a coast, which is a list of longitudes and latitudes in tenths of a degree. */
function addCoast(path: Path2D, coast: readonly number[], radius: number): void {
  for (let i = 0; i < coast.length; i += 2) {
    const [x, y] = polarPoint((coast[i] ?? 0) / 10, (coast[i + 1] ?? 0) / 10)
    if (i === 0) path.moveTo(x * radius, y * radius)
    else path.lineTo(x * radius, y * radius)
  }
  path.closePath()
}

function shade(pen: Pen, colour: string, blur: number): void {
  pen.shadowColor = colour
  pen.shadowBlur = blur
}

function line(pen: Pen, colour: string, width: number): void {
  pen.strokeStyle = colour
  pen.lineWidth = width
}

function paintLand(pen: Pen, radius: number): void {
  const land = new Path2D()
  for (const coast of LANDMASSES) addCoast(land, coast, radius)
  shade(pen, 'rgba(4,20,40,0.55)', Math.max(2, 0.012 * radius))
  pen.fillStyle = rings(pen, 0, radius, LAND)
  pen.fill(land, 'evenodd')
  shade(pen, 'transparent', 0)
  line(pen, 'rgba(40,70,40,0.55)', Math.max(0.6, 0.0016 * radius))
  pen.lineJoin = 'round'
  pen.stroke(land)
}

function paintIce(pen: Pen, radius: number): void {
  const coast = new Path2D()
  addCoast(coast, ICE_RIM, radius)
  const wall = new Path2D()
  wall.arc(0, 0, radius, 0, TURN)
  wall.closePath()
  wall.addPath(coast)
  shade(pen, 'rgba(4,24,48,0.7)', Math.max(3, 0.02 * radius))
  pen.fillStyle = rings(pen, 0.82 * radius, radius, ICE)
  pen.fill(wall, 'evenodd')
  shade(pen, 'transparent', 0)
  line(pen, 'rgba(120,165,195,0.8)', Math.max(0.8, 0.002 * radius))
  pen.stroke(coast)
}

function paintRim(pen: Pen, radius: number): void {
  const circle = (at: number) => {
    pen.beginPath()
    pen.arc(0, 0, at * radius, 0, TURN)
    pen.stroke()
  }
  shade(pen, 'rgba(160,210,255,0.55)', 0.035 * radius)
  line(pen, '#ffffff', Math.max(2, 0.016 * radius))
  circle(1.006)
  shade(pen, 'transparent', 0)
  line(pen, 'rgba(150,190,220,0.9)', Math.max(1, 0.003 * radius))
  circle(1.015)
}

/** Paints the world in the middle of a new picture. */
export function paintGlobe(radius: number): OffscreenCanvas {
  const side = Math.ceil(2.16 * radius)
  const globe = new OffscreenCanvas(side, side)
  const pen = globe.getContext('2d')
  if (!pen) return globe
  pen.translate(side / 2, side / 2)
  pen.fillStyle = rings(pen, 0, radius, SEA)
  disc(pen, 0, 0, radius)
  paintLand(pen, radius)
  paintIce(pen, radius)
  paintRim(pen, radius)
  return globe
}
