// Draws one level of the map: the sky, the rings, the links and the stars. This happens in every frame, so create as
// few objects as possible.

import { clamp } from '#common/numbers.ts'
import { steady, TURN } from '../../numbers.ts'
import type { Level, Star } from '../level.ts'
import { aimAt, camera, hasLessMotion, newAim, projectPoint, screen, view } from '../view.ts'
import { HALO, ORB, POINT, RAYS, sprite, tint } from './glow.ts'

type Pen = CanvasRenderingContext2D

/**
 * Even heights `u` and even turns spread the points evenly over a unit sphere. Thanks to the
 * sorting, `drawSky` sets the fill colour at most three times a frame. It also mixes far and near
 * stars, which is why each star carries its own `isFar`.
 */
const SKY = Array.from({ length: 380 }, (_, i) => {
  const random = (salt: number) => steady(`s${i}`, salt)
  const u = 2 * random(1) - 1
  const turn = TURN * random(2)
  const flat = Math.sqrt(1 - u * u)
  const colour = random(4)
  return {
    x: Math.cos(turn) * flat,
    y: u,
    z: Math.sin(turn) * flat,
    bright: 0.22 + 0.78 * random(3) ** 2,
    colour: colour < 0.14 ? '#ffe2a6' : colour < 0.5 ? '#bfd0ff' : '#ffffff',
    phase: TURN * random(5),
    isFar: i < 240,
  }
}).sort((a, b) => (a.colour < b.colour ? -1 : 1))

const far = newAim()
const near = newAim()

/** Draws the stars in the background. They turn with the map, but less, which gives the sky its depth. */
export function drawSky(pen: Pen) {
  const size = 0.62 * Math.max(screen.W, screen.H)
  aimAt(far, 0.1 * camera.yaw, 0.1 * camera.pitch)
  aimAt(near, 0.28 * camera.yaw, 0.28 * camera.pitch)
  let colour = ''
  for (const star of SKY) {
    const { sinYaw, cosYaw, sinPitch, cosPitch } = star.isFar ? far : near
    const ahead = star.x * sinYaw + star.z * cosYaw
    const depth = star.y * sinPitch + ahead * cosPitch
    // Depth runs from 1 straight ahead to -1 behind. Stars behind the view are skipped, and those
    // near the rim fade in: the last factor of the alpha is 0.06 at depth 0.02, and 1 from a third
    // onwards.
    if (depth < 0.02) continue
    const twinkle = hasLessMotion ? 1 : 0.78 + 0.22 * Math.sin(view.time * (0.5 + star.bright) + star.phase)
    pen.globalAlpha = star.bright * twinkle * Math.min(1, 3 * depth) * (star.isFar ? 0.7 : 0.95)
    if (colour !== star.colour) pen.fillStyle = colour = star.colour
    const side = star.bright > 0.8 ? 1.9 : star.bright > 0.45 ? 1.4 : 1.05
    const x = screen.cx + (star.x * cosYaw - star.z * sinYaw) * size
    pen.fillRect(x, screen.cy - (star.y * cosPitch - ahead * sinPitch) * size, side, side)
  }
}

/**
 * The last of the 73 points falls on the first, which closes the ring.
 */
const CIRCLE = Array.from({ length: 73 }, (_, i) => ({ a: Math.cos((i / 72) * TURN), b: Math.sin((i / 72) * TURN) }))

export function drawRings(pen: Pen, level: Level) {
  if (view.grow < 0.5) return
  const r = 1.2 * level.radius * view.grow
  pen.globalAlpha = 0.058 * view.alpha * (1 - 0.9 * view.dim)
  pen.strokeStyle = 'rgb(165,175,255)'
  pen.lineWidth = 1
  pen.beginPath()
  // Plane 0 keeps y fixed, plane 1 keeps z fixed and plane 2 keeps x fixed, so the three rings
  // cross at right angles.
  for (let plane = 0; plane < 3; plane++) {
    let isDrawn = false
    for (const { a, b } of CIRCLE) {
      const spot = projectPoint(
        level.x + (plane < 2 ? a * r : 0),
        level.y + (plane === 0 ? 0 : plane === 1 ? b * r : a * r),
        level.z + (plane === 1 ? 0 : b * r),
      )
      // Here `isDrawn` still tells whether the previous point was in front of the camera. After a
      // gap, `moveTo` starts a new piece, because `lineTo` would draw a stray line across the gap.
      if (spot.depth <= 0.001) isDrawn = false
      else if (isDrawn) pen.lineTo(spot.x, spot.y)
      else pen.moveTo(spot.x, spot.y)
      isDrawn = spot.depth > 0.001
    }
  }
  pen.stroke()
}

/**
 * The index is the `band` of a link, and the hue is the middle of its 30 degrees: band 2 covers 60
 * to 90 and gets 75.
 */
const LINK_COLOURS = Array.from({ length: 13 }, (_, band) =>
  band === 12 ? 'hsl(245,55%,76%)' : `hsl(${30 * band + 15},80%,70%)`,
)
const LINK_ALPHAS = [0.24, 0.16, 0.1]

/**
 * Draws the links between stars, in one path for each colour and depth. The blend mode `lighter` would look the same,
 * but take several times as long.
 */
export function drawLinks(pen: Pen, level: Level) {
  // Links start to show when `grow` passes about 0.13 and have their full strength from 0.8. A
  // fully dimmed view leaves 8% of it.
  const strength = clamp(1.5 * view.grow - 0.2, 0, 1) * view.alpha * (1 - 0.92 * view.dim)
  if (!level.links.length || strength < 0.02) return
  // Up to 416 links get the full 1.25, and 1040 or more get 0.5, so that a crowded level doesn't
  // turn into a solid web.
  const dense = clamp(520 / level.links.length, 0.5, 1.25)
  const front = camera.distance - level.radius
  pen.globalCompositeOperation = 'source-over'
  pen.lineWidth = 0.9
  pen.lineCap = 'round'
  for (let band = 0; band < 13; band++) {
    for (let layer = 0; layer < 3; layer++) {
      let isEmpty = true
      for (const { a, b, band: own } of level.links) {
        if (own !== band || a.seen < 0.03 || b.seen < 0.03) continue
        // About 0 at the near side of the level and 1 at the far side. With a distance of 300, a
        // radius of 100 and a mean depth of 250, it is (250 - 200) / 200 = 0.25, which is the
        // front layer.
        const far = ((a.depth + b.depth) / 2 - front) / (2 * level.radius)
        if ((far < 0.34 ? 0 : far < 0.67 ? 1 : 2) !== layer) continue
        // Drops the path of the previous group, which `stroke` would otherwise draw again.
        if (isEmpty) pen.beginPath()
        isEmpty = false
        pen.moveTo(a.sx, a.sy)
        pen.lineTo(b.sx, b.sy)
      }
      if (isEmpty) continue
      pen.globalAlpha = (LINK_ALPHAS[layer] ?? 0) * dense * strength
      pen.strokeStyle = LINK_COLOURS[band] ?? ''
      pen.stroke()
    }
  }
  drawTies(pen, level, strength)
  pen.globalCompositeOperation = 'lighter'
}

/**
 * Draws lines from the star that the user points at, or else from the chosen one, to the stars that it has links to. If
 * the level has `sorts`, the colours of the lines are explained at the lower edge of the map.
 */
function drawTies(pen: Pen, level: Level, strength: number) {
  const lit = view.hovered ?? view.chosen
  if (!lit || lit.seen < 0.03) return
  const isSorted = level.sorts.length > 0
  for (const { star, kind } of lit.ties) {
    if (star.seen < 0.03) continue
    const isKin = isSorted && kind > 0
    pen.lineWidth = isKin ? 2.2 : isSorted ? 1.4 : 1.5
    pen.globalAlpha = (isKin ? 0.92 : isSorted ? 0.78 : 0.75) * strength
    // Falls back to the hue of the lit star if the level has no sorts.
    pen.strokeStyle = (isSorted && star.group?.colour) || tint(lit.hue, 78)
    pen.beginPath()
    pen.moveTo(lit.sx, lit.sy)
    pen.lineTo(star.sx, star.sy)
    pen.stroke()
  }
}

const put = (pen: Pen, picture: ImageBitmap, x: number, y: number, size: number, alpha: number) => {
  // A canvas ignores an alpha above 1 and would keep the one set before.
  pen.globalAlpha = Math.min(1, alpha)
  pen.drawImage(picture, x - size / 2, y - size / 2, size, size)
}

export function drawStars(pen: Pen, level: Level) {
  // Relies on `order` running from far to near, because the orbs cover what was painted before
  // them.
  for (const star of level.order) if (star.seen >= 0.012) drawStar(pen, level, star)
  pen.globalCompositeOperation = 'lighter'
}

function drawStar(pen: Pen, level: Level, star: Star) {
  const { sx: x, sy: y, radius: r } = star
  const isHot = star === view.hovered || star === view.chosen
  // A star that is not on chain at all keeps a fifth of its light, so it stays visible.
  let light = star.seen * (0.2 + 0.8 * star.lit)
  if (!star.isCluster && !hasLessMotion) light *= 0.84 + 0.16 * Math.sin(1.6 * view.time + star.phase)
  if (view.isWaiting && star === view.focus) light *= 0.8 + 0.2 * Math.sin(5 * view.time)
  // `level.glow` falls as clusters increase, since overlapping halos add up: it is 1 for 16
  // clusters and 0.5 for 64. A star that is pointed at or chosen is exempt.
  const glow = isHot ? 1 : level.glow
  pen.globalCompositeOperation = 'lighter'
  if (star.isCluster) put(pen, sprite(star.hue, HALO), x, y, r * (isHot ? 4.6 : 3.4), light * (0.4 + 0.3 * glow))
  else put(pen, sprite(star.hue, POINT), x, y, r * (isHot ? 5.6 : 4.2), 0.75 * light)
  if (isHot || star.isCentre) put(pen, sprite(star.hue, RAYS), x, y, r * (star.isCentre ? 9 : 7), 0.55 * light)
  // An ordinary single star is finished after its glow. The rest is for clusters, the centre and
  // the star that is pointed at or chosen.
  if (!star.isCluster && !star.isCentre && !isHot) return
  pen.globalCompositeOperation = 'source-over'
  if (star.isCluster || star.isCentre)
    put(pen, sprite(star.hue, ORB), x, y, Math.max(3, 1.9 * r), light * (isHot ? 1 : 0.92))
  if (star.isCluster) {
    ring(pen, x, y, 1.55 * r + 2, 1, tint(star.hue, 84), light * (level.isTop ? 0.62 : 0.46) * (0.5 + 0.5 * glow))
    if (level.isTop) ring(pen, x, y, 2.15 * r + 4, 0.8, tint(star.hue, 84), 0.22 * light)
  }
  // On a cluster, this ring lies 3 pixels outside the first one. On a single star, it has a radius
  // of at least 8 pixels, so that it can be seen around a tiny dot.
  if (isHot) ring(pen, x, y, star.isCluster ? 1.55 * r + 5 : Math.max(8, 2.6 * r), 1.6, '#fff', light)
}

export function ring(pen: Pen, x: number, y: number, radius: number, width: number, colour: string, alpha: number) {
  pen.globalAlpha = Math.min(1, alpha)
  pen.strokeStyle = colour
  pen.lineWidth = width
  pen.beginPath()
  pen.arc(x, y, radius, 0, TURN)
  pen.stroke()
}

/** Draws a flash that hides the change after the view has dived into a level. */
export function drawFlash(pen: Pen) {
  if (view.flash <= 0.01) return
  const f = view.flash
  const hue = view.flashHue
  const light = pen.createRadialGradient(
    screen.cx,
    screen.cy,
    0,
    screen.cx,
    screen.cy,
    0.75 * Math.max(screen.W, screen.H),
  )
  for (const [at, s, l, a] of [
    [0, 100, 97, 0.9],
    [0.22, 100, 82, 0.5],
    [0.6, 95, 62, 0.14],
    [1, 90, 55, 0],
  ] as const) {
    light.addColorStop(at, `hsla(${hue},${s}%,${l}%,${a * f})`)
  }
  // The pen still has the alpha of whatever was drawn last. The strength of the flash is already
  // in the colour stops.
  pen.globalAlpha = 1
  pen.fillStyle = light
  pen.fillRect(0, 0, screen.W, screen.H)
}

/** Draws a slowly pulsing light, until the first level is there. */
export function drawWaiting(pen: Pen) {
  // Swings between 0 and 1, so the light is 140 to 192 units wide and its alpha goes from 0.5 to
  // 0.85.
  const p = 0.5 + 0.5 * Math.sin(2.2 * view.time)
  put(pen, sprite(250, HALO), screen.cx, screen.cy, (70 + 26 * p) * screen.unit * 2, 0.5 + 0.35 * p)
}
