// How a card turns: angles in degrees, speeds in degrees for each frame of 16 ms, times in milliseconds.

export interface Pose {
  /** By how much the card is tilted forwards or backwards. */
  pitch: number
  /** By how much the card is turned to the left or right. */
  yaw: number
  pitchSpeed: number
  yawSpeed: number
  /** When the user last moved the card. While the card keeps turning after a drag, this is the present time. */
  activeAt: number
}

export const FIRST_POSE: Pose = { pitch: -6, yaw: -16, pitchSpeed: 0, yawSpeed: 0, activeAt: 0 }

const FRAME_MS = 16
const STEEPEST = 38
const IDLE_AFTER_MS = 1_400

const tilted = (pitch: number) => Math.min(STEEPEST, Math.max(-STEEPEST, pitch))
const nearestFace = (yaw: number) => Math.round(yaw / 180) * 180

/**
 * Returns the card's next position while nobody drags it. `t` is the present time, and `passed` is for how long to move
 * the card on.
 */
export function moveOn(pose: Pose, t: number, passed: number): Pose {
  const frames = passed / FRAME_MS
  const { pitch, yaw, pitchSpeed, yawSpeed } = pose
  if (Math.abs(yawSpeed) > 0.02 || Math.abs(pitchSpeed) > 0.02) {
    return {
      pitch: tilted(pitch + pitchSpeed * frames),
      yaw: yaw + yawSpeed * frames,
      pitchSpeed: pitchSpeed * 0.9 ** frames,
      yawSpeed: yawSpeed * 0.95 ** frames,
      activeAt: t,
    }
  }
  if (t - pose.activeAt <= IDLE_AFTER_MS) return pose
  const yawGoal = nearestFace(yaw) + 9 * Math.sin(t / 1700)
  const pitchGoal = -5 + 3 * Math.sin(t / 2300)
  return {
    ...pose,
    yaw: yaw + (yawGoal - yaw) * (1 - 0.96 ** frames),
    pitch: pitch + (pitchGoal - pitch) * (1 - 0.95 ** frames),
  }
}

/** Where the card is after the user has dragged it by (`dx`, `dy`) pixels, which took `passed` milliseconds. */
export function dragged(pose: Pose, [dx, dy]: readonly [number, number], t: number, passed: number): Pose {
  const frames = Math.max(8, passed) / FRAME_MS
  return {
    pitch: tilted(pose.pitch - 0.35 * dy),
    yaw: pose.yaw + 0.5 * dx,
    pitchSpeed: (-0.35 * dy) / frames,
    yawSpeed: (0.5 * dx) / frames,
    activeAt: t,
  }
}

export const turnedOver = (pose: Pose, t: number): Pose => ({
  ...pose,
  yaw: nearestFace(pose.yaw) + 180,
  yawSpeed: 0,
  activeAt: t,
})
