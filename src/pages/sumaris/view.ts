// Where the map is seen from, and what is on the screen. Gestures and travels write this; everything that draws reads
// it.

import { clamp } from '#common/numbers.ts'
import { easeBoth, lerp } from '../numbers.ts'
import type { Level, Star } from './level.ts'

export const hasLessMotion = matchMedia('(prefers-reduced-motion: reduce)').matches

export const screen = {
  W: 0,
  H: 0,
  dpr: 1,
  dprCap: 2,
  /**
   * `F` is the focal length, (`cx`, `cy`) the point where the camera's target appears, and `unit` a scale for sizes.
   */
  F: 1,
  cx: 0,
  cy: 0,
  unit: 1,
  isCompact: false,
  /**
   * How many pixels the map is moved down from its usual place. On a narrow page, this is below 0 while the panel needs
   * room below the map. `shift` glides to `shiftTo`.
   */
  shift: 0,
  shiftTo: 0,
}

export const camera = { yaw: 0.6, pitch: 0.3, x: 0, y: 0, z: 0, distance: 100, yawSpeed: 0, pitchSpeed: 0 }

interface Pose {
  readonly x: number
  readonly y: number
  readonly z: number
  readonly distance: number
}

export const view = {
  level: null as Level | null,
  hovered: null as Star | null,
  chosen: null as Star | null,
  /** The cluster that the view is diving into. */
  focus: null as Star | null,
  grow: 1,
  alpha: 1,
  dim: 0,
  flash: 0,
  flashHue: 250,
  /** Seconds since the page opened, without the time while it was hidden. */
  time: 0,
  /** Seconds since somebody touched the map. */
  idle: 0,
  isDragged: false,
  /** Whether the star in `hovered` was marked with the keyboard, not with the mouse. */
  isKeyed: false,
  isTravelling: false,
  isWaiting: false,
}

export const zoom = { pending: 0, x: 0, y: 0, star: null as Star | null, direction: 0 }

let glide: {
  t: number
  seconds: number
  from: Pose
  to: Pose
  ease: typeof easeBoth
  easeDistance: typeof easeBoth
} | null = null

export function measure(canvas: HTMLCanvasElement) {
  const W = canvas.clientWidth || innerWidth
  const H = canvas.clientHeight || innerHeight
  const dpr = Math.min(devicePixelRatio || 1, screen.dprCap)
  const least = Math.min(W, H)
  screen.isCompact = W < 700
  screen.F = 1.15 * least
  screen.unit = clamp(least / 800, 0.8, 1.3)
  screen.cx = W / 2
  screen.cy = H / 2 + (screen.isCompact ? clamp(0.075 * H, 30, 70) : 6) + screen.shift
  if (W === screen.W && H === screen.H && dpr === screen.dpr) return
  Object.assign(screen, { W, H, dpr })
  canvas.width = Math.round(W * dpr)
  canvas.height = Math.round(H * dpr)
}

/** The distance from which the whole level just fits the screen. */
export function fitDistance(level: Level): number {
  const share = screen.isCompact ? 0.44 : 0.4
  return level.radius * Math.hypot(1, screen.F / (share * Math.min(screen.W, screen.H)))
}

export const wholeOf = (level: Level): Pose => ({ x: level.x, y: level.y, z: level.z, distance: fitDistance(level) })

/** Where a star is drawn while its level still grows out of the middle. */
export const placeOf = (level: Level, star: Star) => ({
  x: lerp(level.x, star.x, view.grow),
  y: lerp(level.y, star.y, view.grow),
  z: lerp(level.z, star.z, view.grow),
})

export function stopGlide() {
  glide = null
}

export function lookFrom(pose: Pose) {
  glide = null
  Object.assign(camera, pose)
}

export function glideTo(to: Pose, seconds: number, ease = easeBoth, easeDistance = ease) {
  const { x, y, z, distance } = camera
  glide = { t: 0, seconds: hasLessMotion ? 0.01 : seconds, from: { x, y, z, distance }, to, ease, easeDistance }
}

function stepGlide(dt: number) {
  if (!glide) return
  glide.t += dt
  const p = clamp(glide.t / glide.seconds, 0, 1)
  const { from, to } = glide
  const share = glide.ease(p)
  camera.x = lerp(from.x, to.x, share)
  camera.y = lerp(from.y, to.y, share)
  camera.z = lerp(from.z, to.z, share)
  camera.distance = Math.exp(lerp(Math.log(from.distance), Math.log(to.distance), glide.easeDistance(p)))
  if (p === 1) glide = null
}

/** Works out where each star is in this frame, how large and how visible, and sorts the stars from far to near. */
export function project(level: Level) {
  const { grow, alpha, dim, focus } = view
  const { W, H, F, cx, cy, unit } = screen
  aimAt(aim, camera.yaw, camera.pitch)
  const { sinYaw, cosYaw, sinPitch, cosPitch } = aim
  const fit = fitDistance(level)
  const near = 0.015 * fit
  const fade = clamp(1.7 * grow, 0, 1) * alpha
  const most = 0.5 * Math.min(W, H)
  const front = camera.distance - level.radius
  for (const star of level.stars) {
    const px = (star.x - level.x) * grow + level.x - camera.x
    const py = (star.y - level.y) * grow + level.y - camera.y
    const pz = (star.z - level.z) * grow + level.z - camera.z
    const side = px * cosYaw - pz * sinYaw
    const ahead = px * sinYaw + pz * cosYaw
    const depth = camera.distance + py * sinPitch + ahead * cosPitch
    star.depth = depth
    star.seen = 0
    if (depth <= near) continue
    const sx = cx + (side * F) / depth
    const sy = cy - ((py * cosPitch - ahead * sinPitch) * F) / depth
    const radius = Math.min(star.base * unit * (fit / depth) * (0.4 + 0.6 * grow), star.isCluster ? most : 30 * unit)
    const reach = 3.6 * radius + 6
    if (sx < -reach || sx > W + reach || sy < -reach || sy > H + reach) continue
    star.sx = sx
    star.sy = sy
    star.radius = radius
    const far = clamp((depth - front) / (2 * level.radius), 0, 1)
    star.seen = (1.06 - 0.7 * far) * clamp((depth - near) / (4 * near), 0, 1) * fade
    if (dim > 0 && star !== focus) star.seen *= 1 - 0.9 * dim
  }
  sortByDepth(level.order)
}

/** Uses an insertion sort: hardly any stars change places from frame to frame, and this sort needs no extra memory. */
function sortByDepth(order: Star[]) {
  for (let i = 1; i < order.length; i++) {
    const star = order[i] as Star
    let j = i - 1
    while (j >= 0 && (order[j] as Star).depth < star.depth) {
      order[j + 1] = order[j] as Star
      j--
    }
    order[j + 1] = star
  }
}

/** The sines and cosines of a viewing direction, worked out once per frame. */
export const newAim = () => ({ sinYaw: 0, cosYaw: 1, sinPitch: 0, cosPitch: 1 })

export function aimAt(aim: ReturnType<typeof newAim>, yaw: number, pitch: number) {
  aim.sinYaw = Math.sin(yaw)
  aim.cosYaw = Math.cos(yaw)
  aim.sinPitch = Math.sin(pitch)
  aim.cosPitch = Math.cos(pitch)
}

const aim = newAim()
const spot = { x: 0, y: 0, depth: 0 }

/** Where a point of the map appears on the screen. Returns the same object each time. */
export function projectPoint(x: number, y: number, z: number): typeof spot {
  const px = x - camera.x
  const py = y - camera.y
  const pz = z - camera.z
  const ahead = px * aim.sinYaw + pz * aim.cosYaw
  spot.depth = camera.distance + py * aim.sinPitch + ahead * aim.cosPitch
  spot.x = screen.cx + ((px * aim.cosYaw - pz * aim.sinYaw) * screen.F) / spot.depth
  spot.y = screen.cy - ((py * aim.cosPitch - ahead * aim.sinPitch) * screen.F) / spot.depth
  return spot
}

/** Moves the camera's target to the right and up, as seen on the screen, but never far from the level. */
function slide(right: number, up: number) {
  const { level } = view
  if (!level) return
  const { yaw, pitch } = camera
  camera.x += right * Math.cos(yaw) - up * Math.sin(pitch) * Math.sin(yaw)
  camera.y += up * Math.cos(pitch)
  camera.z += -right * Math.sin(yaw) - up * Math.sin(pitch) * Math.cos(yaw)
  keepNear(level)
}

function keepNear(level: Level) {
  const away = Math.hypot(camera.x - level.x, camera.y - level.y, camera.z - level.z)
  const k = (1.15 * level.radius) / away
  if (k >= 1 || away === 0) return
  camera.x = lerp(level.x, camera.x, k)
  camera.y = lerp(level.y, camera.y, k)
  camera.z = lerp(level.z, camera.z, k)
}

export const panBy = (dx: number, dy: number) =>
  slide((-dx * camera.distance) / screen.F, (dy * camera.distance) / screen.F)

const pushes = { n: 0, at: -1 }

/**
 * Zooms towards a star or a point on the screen, which stays where it is. Calls `onWhole` if the user keeps zooming out
 * when the top level can't get any smaller.
 */
export function zoomBy(factor: number, x: number, y: number, star: Star | null, onWhole: () => void): boolean {
  const { level } = view
  if (!level?.stars.length) return false
  const fit = fitDistance(level)
  const farthest = 2.6 * fit
  if (level.isTop && factor > 1 && camera.distance >= 0.995 * farthest) {
    pushes.n = view.time - pushes.at < 0.7 ? pushes.n + 1 : 1
    pushes.at = view.time
    if (pushes.n >= 4) {
      pushes.n = 0
      onWhole()
    }
  }
  const distance = clamp(camera.distance * factor, 0.04 * fit, farthest)
  const k = distance / camera.distance
  if (Math.abs(k - 1) < 1e-6) return false
  if (star && star.seen > 0.05) {
    const at = placeOf(level, star)
    camera.x = lerp(camera.x, at.x, 1 - k)
    camera.y = lerp(camera.y, at.y, 1 - k)
    camera.z = lerp(camera.z, at.z, 1 - k)
    keepNear(level)
  } else {
    const perPixel = ((1 - k) * camera.distance) / screen.F
    slide((x - screen.cx) * perPixel, (screen.cy - y) * perPixel)
  }
  camera.distance = distance
  return true
}

/** Runs all movement for `dt` seconds: glide, spin, drift, and the part of the zoom that is due. */
export function step(dt: number, travel: (dt: number) => void, onWhole: () => void) {
  view.time += dt
  view.idle += dt
  screen.shift = lerp(screen.shift, screen.shiftTo, 1 - Math.exp(-8 * dt))
  travel(dt)
  stepGlide(dt)
  if (!view.isDragged) {
    if (hasLessMotion) camera.yawSpeed = camera.pitchSpeed = 0
    camera.yaw += camera.yawSpeed * dt
    camera.pitch = clamp(camera.pitch + camera.pitchSpeed * dt, -1.45, 1.45)
    const slower = Math.exp(-4.2 * dt)
    camera.yawSpeed = Math.abs(camera.yawSpeed) < 0.002 ? 0 : camera.yawSpeed * slower
    camera.pitchSpeed = Math.abs(camera.pitchSpeed) < 0.002 ? 0 : camera.pitchSpeed * slower
    const isAlone = !hasLessMotion && !view.hovered && !view.chosen && !view.isTravelling
    if (isAlone && view.idle > 2.4) camera.yaw += dt * 0.05 * clamp((view.idle - 2.4) / 2, 0, 1)
  }
  if (Math.abs(zoom.pending) > 1e-4) {
    const due = zoom.pending * (1 - Math.exp(-13 * dt))
    zoom.pending -= due
    zoomBy(Math.exp(due), zoom.x, zoom.y, zoom.star, onWhole)
  } else {
    zoom.pending = 0
  }
}
