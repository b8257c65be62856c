// The sky over the streets: pale at the horizon, like the haze, with a few clouds.
import { BackSide, Color, Mesh, MeshBasicMaterial, SphereGeometry } from 'three'
import { type Pen, paintedTexture, parkMiller } from '#games/world3d/painting.ts'

const RADIUS = 640
const WIDE = 2048
const HIGH = 512
const CLOUDS = 13

/** A cloud: a pile of soft balls, with a flat and shaded bottom. */
function paintCloud(pen: Pen, next: () => number, x: number, y: number, size: number): void {
  const part = () => (next() % 1000) / 1000
  for (let puff = 0; puff < 70; puff++) {
    const along = part() * 2 - 1
    const heap = 1 - along * along
    const r = size * (0.07 + 0.13 * heap * part())
    const px = x + along * size
    const py = y - r - part() * heap * size * 0.26
    const tone = Math.round(255 - 34 * Math.max(0, 1 - (y - py) / (0.2 * size)))
    // The two ends of the picture meet, so paint a cloud near one end at the other end, too.
    for (const middle of [px, px + WIDE, px - WIDE]) {
      const soft = pen.createRadialGradient(middle, py, 0.3 * r, middle, py, r)
      soft.addColorStop(0, `rgb(${tone} ${tone} ${tone + 2} / 42%)`)
      soft.addColorStop(1, `rgb(${tone} ${tone} ${tone + 2} / 0%)`)
      pen.fillStyle = soft
      pen.fillRect(middle - r, py - r, 2 * r, 2 * r)
    }
  }
}

/** Add the sky to the object that carries the camera, so that it moves along with the viewer. */
export function streetSky(horizon: number): Mesh {
  const low = new Color(horizon)
  const high = low.clone().lerp(new Color(0x3f7cc4), 0.62)
  const sky = paintedTexture(WIDE, HIGH, (pen) => {
    const shades = pen.createLinearGradient(0, 0, 0, HIGH)
    shades.addColorStop(0, `#${high.getHexString()}`)
    shades.addColorStop(0.92, `#${low.getHexString()}`)
    pen.fillStyle = shades
    pen.fillRect(0, 0, WIDE, HIGH)
    const next = parkMiller(11)
    for (let cloud = 0; cloud < CLOUDS; cloud++)
      paintCloud(pen, next, next() % WIDE, HIGH * (0.5 + (next() % 100) / 280), 60 + (next() % 90))
  })
  const dome = new SphereGeometry(RADIUS, 24, 8, 0, 2 * Math.PI, 0, Math.PI / 2)
  return new Mesh(dome, new MeshBasicMaterial({ map: sky, side: BackSide, fog: false, depthWrite: false }))
}
