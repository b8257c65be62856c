import type { Bones, FigureFrame } from '../frame.ts'
import type { Pose } from './joint-values.ts'

/** The eyes stay ahead while the chest turns. */
const EYES_AHEAD = -0.85

/** Puts the bones where the pose is now. */
export function bendBones(bones: Bones, pose: Pose, frame: FigureFrame): void {
  bones.hips.position.y = frame.hipY + pose.hipsY.now
  bones.chest.rotation.set(pose.chestX.now, pose.chestY.now, 0)
  bones.head.rotation.set(pose.headX.now, EYES_AHEAD * pose.chestY.now, 0)
  bones.thighL.rotation.set(pose.thighLX.now, 0, pose.thighLZ.now)
  bones.thighR.rotation.set(pose.thighRX.now, 0, pose.thighRZ.now)
  bones.kneeL.rotation.x = pose.kneeL.now
  bones.kneeR.rotation.x = pose.kneeR.now
  bones.armL.rotation.set(pose.armLX.now, 0, pose.armLZ.now)
  bones.armR.rotation.set(pose.armRX.now, 0, pose.armRZ.now)
  bones.elbowL.rotation.x = pose.elbowL.now
  bones.elbowR.rotation.x = pose.elbowR.now
}
