// Poses for walking, running, crouching, swimming, sitting, jumping and lifting.
import type { FigureFrame } from '../frame.ts'
import { type Pose, stance, take } from './joint-values.ts'

const { PI, abs, cos, max, sin } = Math

interface Gait {
  /** A pair is a left and a right step. */
  stepPairsPerSecond: number
  thigh: number
  knee: number
  arm: number
  elbow: number
  rise: number
  sink: number
  lean: number
  twist: number
}

const WALK: Gait = {
  stepPairsPerSecond: 1.75,
  thigh: 0.46,
  knee: 0.72,
  arm: 0.36,
  elbow: -0.3,
  rise: 0.018,
  sink: 0.01,
  lean: 0.05,
  twist: 0.06,
}
const RUN: Gait = {
  stepPairsPerSecond: 2.7,
  thigh: 0.78,
  knee: 1.35,
  arm: 0.72,
  elbow: -1.25,
  rise: 0.035,
  sink: 0.03,
  lean: 0.2,
  twist: 0.12,
}

/**
 * The time of a pose. It is passed as a record, because a number that is passed between functions may become a new
 * object each time.
 */
interface PoseTime {
  /** The phase of the steps, in radians. */
  readonly step: number
  readonly seconds: number
}

/** The gait of "walk" and "run"; null for all other states. */
export const gaitOf = (state: string): Gait | null => (state === 'walk' ? WALK : state === 'run' ? RUN : null)

/** How far the phase of the steps moves on in `dt` seconds. */
export const stepOn = (gait: Gait, dt: number): number => dt * 2 * PI * gait.stepPairsPerSecond

export function step(pose: Pose, gait: Gait, time: PoseTime): void {
  const s = sin(time.step)
  const c = cos(time.step)
  pose.thighLX.target = -gait.thigh * s
  pose.thighRX.target = gait.thigh * s
  pose.kneeL.target = gait.knee * max(0, c) + 0.05
  pose.kneeR.target = gait.knee * max(0, -c) + 0.05
  pose.armLX.target = gait.arm * s
  pose.armRX.target = -gait.arm * s
  pose.elbowL.target = pose.elbowR.target = gait.elbow
  pose.hipsY.target = gait.rise * abs(c) - gait.sink
  pose.chestX.target = gait.lean
  pose.chestY.target = gait.twist * s
}

const CROUCH = stance({
  thighLX: -1.25,
  thighRX: -1.25,
  kneeL: 2.15,
  kneeR: 2.15,
  chestX: 0.38,
  armLX: -0.45,
  armRX: -0.45,
  elbowL: -0.7,
  elbowR: -0.7,
  headX: -0.3,
})
const SIT = stance({
  thighLX: -1.5,
  thighRX: -1.5,
  kneeL: 1.5,
  kneeR: 1.5,
  chestX: -0.05,
  armLX: -0.45,
  armRX: -0.45,
  elbowL: -0.6,
  elbowR: -0.6,
})
const JUMP = stance({
  thighLX: -0.75,
  thighRX: -0.35,
  kneeL: 1.2,
  kneeR: 0.8,
  armLZ: 0.6,
  armRZ: -0.6,
  armLX: -0.5,
  armRX: -0.5,
})
/** The arms of somebody who holds something over their head. */
const LIFT = stance({
  armLX: -2.85,
  armRX: -2.85,
  elbowL: -0.25,
  elbowR: -0.25,
  armLZ: 0.12,
  armRZ: -0.12,
  chestX: -0.08,
  headX: -0.15,
})

/** Poses somebody who neither walks nor runs. An unknown state is treated as standing. */
export function hold(pose: Pose, state: string, frame: FigureFrame, time: PoseTime): void {
  if (state === 'crouch' || state === 'swim') {
    take(pose, CROUCH)
    pose.hipsY.target = -0.34 * frame.k
  }
  if (state === 'swim') {
    const stroke = 0.7 * sin(4 * time.seconds)
    pose.armLX.target = -1.2 + stroke
    pose.armRX.target = -1.2 - stroke
    pose.armLZ.target = 0.5
    pose.armRZ.target = -0.5
  }
  if (state === 'sit') {
    take(pose, SIT)
    pose.hipsY.target = -0.95 * frame.thighL
  }
  if (state === 'jump') take(pose, JUMP)
  if (state === 'lift') take(pose, LIFT)
}
