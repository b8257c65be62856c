// The globe: which side of it is seen, and how it is drawn.

import { clamp } from '#common/numbers.ts'
import { easeBoth, lerp, stamp, TURN } from '../numbers.ts'
import { ballPoint, landDots } from './land.ts'
import { allAt, KINDS, type Kind, type Place } from './places.ts'

export const globe = {
  W: 0,
  H: 0,
  dpr: 1,
  x: 0,
  y: 0,
  radius: 1,
  /** The place in the middle of the visible side: its longitude and latitude, in radians. */
  east: -0.6,
  north: 0.45,
  speed: 0,
  isHeld: false,
  idle: 0,
}

/**
 * A light on the globe. If `depth` is above 0, the light is on the visible side, and `x` and `y` say where it is on the
 * screen.
 */
export interface Light {
  readonly place: Place
  readonly size: number
  readonly kind: Kind
  readonly at: readonly [x: number, y: number, z: number]
  x: number
  y: number
  depth: number
}

const COLOURS: Readonly<Record<Kind, string>> = {
  wallets: '169 132 232',
  nodes: '255 214 130',
  machines: '130 216 255',
}
const NORTHMOST = 1.2

export function measure(canvas: HTMLCanvasElement) {
  const W = innerWidth
  const H = innerHeight
  const dpr = Math.min(2, devicePixelRatio)
  Object.assign(globe, { W, H, dpr, x: W / 2, y: H / 2 + (W < 700 ? 0.02 * H : 0.06 * H) })
  globe.radius = Math.min(0.46 * W, 0.36 * H)
  canvas.width = Math.round(W * dpr)
  canvas.height = Math.round(H * dpr)
}

/**
 * Returns the lights for all places. A place gets one for each kind that it has, such as wallets. Its largest light
 * comes first, so that the others are drawn on top of it.
 */
export const lightsOf = (places: readonly Place[]): Light[] =>
  places.flatMap((place) =>
    KINDS.filter((kind) => place[kind] > 0)
      .sort((a, b) => place[b] - place[a])
      .map((kind) => {
        const size = 3 + 2.6 * Math.log2(1 + place[kind])
        return { place, kind, size, at: ballPoint(place.lon, place.lat), x: 0, y: 0, depth: 0 }
      }),
  )

let way: { t: number; fromEast: number; fromNorth: number; east: number; north: number } | null = null

/** Turns the globe until a place faces the viewer, the short way round. */
export function face({ lon, lat }: Place) {
  const east = (lon * Math.PI) / 180
  const turn = ((((east - globe.east) % TURN) + 1.5 * TURN) % TURN) - TURN / 2
  const north = clamp((lat * Math.PI) / 180, -NORTHMOST, NORTHMOST)
  way = { t: 0, fromEast: globe.east, fromNorth: globe.north, east: globe.east + turn, north }
  globe.speed = 0
  globe.idle = 0
}

export function turnBy(dx: number, dy: number) {
  way = null
  globe.east -= dx / globe.radius
  globe.north = clamp(globe.north + dy / globe.radius, -NORTHMOST, NORTHMOST)
}

const DRIFT = 0.05

/** Moves the globe on by `dt` seconds; returns whether the globe has to be drawn again. */
export function step(dt: number, hasLessMotion: boolean): boolean {
  globe.idle += dt
  if (way) {
    way.t = hasLessMotion ? 1 : Math.min(1, way.t + dt / 0.9)
    globe.east = lerp(way.fromEast, way.east, easeBoth(way.t))
    globe.north = lerp(way.fromNorth, way.north, easeBoth(way.t))
    if (way.t === 1) way = null
    return true
  }
  if (globe.isHeld || hasLessMotion) return globe.isHeld
  globe.east += globe.speed * dt
  globe.speed *= Math.exp(-3 * dt)
  if (Math.abs(globe.speed) > 0.01) return true
  globe.speed = 0
  if (globe.idle < 6) return false
  globe.east += DRIFT * dt * clamp((globe.idle - 6) / 2, 0, 1)
  return true
}

let dots: Float32Array | null = null
const glows = new Map<Kind, ImageBitmap>()

function glowOf(kind: Kind): ImageBitmap {
  const known = glows.get(kind)
  if (known) return known
  const made = stamp(64, 64, (pen) => {
    const light = pen.createRadialGradient(32, 32, 0, 32, 32, 32)
    light.addColorStop(0, '#fff')
    for (const [at, alpha] of [
      [0.14, 1],
      [0.32, 0.42],
      [0.62, 0.12],
      [1, 0],
    ] as const)
      light.addColorStop(at, `rgb(${COLOURS[kind]} / ${alpha})`)
    pen.fillStyle = light
    pen.fillRect(0, 0, 64, 64)
  })
  glows.set(kind, made)
  return made
}

export function draw(pen: CanvasRenderingContext2D, lights: readonly Light[], lit: Place | null) {
  const { W, H, dpr, x, y, radius } = globe
  pen.setTransform(dpr, 0, 0, dpr, 0, 0)
  pen.globalAlpha = 1
  pen.clearRect(0, 0, W, H)
  drawSea(pen)
  const sinEast = Math.sin(globe.east)
  const cosEast = Math.cos(globe.east)
  const sinNorth = Math.sin(globe.north)
  const cosNorth = Math.cos(globe.north)
  dots ??= landDots()
  pen.fillStyle = '#8f8ad0'
  for (let i = 0; i < dots.length; i += 3) {
    const px = dots[i] as number
    const py = dots[i + 1] as number
    const pz = dots[i + 2] as number
    const ahead = px * sinEast + pz * cosEast
    const depth = py * sinNorth + ahead * cosNorth
    if (depth < 0.02) continue
    // Dots near the rim look smaller and fainter.
    const size = radius * (0.006 + 0.007 * depth)
    pen.globalAlpha = 0.12 + 0.62 * depth
    const across = px * cosEast - pz * sinEast
    pen.fillRect(x + radius * across - size / 2, y - radius * (py * cosNorth - ahead * sinNorth) - size / 2, size, size)
  }
  pen.globalCompositeOperation = 'lighter'
  for (const light of lights) {
    const [px, py, pz] = light.at
    const ahead = px * sinEast + pz * cosEast
    light.depth = py * sinNorth + ahead * cosNorth
    if (light.depth < 0) continue
    light.x = x + radius * (px * cosEast - pz * sinEast)
    light.y = y - radius * (py * cosNorth - ahead * sinNorth)
    const size = light.size * (light.place === lit ? 5 : 4) * (0.55 + 0.45 * light.depth)
    pen.globalAlpha = Math.min(1, 4 * light.depth)
    pen.drawImage(glowOf(light.kind), light.x - size / 2, light.y - size / 2, size, size)
  }
  pen.globalCompositeOperation = 'source-over'
}

/** The ball under the land, with the air around it. */
function drawSea(pen: CanvasRenderingContext2D) {
  const { x, y, radius } = globe
  const air = pen.createRadialGradient(x, y, 0.96 * radius, x, y, 1.22 * radius)
  air.addColorStop(0, 'rgb(128 110 230 / 0.42)')
  air.addColorStop(0.3, 'rgb(110 90 210 / 0.13)')
  air.addColorStop(1, 'rgb(90 70 190 / 0)')
  const sea = pen.createRadialGradient(x - 0.35 * radius, y - 0.45 * radius, 0.1 * radius, x, y, radius)
  sea.addColorStop(0, '#2a2461')
  sea.addColorStop(0.6, '#171238')
  sea.addColorStop(1, '#0d0a24')
  for (const [fill, r] of [
    [air, 1.22 * radius],
    [sea, radius],
  ] as const) {
    pen.fillStyle = fill
    pen.beginPath()
    pen.arc(x, y, r, 0, TURN)
    pen.fill()
  }
}

/**
 * Returns the place with the light closest to a point on the screen; null if no light is near. If several are equally
 * close, returns the one with the most wallets, nodes and machines.
 */
export function placeAt(lights: readonly Light[], x: number, y: number, slop: number): Place | null {
  const near = lights.filter((light) => light.depth > 0 && Math.hypot(light.x - x, light.y - y) < light.size + slop)
  near.sort((a, b) => Math.hypot(a.x - x, a.y - y) - Math.hypot(b.x - x, b.y - y) || allAt(b.place) - allAt(a.place))
  return near[0]?.place ?? null
}
