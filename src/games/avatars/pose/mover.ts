// Turns what somebody does, frame by frame, into the angles of their joints.
import { HEEL, TOE } from '../body/legs.ts'
import type { FigureFrame } from '../frame.ts'
import { type Action, type ActionKind, actionLength, moveOf } from './actions.ts'
import { gaitOf, hold, step, stepOn } from './gaits.ts'
import { ease, makePose, type Pose, rest, take } from './joint-values.ts'
import { PLANTED, propAct, STANCES, weaponClass } from './stances.ts'

const { PI, cos, exp, max, min, sin } = Math

export interface PoseState {
  /**
   * "stand", "walk", "run", "crouch", "swim", "sit", "jump", "lift" or "down". With "emote" in front, as in
   * "emotewalk", the person also waves.
   */
  anim?: string
  /** Whether the person's hands are raised to fight. */
  fight?: boolean
  /** What the person fights with, or "@drink", "@sip", "@push" or "@carry". */
  weapon?: string
}

const HURT_MS = 420
const FALL_MS = 450
const EMOTE = 'emote'
/** How far a figure that lies on its back is raised, so that its back and head don't sink into the floor. */
const LYING = 0.13

interface Mover {
  readonly pose: Pose
  /** What the hand holds; empty for nothing. */
  readonly held: string
  readonly flashing: boolean
  /** `now` is in ms, as `performance.now()` returns it. */
  move(state: PoseState, now: number, frame: FigureFrame): void
  act(now: number, kind: ActionKind): void
  hurt(now: number): void
}

export function createMover(): Mover {
  const pose = makePose()
  const action: Action = { p: 1, now: 0, left: false }
  let actionKind: ActionKind = ''
  let actionStart = 0
  let actionMs = 0
  // These numbers change with each frame. They are in a record, because separate variables would make a new object for
  // each new value.
  const time = { last: Number.NaN, step: 0, seconds: 0 }
  let hurtUntil = Number.NEGATIVE_INFINITY
  let fellAt = Number.NaN
  let held = ''
  let weapon = ''
  let flashing = false
  // The `anim` of the previous frame, and the state that it names. Cutting "walk" out of "emotewalk" makes a new
  // string, so do this only when `anim` changes.
  let anim = ''
  let state = 'stand'
  let waving = false

  const readAnim = (next: string) => {
    if (next === anim) return
    anim = next
    waving = next.startsWith(EMOTE)
    state = (waving ? next.slice(EMOTE.length) : next) || 'stand'
  }

  const wave = () => {
    pose.armRZ.target = -2.55 + 0.35 * sin(9 * time.seconds)
    pose.armRX.target = -0.2
    pose.elbowR.target = -0.35
  }

  const flinch = (now: number) => {
    const pain = (hurtUntil - now) / HURT_MS
    pose.chestX.target -= 0.35 * pain
    pose.headX.target -= 0.3 * pain
    pose.armLZ.target += 0.5 * pain
    pose.armRZ.target -= 0.5 * pain
  }

  const fall = (now: number, k: number) => {
    if (Number.isNaN(fellAt)) fellAt = now
    const fallen = min(1, (now - fellAt) / FALL_MS)
    pose.rootX.target = (-PI / 2) * fallen
    pose.rootY.target = LYING * k * fallen
    pose.armLZ.target = 0.9
    pose.armRZ.target = -0.9
    pose.thighLZ.target = 0.15
    pose.thighRZ.target = -0.15
    pose.headX.target = 0.2
  }

  return {
    pose,
    get held() {
      return held
    },
    get flashing() {
      return flashing
    },
    move(next, now, frame) {
      const dt = Number.isNaN(time.last) ? 0.016 : min(0.1, max(0, (now - time.last) / 1000))
      time.last = now
      time.seconds = now / 1000
      const fight = Boolean(next.fight)
      const named = next.weapon ?? ''
      readAnim(next.anim ?? '')

      rest(pose)
      pose.chestX.target = 0.012 * sin(1.6 * time.seconds)
      const gait = gaitOf(state)
      if (gait) {
        time.step += stepOn(gait, dt)
        step(pose, gait, time)
      } else hold(pose, state, frame, time)

      weapon = fight ? named : ''
      const prop = fight ? null : propAct(named)
      if (fight && state !== 'crouch') {
        take(pose, STANCES[weaponClass(weapon)])
        if (!gait) take(pose, PLANTED)
      }
      if (prop) take(pose, prop.stance)
      held = fight ? (named === 'fists' ? '' : named) : (prop?.holds ?? '')

      if (now < actionStart + actionMs) {
        action.p = max(0, (now - actionStart) / actionMs)
        action.now = now
        moveOf(actionKind, weaponClass(weapon))(pose, action)
      }
      flashing = now < hurtUntil
      if (flashing) flinch(now)
      if (waving) wave()
      if (anim === 'down') fall(now, frame.k)
      else fellAt = Number.NaN

      ease(pose, 1 - exp(-dt * (gait ? 22 : 12)))
      keepFeetUp(pose, frame)
    },
    act(now, kind) {
      actionKind = kind
      action.left = !action.left
      actionStart = now
      actionMs = actionLength(kind, weaponClass(weapon))
    },
    hurt(now) {
      hurtUntil = now + HURT_MS
    },
  }
}

/** How far the lowest point of a foot is below the hips. */
function soleDepth(frame: FigureFrame, thigh: number, knee: number): number {
  const shin = thigh + knee
  const slope = sin(shin) * frame.k
  return frame.thighL * cos(thigh) + (frame.shinL + frame.footH) * cos(shin) + max(HEEL * slope, TOE * slope)
}

/** The feet have no joints. Where a heel or the toes would sink into the floor, this raises the whole body. */
function keepFeetUp(pose: Pose, frame: FigureFrame): void {
  const left = soleDepth(frame, pose.thighLX.now, pose.kneeL.now)
  const right = soleDepth(frame, pose.thighRX.now, pose.kneeR.now)
  pose.hipsY.now = max(pose.hipsY.now, left - frame.hipY, right - frame.hipY)
}
