// Draws the weapon in the player's hand, in the view from above.
import { TOP_SPRITES } from '#games/pixels/sheets.ts'
import { smoothstep as ease } from './names.ts'
import type { TopCamera, TopPlayer } from './state.ts'

type Pen = CanvasRenderingContext2D
type Doing = NonNullable<TopPlayer['doing']>

/**
 * Measured angles by picture name. A stored null means an empty picture; a name without an entry
 * has not been measured yet. Reading the pixels is slow, so it is done once.
 */
const angles = new Map<string, number | null>()

/**
 * Returns the angle of the longest line through a weapon's picture, in radians. Returns null while the picture loads,
 * or if it is empty.
 */
function weaponSpriteAngle(name: string): number | null {
  const known = angles.get(name)
  if (known !== undefined) return known
  const picture = TOP_SPRITES.picture(name)
  const pixels = picture?.getContext('2d')?.getImageData(0, 0, picture.width, picture.height)
  // Try again later, because the picture may still be loading.
  if (!pixels) return null
  const angle = longAxis(pixels)
  angles.set(name, angle)
  return angle
}

/**
 * Finds the direction in which the opaque pixels spread the most, from their variances and
 * covariance around the mean. The result points up or lies level, as y grows downwards.
 */
export function longAxis({ data, width }: Pick<ImageData, 'data' | 'width'>): number | null {
  const points: [number, number][] = []
  for (let at = 0; at < data.length / 4; at++)
    if ((data[4 * at + 3] ?? 0) > 60) points.push([at % width, Math.floor(at / width)])
  if (points.length === 0) return null
  const mean = (axis: 0 | 1) => points.reduce((sum, point) => sum + point[axis], 0) / points.length
  const mx = mean(0)
  const my = mean(1)
  let xx = 0
  let yy = 0
  let xy = 0
  for (const [x, y] of points) {
    xx += (x - mx) ** 2
    yy += (y - my) ** 2
    xy += (x - mx) * (y - my)
  }
  // For a 5 by 5 diagonal, xx, yy and xy are all 10, so this is atan2(20, 0) / 2 = π / 4.
  const angle = Math.atan2(2 * xy, xx - yy) / 2
  return angle + (Math.sin(angle) > 0 ? Math.PI : 0)
}

/** How far a swing has turned the weapon, in radians. */
function swingOf(k: number): number {
  // The weapon is drawn back to 1.05 by 0.2, sweeps to -1.15 by 0.55 and then returns to 0. The
  // parts meet at these values, so changing one number alone makes the weapon jump.
  if (k < 0.2) return 1.05 * ease(k / 0.2)
  return k < 0.55 ? 1.05 - 2.2 * ease((k - 0.2) / 0.35) : -1.15 * (1 - ease((k - 0.55) / 0.45))
}

/** How far the weapon is pushed forward while it is used, in cells. Below 0, it is pulled back. */
function thrustOf({ use, k }: Doing): number {
  // Rises and falls once during the first 0.6 of the use. A jab reaches its full 0.24 cells at k =
  // 0.3.
  const stab = Math.sin(Math.PI * Math.min(1, k / 0.6))
  switch (use) {
    case 'jab':
      return 0.24 * stab
    case 'saw':
      return 0.05 * stab
    case 'shoot':
      return -0.08 * Math.max(0, 1 - k / 0.35) ** 2
    case 'throw':
      if (k < 0.25) return -0.1 * ease(k / 0.25)
      // The hand is 0.22 cells forward when the weapon leaves it at 0.45. From 0.85 on,
      // `paintWeapon` shows the weapon again, and it slides in from -0.06.
      return k < 0.45 ? -0.1 + 0.32 * ease((k - 0.25) / 0.2) : -0.06 * (1 - ease((k - 0.85) / 0.15))
    default:
      return 0
  }
}

export function paintWeapon(pen: Pen, { ox, oy, tile }: TopCamera, player: TopPlayer, time: number): void {
  const { held, doing, yaw, lift } = player
  const picture = held ? TOP_SPRITES.picture(held) : null
  const own = held ? weaponSpriteAngle(held) : null
  // In the middle of a throw, the weapon has left the hand.
  if (!picture || own === null || (doing?.use === 'throw' && doing.k >= 0.45 && doing.k < 0.85)) return
  const ax = -Math.sin(yaw)
  const az = -Math.cos(yaw)
  const aim = Math.atan2(az, ax)
  const long = Math.max(picture.width, picture.height)
  // Scales by the longer side, so that it measures 0.36 cells for large and small pictures alike.
  const scale = (0.36 * tile) / long
  const shiver = doing?.use === 'saw' ? 0.012 * tile : 0
  // The hand is ahead of the body, with a shorter reach up and down, and about 0.26 cells above
  // the feet. It rises with a jump, and a saw makes it shake.
  const hand = {
    x: ox + (player.x + 0.2 * ax) * tile + shiver * Math.sin(90 * time),
    y: oy + (player.z - lift + 0.12 * az - 0.62 * 0.42) * tile + shiver * Math.cos(77 * time),
  }
  const turn = doing?.use === 'swing' ? swingOf(doing.k) : 0
  // Painted before the weapon, so that the weapon lies over its trail.
  if (doing?.use === 'swing') paintTrail(pen, hand, tile, aim, turn, doing.k)
  const thrust = doing ? thrustOf(doing) * tile : 0
  const x = hand.x + ax * thrust
  const y = hand.y + az * thrust
  pen.save()
  pen.translate(x, y)
  pen.rotate(aim + turn)
  // Mirrors a weapon that points left, which would otherwise be upside down. Transforms act on the
  // picture in reverse order: it is first laid level by `-own`, then mirrored, then turned to the
  // aim. Mirroring at another point would change the direction.
  if (Math.cos(aim) < -0.2) pen.scale(1, -1)
  pen.rotate(-own)
  pen.drawImage(
    picture,
    (-picture.width * scale) / 2,
    (-picture.height * scale) / 2,
    picture.width * scale,
    picture.height * scale,
  )
  pen.restore()
  // The flash lasts for the first 0.16 of the use: at k = 0.05 its strength is about 0.69.
  const flash = doing?.use === 'shoot' ? 1 - doing.k / 0.16 : 0
  if (flash <= 0) return
  // Half the weapon's length plus a small gap: 0.18 + 0.04 = 0.22 cells ahead of its middle.
  const out = (long * scale) / 2 + 0.04 * tile
  paintFlash(pen, x + ax * out, y + az * out, 0.14 * tile * (0.6 + 0.4 * flash), flash)
}

function paintTrail(pen: Pen, { x, y }: { x: number; y: number }, tile: number, aim: number, turn: number, k: number) {
  if (k < 0.2 || k > 0.8) return
  // Full strength during the sweep, then fading to nothing between 0.55 and 0.8.
  const bright = k < 0.55 ? 1 : 1 - (k - 0.55) / 0.25
  pen.lineCap = 'round'
  for (const i of [0, 1, 2]) {
    pen.strokeStyle = `rgb(255 252 240 / ${(0.55 - 0.15 * i) * bright})`
    pen.lineWidth = Math.max(1.5, (0.07 - 0.02 * i) * tile)
    pen.beginPath()
    // The arc runs from the weapon's present angle back to 1.05, where the sweep began. It grows
    // during the sweep and shortens as the weapon returns.
    pen.arc(x, y, (0.4 + 0.05 * i) * tile, aim + Math.max(-1.15, turn), aim + 1.05)
    pen.stroke()
  }
}

function paintFlash(pen: Pen, x: number, y: number, r: number, flash: number): void {
  const light = pen.createRadialGradient(x, y, 0, x, y, r)
  light.addColorStop(0, `rgb(255 255 230 / ${flash})`)
  light.addColorStop(0.4, `rgb(255 210 90 / ${0.8 * flash})`)
  light.addColorStop(1, 'rgb(255 120 30 / 0%)')
  pen.save()
  // Adds the flash to the colours below, so it brightens them. Restoring the pen afterwards keeps
  // this mode from reaching later figures.
  pen.globalCompositeOperation = 'lighter'
  pen.fillStyle = light
  pen.fillRect(x - r, y - r, 2 * r, 2 * r)
  pen.restore()
}
