// The flat world from above its pole: clouds drift over it, sun and moon circle above it, and the sky turns around it.

import { paintGlobe } from '../globe/paint-globe.ts'
import { type Chance, disc, glow, makeStar, type Sheet, scatter, TURN, twinkle, type WallKind } from '../wall.ts'

/** How many seconds each of these takes for one round: the sun, the seasons, the stars, and the light on the rim. */
const DAY = 48
const YEAR = 620
const SKY = 420
const GLINT = 26
/** How many times the moon moves away from the middle and back while the sun does so once. */
const MOONS_A_YEAR = 13
/**
 * The scale at which the night is painted. Painting it small saves time in every frame, and the night has no sharp
 * edges that enlarging could blur.
 */
const NIGHT_SCALE = 1 / 4
/** How many days the moon takes to fall behind the sun by one whole round. */
const MONTH = 29.5

interface Spot {
  x: number
  y: number
}

/**
 * Returns a place above the disc. `angle` is in radians, and `far` is the distance from the middle, in radii of the
 * disc.
 */
const above = (centre: Spot, radius: number, angle: number, far: number): Spot => ({
  x: centre.x + Math.cos(angle) * far * radius,
  y: centre.y + Math.sin(angle) * far * radius,
})

export const sunAt = (clock: number): [angle: number, far: number] => [
  (clock * TURN) / DAY - Math.PI / 2,
  0.5 + 0.13 * Math.sin((clock * TURN) / YEAR),
]

export const moonAt = (clock: number): [angle: number, far: number] => [
  ((clock * TURN) / DAY) * (1 - 1 / MONTH) + Math.PI / 2,
  0.5 + 0.13 * Math.sin((clock * TURN * MOONS_A_YEAR) / YEAR + 1),
]

const makeCloud = (chance: Chance) => ({
  far: chance.between(0.14, 0.8),
  angle: chance.between(0, TURN),
  speed: chance.between(0.006, 0.02) * (chance.draw() < 0.5 ? -1 : 1),
  length: chance.between(0.05, 0.12),
  rx: chance.between(0.05, 0.11),
  ry: chance.between(0.018, 0.035),
  strength: chance.between(0.1, 0.22),
})

type Cloud = ReturnType<typeof makeCloud>

/** A round white light, from which all clouds are made. */
function paintPuff(): OffscreenCanvas {
  const puff = new OffscreenCanvas(64, 64)
  const pen = puff.getContext('2d')
  if (pen) glow(pen, { x: 32, y: 32, rx: 32, ry: 32, colour: '255,255,255', strength: 1 })
  return puff
}

interface Sky {
  clouds: Cloud[]
  puff: OffscreenCanvas
}

function drawClouds(pen: CanvasRenderingContext2D, { clouds, puff }: Sky, centre: Spot, radius: number, step: number) {
  pen.save()
  pen.beginPath()
  pen.arc(centre.x, centre.y, 0.995 * radius, 0, TURN)
  pen.clip()
  for (const cloud of clouds) {
    cloud.angle += cloud.speed * step
    pen.globalAlpha = cloud.strength
    for (let i = 0; i < 3; i++) {
      // A cloud lies along the circle on which it travels.
      const angle = cloud.angle + (i / 2) * cloud.length
      const cos = Math.cos(angle)
      const sin = Math.sin(angle)
      const rx = cloud.rx * radius
      const ry = cloud.ry * radius
      const far = cloud.far * radius
      pen.setTransform(-sin, cos, -cos, -sin, centre.x + cos * far, centre.y + sin * far)
      pen.drawImage(puff, -rx, -ry, 2 * rx, 2 * ry)
    }
  }
  pen.restore()
}

/** Makes the night transparent around the sun or the moon. */
function lighten(
  pen: OffscreenCanvasRenderingContext2D,
  at: Spot,
  from: number,
  to: number,
  ...alphas: number[]
): void {
  const light = pen.createRadialGradient(at.x, at.y, from, at.x, at.y, to)
  alphas.forEach((alpha, i) => {
    light.addColorStop(i === 0 ? 0 : i === alphas.length - 1 ? 1 : 0.55, `rgba(0,0,0,${alpha})`)
  })
  pen.fillStyle = light
  pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height)
}

/** Paints the night over the whole disc, except where the sun and the moon shine. */
function paintNight(pen: OffscreenCanvasRenderingContext2D, radius: number, clock: number): void {
  const { width, height } = pen.canvas
  const middle = { x: width / 2, y: height / 2 }
  pen.clearRect(0, 0, width, height)
  pen.fillStyle = 'rgba(6,12,46,0.66)'
  disc(pen, middle.x, middle.y, 1.06 * radius)
  pen.globalCompositeOperation = 'destination-out'
  lighten(pen, above(middle, radius, ...sunAt(clock)), 0.08 * radius, 0.74 * radius, 1, 0.9, 0)
  lighten(pen, above(middle, radius, ...moonAt(clock)), 0, 0.34 * radius, 0.34, 0)
  pen.globalCompositeOperation = 'source-over'
}

function drawMoon(pen: CanvasRenderingContext2D, { x, y }: Spot, radius: number): void {
  glow(pen, { x, y, rx: 0.11 * radius, ry: 0.11 * radius, colour: '200,215,255', strength: 0.5 })
  pen.fillStyle = '#e9edf7'
  disc(pen, x, y, 0.026 * radius)
  pen.fillStyle = 'rgba(150,160,185,0.55)'
  disc(pen, x - 0.007 * radius, y - 0.004 * radius, 0.007 * radius)
  disc(pen, x + 0.009 * radius, y + 0.008 * radius, 0.005 * radius)
}

function drawSun(pen: CanvasRenderingContext2D, { x, y }: Spot, radius: number): void {
  // Don't use `lighter` here: it would turn the sun's warm light on the sea to cyan.
  pen.globalCompositeOperation = 'screen'
  glow(pen, { x, y, rx: 0.3 * radius, ry: 0.3 * radius, colour: '255,214,140', strength: 0.34 })
  glow(pen, { x, y, rx: 0.1 * radius, ry: 0.1 * radius, colour: '255,240,200', strength: 0.95 })
  pen.globalCompositeOperation = 'source-over'
  pen.fillStyle = '#fff6da'
  disc(pen, x, y, 0.03 * radius)
}

/** Draws a light that runs round the disc's rim, and a shine on the rim's upper left. */
function drawRimLight(pen: CanvasRenderingContext2D, centre: Spot, radius: number, clock: number): void {
  const glint = above(centre, radius, (clock * TURN) / GLINT, 1.006)
  pen.globalCompositeOperation = 'lighter'
  glow(pen, { ...glint, rx: 0.05 * radius, ry: 0.05 * radius, colour: '255,255,255', strength: 0.3 })
  pen.globalCompositeOperation = 'source-over'
  const shine = pen.createLinearGradient(centre.x - radius, centre.y, centre.x, centre.y - radius)
  shine.addColorStop(0, 'rgba(190,220,255,0)')
  shine.addColorStop(0.5, 'rgba(190,220,255,0.3)')
  shine.addColorStop(1, 'rgba(190,220,255,0)')
  pen.strokeStyle = shine
  pen.lineWidth = Math.max(1, 0.004 * radius)
  pen.lineCap = 'round'
  pen.beginPath()
  pen.arc(centre.x, centre.y, 1.085 * radius, 1.08 * Math.PI, 1.42 * Math.PI)
  pen.stroke()
}

/**
 * Returns where the world is drawn. On a phone, it is below the icons, because their names could not be read in front
 * of it.
 */
function placeOf({ width, height }: Sheet): { centre: Spot; radius: number } {
  const isTall = height > 1.5 * width
  return {
    centre: { x: width / 2, y: (isTall ? 0.8 : 0.5) * height },
    radius: Math.max(8, (isTall ? 0.25 : 0.445) * Math.min(width, height)),
  }
}

export const flatEarth: WallKind = {
  // At this moment, the sun and the moon are far from each other.
  stillAt: 9,
  prepare(chance) {
    const sky = scatter(220, () => ({
      far: Math.sqrt(chance.draw()) * 1.25,
      angle: chance.between(0, TURN),
      ...makeStar(chance, [0.5, 1.6]),
    }))
    const weather = { clouds: scatter(16, () => makeCloud(chance)), puff: paintPuff() }
    let painted: { radius: number; globe: OffscreenCanvas; night: OffscreenCanvas } | null = null

    const drawSky = (sheet: Sheet, centre: Spot, radius: number, clock: number) => {
      const reach = Math.hypot(centre.x, centre.y)
      const turned = (clock * TURN) / SKY
      for (const star of sky) {
        // The world hides the stars behind it.
        if (star.far * reach < 0.98 * radius) continue
        const { x, y } = above(centre, reach, star.angle + turned, star.far)
        twinkle(sheet, star, x, y, clock, 0.25)
      }
      sheet.pen.globalAlpha = 1
    }

    return {
      draw(sheet, { step, clock }) {
        const { pen } = sheet
        const { centre, radius } = placeOf(sheet)
        if (!painted || Math.abs(painted.radius - radius) > 0.5) {
          const globe = paintGlobe(radius)
          const side = Math.ceil(globe.width * NIGHT_SCALE)
          painted = { radius, globe, night: new OffscreenCanvas(side, side) }
        }
        const { globe, night } = painted
        const corner = [centre.x - globe.width / 2, centre.y - globe.height / 2] as const
        drawSky(sheet, centre, radius, clock)
        glow(pen, { ...centre, rx: 1.22 * radius, ry: 1.22 * radius, colour: '120,170,255', strength: 0.16 })
        pen.drawImage(globe, ...corner)
        drawClouds(pen, weather, centre, radius, step)
        const shadow = night.getContext('2d')
        if (shadow) paintNight(shadow, radius * NIGHT_SCALE, clock)
        pen.drawImage(night, ...corner, globe.width, globe.height)
        drawMoon(pen, above(centre, radius, ...moonAt(clock)), radius)
        drawSun(pen, above(centre, radius, ...sunAt(clock)), radius)
        drawRimLight(pen, centre, radius, clock)
      },
    }
  },
}
