// Calculates where to draw a picture of the hands while the player walks, uses a weapon, or raises or lowers the hands.
import type { WeaponUse } from '../../arms/weapons.ts'
import { SPRITE_RECTS } from '../../pixels/atlas.ts'
import { GUN_CENTRE_LINES, type HandItem, MELEE_FRAMES } from '../../pixels/hands.ts'

/** A use in progress. */
export interface Act {
  readonly use: WeaponUse
  /** Seconds since the use began. */
  t: number
  /** How many seconds the use lasts. */
  readonly dur: number
  /** Recoil, 0 to 1. */
  readonly kick: number
  /** The fist that punches: 0 left, 1 right. */
  readonly hand: 0 | 1
}

/** Everything that moves the hands, except raising and lowering them. */
export interface HandsMoment {
  /** The view's width. */
  readonly w: number
  /** The height of the view above the status bar. */
  readonly tall: number
  /** How many pixels the hands reach below the status bar's upper edge. */
  readonly sink: number
  /** The phase of the hands' swaying, in radians. */
  readonly bob: number
  /** How strongly the walk moves the hands. */
  readonly sway: number
  readonly crouch: boolean
  /** The phase of the trembling while a saw or flamethrower is running; 0 while neither is. */
  readonly jitter: number
  readonly act: Act | null
}

/** Where a picture is drawn: the middle of its lower edge, its size, and its turn in radians. */
export interface HandPlace {
  x: number
  y: number
  w: number
  h: number
  angle: number
}

/** Goes from 0 to 1, with a soft start and a soft end. */
export const smoothStep = (x: number): number => (x <= 0 ? 0 : x >= 1 ? 1 : x * x * (3 - 2 * x))

/** How much of a use is over, 0 to 1. */
export const progress = ({ t, dur }: { t: number; dur: number }): number => Math.min(1, t / dur)

/** A picture's own offset from the place where it rests. */
interface Move {
  x: number
  y: number
  angle: number
  size: number
}

interface Moving {
  readonly act: Act
  /** How much of the use is over, 0 to 1. */
  readonly part: number
  /** Goes from 0 up to 1 and back down while the use lasts. */
  readonly arc: number
  readonly item: HandItem
  readonly index: number
  readonly w: number
  readonly tall: number
  /** How far down the picture has to move to be out of sight. */
  readonly away: number
}

const MOTIONS: Readonly<Record<WeaponUse, (moving: Moving) => Partial<Move>>> = {
  shoot({ act: { t, kick }, w, tall }) {
    const recoil = Math.max(0, 1 - t / 0.16) ** 2 * (0.35 + kick)
    return { x: 0.012 * w * recoil, y: 0.06 * tall * recoil, angle: 0.05 * recoil }
  },
  punch({ act, arc, item, index, w, tall, away }) {
    if (index !== act.hand) return {}
    const rise = item.hidden ? (1 - Math.min(1, 2 * arc)) * (away - 0.08 * tall) * 0.7 : 0
    return { x: (0.5 - item.x) * w * 0.34 * arc, y: rise - 0.16 * tall * arc, size: 1 - 0.12 * arc }
  },
  jab: ({ arc, w, tall }) => ({ x: -0.07 * w * arc, y: -0.14 * tall * arc, size: 1 - 0.1 * arc }),
  swing({ part, item, w, tall }) {
    const windUp = part < 0.2 ? smoothStep(part / 0.2) : 1 - smoothStep((part - 0.2) / 0.25)
    const stroke = part < 0.2 ? 0 : part < 0.5 ? smoothStep((part - 0.2) / 0.3) : 1 - smoothStep((part - 0.5) / 0.5)
    // A weapon with a second picture for the blow is already turned in that picture, so turn it less here.
    const turn = item.sprite in MELEE_FRAMES ? 0.3 : 1.05
    return { x: -0.16 * w * stroke, y: 0.06 * tall * stroke, angle: 0.28 * windUp - turn * stroke }
  },
  saw: ({ arc, tall }) => ({ y: -0.03 * tall * arc }),
  /** The hand goes back, forward and out of sight, and comes up with the next grenade or molotov. */
  throw({ part, item, w, tall, away }) {
    // Weapons from the sheet `foes` don't move here, because they have a picture for each moment of the throw.
    if (!(item.sprite in SPRITE_RECTS)) return {}
    const side = Math.sign(item.x - 0.5)
    if (part < 0.25) {
      const k = smoothStep(part / 0.25)
      return { x: 0.03 * w * k * side, y: 0.07 * tall * k, angle: 0.18 * k * side }
    }
    if (part < 0.45) {
      const k = smoothStep((part - 0.25) / 0.2)
      return {
        x: w * (0.03 * (1 - k) - 0.06 * k) * side,
        y: tall * (0.07 * (1 - k) - 0.1 * k),
        angle: (0.18 * (1 - k) - 0.24 * k) * side,
      }
    }
    if (part < 0.6) {
      const k = smoothStep((part - 0.45) / 0.15)
      return { x: -0.06 * w * side, y: -0.1 * tall * (1 - k) + away * k, angle: -0.24 * side }
    }
    return { y: away * (1 - smoothStep((part - 0.6) / 0.4)) }
  },
}

/**
 * Returns where to draw a picture whose size on its sheet is `rect`. `widest` is the share of the view's width that the
 * picture may take.
 */
export function placeHand(
  item: HandItem,
  index: number,
  rect: { w: number; h: number },
  lowered: number,
  widest: number,
  { w, tall, sink, bob, sway, crouch, jitter, act }: HandsMoment,
): HandPlace {
  const scale = Math.min(((item.bottom - item.top) * tall) / rect.h, (widest * w) / rect.w)
  const size = { w: rect.w * scale, h: rect.h * scale }
  const away = size.h + 0.08 * tall
  const line = GUN_CENTRE_LINES[item.sprite]
  const [right, down] = item.shift ?? [0, 0]
  const place: HandPlace = {
    x: (line === undefined ? item.x * w : w / 2 - (line - 0.5) * size.w) + right * tall,
    y: (item.bottom + down) * tall + sink,
    ...size,
    angle: 0,
  }
  place.x += Math.sin(bob) * tall * 0.02 * sway
  place.y += Math.abs(Math.cos(bob)) * tall * 0.024 * sway + (crouch ? 0.035 * tall : 0) + smoothStep(lowered) * away
  if (act) {
    const part = progress(act)
    const moving = { act, part, arc: Math.sin(Math.PI * part), item, index, w, tall, away }
    const move = MOTIONS[act.use](moving)
    place.x += move.x ?? 0
    place.y += move.y ?? 0
    place.angle += move.angle ?? 0
    place.w *= move.size ?? 1
    place.h *= move.size ?? 1
  }
  if (jitter !== 0) {
    place.x += Math.sin(7.3 * jitter) * tall * 0.006
    place.y += Math.cos(9.1 * jitter) * tall * 0.006
  }
  return place
}
