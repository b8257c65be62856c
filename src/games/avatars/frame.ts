// The sizes and joints of a person, in metres. The feet stand on y = 0, the face looks along +z, the left side is +x.
import { Bone, Vector3 } from 'three'
import { hashUtf16 } from '#common/seeded.ts'
import type { AvatarLook } from '../looks/avatar-look.ts'
import { both } from './solids/solids.ts'

const HEIGHT_SCALES = { s: 0.93, m: 1, t: 1.07 } as const
const BUILD_SCALES = { slim: 0.88, avg: 1, broad: 1.14 } as const

/** Heads are a little larger than real ones, so that a face can be read from across the street. */
export const HEAD = 1.2

export interface FigureFrame {
  female: boolean
  /** What lengths are multiplied by. */
  k: number
  /** What widths are multiplied by. */
  D: number
  footH: number
  shinL: number
  thighL: number
  hipY: number
  torsoL: number
  neckL: number
  /** The radius of the head before it is enlarged. */
  headR: number
  upperL: number
  foreL: number
  shoulderX: number
  hipX: number
  /** The leg that carries the weight of somebody who stands: 1 for the left, -1 for the right. */
  lean: 1 | -1
}

export function figureFrame({ height, build, body, eyes, topColor }: AvatarLook): FigureFrame {
  const female = body === 'f'
  const k = HEIGHT_SCALES[height] * (female ? 0.955 : 1)
  const D = BUILD_SCALES[build] * (female ? 0.92 : 1)
  return {
    female,
    k,
    D,
    footH: 0.07 * k,
    shinL: 0.4 * k,
    thighL: 0.42 * k,
    hipY: 0.89 * k,
    torsoL: 0.46 * k,
    neckL: 0.06 * k,
    headR: 0.132 * k,
    upperL: 0.29 * k,
    foreL: 0.25 * k,
    shoulderX: (female ? 0.168 : 0.2) * D,
    hipX: (female ? 0.088 : 0.082) * D,
    lean: hashUtf16(eyes + topColor) % 2 ? 1 : -1,
  }
}

const JOINTS = [
  'hips',
  'chest',
  'neck',
  'head',
  'thighL',
  'thighR',
  'kneeL',
  'kneeR',
  'armL',
  'armR',
  'elbowL',
  'elbowR',
  'hand',
] as const
export type Joint = (typeof JOINTS)[number]
export type Bones = Readonly<Record<Joint, Bone>>

/** The number of a joint in the skeleton. */
export const jointNumber = (joint: Joint): number => JOINTS.indexOf(joint)
export const bonesInOrder = (bones: Bones): Bone[] => JOINTS.map((joint) => bones[joint])

/** The bones of a person who stands with hanging arms. */
export function makeBones(frame: FigureFrame): Bones {
  const { k, hipY, torsoL, neckL, hipX, shoulderX, thighL, upperL, foreL } = frame
  const bones = Object.fromEntries(JOINTS.map((joint) => [joint, new Bone()])) as Record<Joint, Bone>
  const hang = (joint: Joint, from: Joint | null, x: number, y: number, z = 0) => {
    bones[joint].name = joint
    bones[joint].position.set(x, y, z)
    if (from) bones[from].add(bones[joint])
  }
  hang('hips', null, 0, hipY)
  hang('chest', 'hips', 0, 0.08 * k)
  hang('neck', 'chest', 0, torsoL - 0.03 * k)
  hang('head', 'neck', 0, neckL)
  both((side) => {
    const [thigh, knee, arm, elbow] =
      side === 1 ? (['thighL', 'kneeL', 'armL', 'elbowL'] as const) : (['thighR', 'kneeR', 'armR', 'elbowR'] as const)
    hang(thigh, 'hips', side * hipX, 0)
    hang(knee, thigh, 0, -thighL)
    hang(arm, 'chest', side * shoulderX, torsoL - 0.06 * k)
    hang(elbow, arm, 0, -upperL)
  })
  hang('hand', 'elbowR', 0, -foreL - 0.045 * k, 0.005)
  bones.hips.updateMatrixWorld(true)
  return bones
}

/** Where a joint is, from the middle of the feet. After a move, update the matrices of the bones first. */
export const placeOf = (bone: Bone): Vector3 => new Vector3().setFromMatrixPosition(bone.matrixWorld)
