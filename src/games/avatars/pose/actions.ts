// Moves with a beginning and an end: a shot, a throw, a blow. `p` goes from 0 to 1 while a move lasts.
import type { Pose } from './joint-values.ts'
import type { WeaponClass } from './stances.ts'

const { PI, cos, min, sin } = Math

/** "shot", "flame", "throw" or "swing"; anything else is a punch. */
export type ActionKind = string

const SWINGS: Partial<Readonly<Record<WeaponClass, number>>> = { big: 560, blade: 260, spear: 400 }

export function actionLength(kind: ActionKind, held: WeaponClass): number {
  if (kind === 'shot') return 260
  if (kind === 'throw') return held === 'lay' ? 700 : isLaunched(held) ? 320 : 520
  return SWINGS[held] ?? 360
}

const isLaunched = (held: WeaponClass) => held === 'hip' || held === 'shoulder'

export interface Action {
  /** How much of the action is over, from 0 to 1. */
  p: number
  /** The time in milliseconds, which makes the saw tremble. */
  now: number
  /** Whether the left hand punches. */
  left: boolean
}

/** Adds the move to the pose that the person already has. */
type Move = (pose: Pose, action: Action) => void

/** How strong a blow or a recoil is at this moment, from 0 to 1. It grows fast and fades slowly. */
const force = ({ p }: Action) => (p < 0.25 ? p / 0.25 : 1 - (p - 0.25) / 0.75)

/** Turns both arms by the same angle, so that the left hand stays on the weapon. */
function raise(pose: Pose, by: number): void {
  pose.armRX.target += by
  pose.armLX.target += by
}

const kickUp: Move = (pose, action) => {
  const e = force(action)
  pose.armRX.target = -1.5 - 0.25 * e
  pose.elbowR.target = -0.1 - 0.4 * e
}

const RECOILS: Partial<Readonly<Record<WeaponClass, Move>>> = {
  one: (pose, action) => {
    kickUp(pose, action)
    pose.armLX.target -= 0.25 * force(action)
    pose.elbowL.target -= 0.35 * force(action)
  },
  long: (pose, action) => {
    const e = force(action)
    raise(pose, -0.14 * e)
    pose.chestX.target -= 0.07 * e
    pose.chestY.target += 0.05 * e
    pose.headX.target -= 0.04 * e
  },
  hip: (pose, action) => {
    const e = force(action)
    raise(pose, -0.1 * e)
    pose.chestX.target -= 0.05 * e
  },
  shoulder: (pose, action) => {
    const e = force(action)
    raise(pose, 0.1 * e)
    pose.chestX.target -= 0.14 * e
    pose.headX.target -= 0.08 * e
  },
}

const layDown: Move = (pose, { p }) => {
  const down = sin(p * PI)
  pose.chestX.target += 0.75 * down
  pose.headX.target -= 0.2 * down
  pose.armRX.target = -0.95 + 0.1 * down
  pose.elbowR.target = -1.45 + 1.2 * down
  pose.kneeL.target = pose.kneeR.target = 0.2 + 0.9 * down
  pose.thighLX.target = pose.thighRX.target = -0.2 - 0.6 * down
  pose.hipsY.target = -0.03 - 0.12 * down
}

const throwOver: Move = (pose, { p }) => {
  const winding = p < 0.35
  const back = winding ? p / 0.35 : 0
  const release = winding ? 0 : sin(min(1, (p - 0.35) / 0.65) * PI)
  pose.armRX.target = winding ? -0.95 - 1.75 * back : -2.7 + 1.9 * min(1, (p - 0.35) / 0.4)
  pose.elbowR.target = winding ? -1.45 + 0.4 * back : -1.05 + 0.95 * release
  pose.armRZ.target = -0.1 - 0.35 * back
  pose.chestY.target = -0.35 * back + 0.4 * release
  pose.armLX.target = -back - 0.3
  pose.chestX.target += 0.12 * release
}

const BLOWS: Partial<Readonly<Record<WeaponClass, Move>>> = {
  /** A blow from overhead. */
  big: (pose, { p }) => {
    const raised = min(1, p / 0.28)
    const falling = p < 0.28 ? 0 : min(1, (p - 0.28) / 0.34)
    const returning = p > 0.62 ? (p - 0.62) / 0.38 : 0
    const high = raised * (1 - falling)
    const blow = falling * (1 - returning)
    pose.armRX.target = -2.25 - 0.4 * high + 1.9 * blow
    pose.armRZ.target = -0.42 - 0.25 * high + blow
    pose.elbowR.target = -1.15 + 0.95 * blow
    pose.chestY.target = -0.22 - 0.25 * high + 0.85 * blow
    pose.chestX.target += 0.18 * blow
  },
  blade: (pose, action) => {
    const e = force(action)
    pose.armRX.target = -1.3 - 0.3 * e
    pose.elbowR.target = -1.3 + 1.2 * e
    pose.armRZ.target = -0.1 + 0.1 * e
    pose.chestY.target = -0.15 + 0.4 * e
    pose.thighLX.target = -0.2 - 0.25 * e
  },
  spear: (pose, action) => {
    const e = force(action)
    pose.armRX.target -= 0.32 * e
    pose.elbowR.target += 0.47 * e
    pose.armRZ.target += 0.88 * e
    pose.elbowL.target += 0.79 * e
    pose.armLZ.target -= 0.27 * e
    pose.chestX.target += 0.18 * e
    pose.chestY.target += 0.75 * e
    pose.thighLX.target = -0.2 - 0.3 * e
  },
  saw: (pose, action) => {
    const e = force(action)
    pose.armRX.target += 0.04 * sin(action.now / 18) - 0.2 * e
    pose.armLX.target += 0.04 * cos(action.now / 21) - 0.2 * e
    pose.chestX.target += 0.12 * e
  },
}

const punch: Move = (pose, action) => {
  const e = force(action)
  const { armLX, armRX, elbowL, elbowR, chestY } = pose
  const arm = action.left ? armLX : armRX
  const elbow = action.left ? elbowL : elbowR
  arm.target = -1.15 - 0.45 * e
  elbow.target = -1.95 + 1.85 * e
  chestY.target = action.left ? 0.3 * e : -0.3 * e
}

/** Returns the move that fits an action and the weapon in hand. */
export function moveOf(kind: ActionKind, held: WeaponClass): Move {
  if (kind === 'shot' || kind === 'flame' || (kind === 'throw' && isLaunched(held))) return RECOILS[held] ?? kickUp
  if (kind === 'throw') return held === 'lay' ? layDown : throwOver
  return (kind === 'swing' && BLOWS[held]) || punch
}
