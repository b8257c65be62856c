// Draws the player in the view from above, with weapon, emotes and effects.
import { spritePicture } from '#games/pixels/atlas.ts'
import { TOP_SPRITES } from '#games/pixels/sheets.ts'
import { BOOST_COLOURS, smoothstep } from './names.ts'
import type { TopCamera, TopPlayer } from './state.ts'
import { paintWeapon } from './weapon.ts'

type Pen = CanvasRenderingContext2D

/** The height of a person in cells. */
export const FIGURE_TALL = 0.62
const FOOT = 0.88
/**
 * How many seconds the dust, the ring for Use and the ring for a new boost last. `paintPlayer` and
 * `paintBoosts` divide by them to get a progress from 0 to 1.
 */
const DUST = 0.36
const RING = 0.4
const BOOSTED = 0.6

function playerFrame(player: TopPlayer, time: number): string {
  const { dir, dyingFor, isHurt, doing, held, lift, isMoving } = player
  // Death outranks the other poses. After 0.7 seconds it shows floor(4.9) = 4, and from 6/7 of a
  // second on it stays on picture 6.
  if (dyingFor !== null) return `you-fall-${Math.min(6, Math.floor(7 * dyingFor))}`
  if (isHurt) return `you-hit-${dir}-${Math.floor(10 * time) % 2}`
  // A punch with something in hand falls through to the poses below.
  if (doing?.use === 'punch' && !held) return `you-attack-${dir}-${Math.min(2, Math.floor(3 * doing.k))}`
  // One walking picture is held in the air, so the legs do not run during a jump.
  if (lift > 0.02) return `you-walk-${dir}-1`
  return isMoving ? `you-walk-${dir}-${Math.floor(9 * time) % 4}` : `you-idle-${dir}`
}

/** Draws the player. Returns the name of the picture. */
export function paintPlayer(pen: Pen, camera: TopCamera, player: TopPlayer, time: number): string {
  const { ox, oy, tile } = camera
  const { dyingFor, lift, boosts, landed, used, emote, yaw } = player
  const isAlive = dyingFor === null
  const x = ox + player.x * tile
  const y = oy + player.z * tile
  // Comes first, so that the rings and the glow lie behind the figure.
  if (isAlive) paintBoosts(pen, x, y, tile, player, time)

  // The shadow shrinks and fades as the player rises: a lift of 0.2 gives 0.84, and from about
  // 0.44 on it stays at 0.65.
  const flat = 1 - Math.min(0.35, 0.8 * lift)
  pen.fillStyle = `rgb(0 0 0 / ${0.3 * flat})`
  pen.beginPath()
  pen.ellipse(x, y, 0.2 * tile * flat, 0.07 * tile * flat, 0, 0, 2 * Math.PI)
  pen.fill()

  // True when the player faces up the picture, as with a yaw of 0. The weapon is then painted
  // before the body, which covers it; otherwise it is painted after and lies on top.
  const pointsAway = -Math.cos(yaw) < -0.3
  if (isAlive && pointsAway) paintWeapon(pen, camera, player, time)
  const name = playerFrame(player, time)
  const picture = TOP_SPRITES.picture(name)
  if (picture) {
    const high = FIGURE_TALL * tile
    const wide = (high * picture.width) / picture.height
    // An invisible player is still drawn faintly. The weapon has its own drawing step and keeps
    // its full opacity.
    pen.globalAlpha = boosts.includes('invisible') ? 0.4 : 1
    pen.drawImage(picture, x - wide / 2, y - lift * tile - FOOT * high, wide, high)
    pen.globalAlpha = 1
  }
  if (isAlive && !pointsAway) paintWeapon(pen, camera, player, time)
  if (landed < DUST) paintDust(pen, x, y, tile, landed / DUST)
  if (used < RING) paintUse(pen, x, y, tile, yaw, used / RING)
  if (isAlive && emote !== null) paintEmote(pen, x, y - lift * tile, tile, emote, time)
  return name
}

function paintBoosts(pen: Pen, x: number, y: number, tile: number, { boosts, boosted }: TopPlayer, time: number): void {
  // A boost without a colour drops out here and leaves no gap between the rings.
  const colors = boosts.flatMap((id) => BOOST_COLOURS[id] ?? [])
  pen.save()
  for (const [i, color] of colors.entries()) {
    const r = (0.3 + 0.06 * i) * tile
    pen.strokeStyle = `rgba(${color},0.85)`
    pen.lineWidth = Math.max(1.5, 0.025 * tile)
    pen.setLineDash([0.09 * tile, 0.06 * tile])
    // Neighbouring rings turn in opposite directions, by 0.4 cells per second.
    pen.lineDashOffset = (i % 2 === 0 ? -0.4 : 0.4) * tile * time
    pen.beginPath()
    pen.ellipse(x, y, r, 0.38 * r, 0, 0, 2 * Math.PI)
    pen.stroke()
    const middle = y - FIGURE_TALL * 0.4 * tile
    const glow = pen.createRadialGradient(x, middle, 0, x, middle, 0.5 * tile)
    glow.addColorStop(0, `rgba(${color},${0.12 + 0.05 * Math.sin(5 * time + i)})`)
    glow.addColorStop(1, `rgba(${color},0)`)
    pen.globalCompositeOperation = 'lighter'
    pen.fillStyle = glow
    pen.fillRect(x - 0.5 * tile, middle - 0.5 * tile, tile, tile)
    // Has to be undone inside the loop, or the next ring would be added to the light instead of
    // drawn over it.
    pen.globalCompositeOperation = 'source-over'
  }
  if (boosted < BOOSTED) {
    const part = boosted / BOOSTED
    // The loop leaves its dashes set; without this the spreading ring would be dashed as well.
    pen.setLineDash([])
    pen.strokeStyle = `rgba(${colors[0] ?? BOOST_COLOURS.speed ?? '255,255,255'},${1 - part})`
    pen.lineWidth = Math.max(2, 0.05 * tile * (1 - part))
    pen.beginPath()
    // Halfway through, the radii are 0.625 and 0.25 cells.
    pen.ellipse(x, y, (0.25 + 0.75 * part) * tile, (0.1 + 0.3 * part) * tile, 0, 0, 2 * Math.PI)
    pen.stroke()
  }
  pen.restore()
}

function paintDust(pen: Pen, x: number, y: number, tile: number, part: number): void {
  // Two puffs fly to each side. The second layer is smaller, fainter, further out and higher than
  // the first.
  for (const side of [-1, 1]) {
    for (const layer of [0, 1]) {
      const less = 1 - 0.3 * layer
      pen.fillStyle = `rgb(222 212 192 / ${(0.75 - 0.25 * layer) * (1 - part)})`
      pen.beginPath()
      pen.ellipse(
        x + side * (0.16 + 0.32 * part + 0.1 * layer) * tile,
        y - (0.03 + 0.05 * layer) * part * tile,
        (0.07 + 0.09 * part) * tile * less,
        (0.045 + 0.05 * part) * tile * less,
        ...([0, 0, 2 * Math.PI] as const),
      )
      pen.fill()
    }
  }
}

/** Draws a ring in front of the player after the Use key was pressed. */
function paintUse(pen: Pen, x: number, y: number, tile: number, yaw: number, part: number): void {
  // The reach is 0.6 cells sideways but 0.45 up or down, which suits the slanted view. With a yaw
  // of 0 the ring is straight above the player.
  const cx = x - 0.6 * Math.sin(yaw) * tile
  const cy = y - 0.45 * Math.cos(yaw) * tile - FIGURE_TALL * 0.4 * tile
  const r = (0.12 + 0.3 * part) * tile
  pen.strokeStyle = `rgb(255 244 200 / ${0.95 * (1 - part)})`
  pen.lineWidth = Math.max(2, 0.045 * tile)
  pen.beginPath()
  pen.arc(cx, cy, r, 0, 2 * Math.PI)
  // Odd eighths of a circle give the four diagonals, each with a short ray outside the ring.
  // Moving the pen first keeps the rays apart from the circle.
  for (const quarter of [1, 3, 5, 7]) {
    const dx = Math.cos((quarter * Math.PI) / 4) * r
    const dy = Math.sin((quarter * Math.PI) / 4) * r
    pen.moveTo(cx + 1.25 * dx, cy + 1.25 * dy)
    pen.lineTo(cx + 1.6 * dx, cy + 1.6 * dy)
  }
  pen.stroke()
}

/** Returns the size of an emote. It appears quickly, a little too large, and shrinks at the end. */
const popped = (part: number): number =>
  part < 0.12
    ? (1.1 * Math.sin((0.6 * Math.PI * part) / 0.12)) / Math.sin(0.6 * Math.PI)
    : 1 - smoothstep((part - 0.85) / 0.15)

function paintEmote(pen: Pen, x: number, y: number, tile: number, part: number, time: number): void {
  const picture = spritePicture('emote-finger')
  // The size peaks at about 1.16 when `part` is 0.1, and settles at 1 from 0.12 on.
  const scale = popped(part)
  if (!picture || scale <= 0.02) return
  pen.save()
  // The origin is next to the tip of the bubble's tail, so the bubble grows out of that point when
  // it is scaled.
  pen.translate(x + 0.12 * tile, y - (FIGURE_TALL * 0.9 + 0.02 - 0.01 * Math.sin(6 * time)) * tile)
  pen.scale(scale, scale)
  const wide = 0.5 * tile
  const high = 0.52 * tile
  const foot = -0.1 * tile
  pen.beginPath()
  pen.roundRect(-wide / 2, foot - high, wide, high, 0.09 * tile)
  pen.moveTo(0.02 * tile, foot)
  pen.lineTo(-0.05 * tile, 0)
  pen.lineTo(-0.06 * tile, foot)
  pen.strokeStyle = '#2a1a10'
  // Twice the visible width, because the fill covers the inner half of the line.
  pen.lineWidth = 2 * Math.max(1.5, 0.022 * tile)
  pen.stroke()
  // Fill the shape after drawing its outline, so that there is no line between the bubble and its tail.
  pen.fillStyle = '#fff6e8'
  pen.fill()
  // The largest scale at which the picture stays within 82% of the bubble's width and 86% of its
  // height.
  const fit = Math.min((0.82 * wide) / picture.width, (0.86 * high) / picture.height)
  const w = picture.width * fit
  const h = picture.height * fit
  pen.drawImage(picture, -w / 2, foot - high / 2 - h / 2, w, h)
  pen.restore()
}
