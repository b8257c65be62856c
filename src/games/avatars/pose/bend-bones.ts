import type { Bones, FigureFrame } from '../frame.ts'
import type { Pose } from './joint-values.ts'

/**
 * How far the head turns when the chest turns: almost as far, but the other way, so that the eyes keep looking ahead.
 */
const EYES_AHEAD = -0.85

/**
 * A natural stance for somebody who stands still: the arms bend a little, one leg carries the weight, and the other
 * steps forward with its toes outward. The more a pose moves the joints, the less of this stance is added.
 */
const EASE = { step: 0.17, apart: 0.05, sway: 0.07, armX: 0.05, palm: 0.6 }
/**
 * The two arms of somebody who stands still: one hangs, and the hand of the other lies on the hip above the leg that
 * carries the weight.
 */
const HANGING = { out: 0.09, elbow: -0.3, inward: 0.22 }
const AT_HIP = { out: 0.26, elbow: -0.5, inward: 0.62 }

/**
 * How idle the legs and each arm are, from 0 to 1. A typed array, because no new objects should be made for each frame.
 */
const idle = new Float64Array(3)
const LEGS = 0
const LEFT = 1
const RIGHT = 2

/** Makes a part less idle the further this joint is from `at`, its angle at rest. */
function rest(part: number, value: { readonly now: number }, at: number): void {
  idle[part] = (idle[part] ?? 0) * Math.max(0, 1 - Math.abs(value.now - at) / 0.15)
}

function findIdle(pose: Pose): void {
  idle[LEGS] = 1
  rest(LEGS, pose.thighLX, 0)
  rest(LEGS, pose.thighRX, 0)
  rest(LEGS, pose.kneeL, 0.03)
  rest(LEGS, pose.kneeR, 0.03)
  idle[LEFT] = idle[RIGHT] = idle[LEGS] ?? 0
  rest(LEFT, pose.armLX, 0)
  rest(LEFT, pose.armLZ, 0.08)
  rest(LEFT, pose.elbowL, -0.14)
  rest(RIGHT, pose.armRX, 0)
  rest(RIGHT, pose.armRZ, -0.08)
  rest(RIGHT, pose.elbowR, -0.14)
}

export function bendBones(bones: Bones, pose: Pose, frame: FigureFrame): void {
  findIdle(pose)
  const { lean } = frame
  const legs = idle[LEGS] ?? 0
  const left = idle[LEFT] ?? 0
  const right = idle[RIGHT] ?? 0
  const stepL = lean > 0 ? 0 : legs * EASE.step
  const stepR = lean > 0 ? legs * EASE.step : 0
  const apart = legs * EASE.apart
  const sway = legs * EASE.sway * lean
  const armL = lean > 0 ? AT_HIP : HANGING
  const armR = lean > 0 ? HANGING : AT_HIP

  bones.hips.position.y = frame.hipY + pose.hipsY.now
  bones.chest.rotation.set(pose.chestX.now, pose.chestY.now + sway, -0.6 * sway)
  bones.head.rotation.set(pose.headX.now, EYES_AHEAD * pose.chestY.now - 2 * sway, 1.4 * sway)
  bones.thighL.rotation.set(pose.thighLX.now - stepL, 2 * apart + 1.2 * stepL, pose.thighLZ.now + apart)
  bones.thighR.rotation.set(pose.thighRX.now - stepR, -2 * apart - 1.2 * stepR, pose.thighRZ.now - apart)
  bones.kneeL.rotation.x = pose.kneeL.now + stepL
  bones.kneeR.rotation.x = pose.kneeR.now + stepR
  bones.armL.rotation.set(pose.armLX.now + left * EASE.armX, 0, pose.armLZ.now + left * armL.out)
  bones.armR.rotation.set(pose.armRX.now + right * EASE.armX, 0, pose.armRZ.now - right * armR.out)
  bones.elbowL.rotation.set(pose.elbowL.now + left * armL.elbow, -left * EASE.palm, -left * armL.inward)
  bones.elbowR.rotation.set(pose.elbowR.now + right * armR.elbow, right * EASE.palm, right * armR.inward)
}
