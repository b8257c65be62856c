// The whole body of a look as one geometry, each part bound to its joint, and what its hand holds.
import { BufferAttribute, type BufferGeometry, MathUtils, type Vector3 } from 'three'
import type { AvatarLook } from '../looks/avatar-look.ts'
import { armParts, forearmParts } from './body/arms.ts'
import { hatParts } from './body/hats.ts'
import { facePatch, glassesParts, skullParts } from './body/head.ts'
import { shinParts, thighParts } from './body/legs.ts'
import { chestParts, hipParts, neckParts, skirtParts, trunkDepth } from './body/trunk.ts'
import { type Bones, type FigureFrame, HEAD, type Joint, jointNumber, placeOf } from './frame.ts'
import { buildBeard } from './hair/beard.ts'
import { buildHair } from './hair/styles.ts'
import { heldItemModel } from './held/held-item.ts'
import { markSurface, type Surface } from './material.ts'
import { merge } from './solids/solids.ts'

/** Moves a part to where its joint is in a body that stands straight, and binds it there. */
function bind(part: BufferGeometry, joint: Joint, { x, y, z }: Vector3, surface: Surface = 'cloth'): BufferGeometry {
  const points = part.getAttribute('position').count
  const joints = new Uint8Array(4 * points)
  const weights = new Uint8Array(4 * points)
  const number = jointNumber(joint)
  for (let at = 0; at < joints.length; at += 4) {
    joints[at] = number
    weights[at] = 255
  }
  part.setAttribute('skinIndex', new BufferAttribute(joints, 4))
  part.setAttribute('skinWeight', new BufferAttribute(weights, 4, true))
  markSurface(part, surface)
  return part.translate(x, y, z)
}

/** Binds a skirt to both legs: each side moves with its leg, more so further down, so that no knee comes through. */
function bindSkirt(part: BufferGeometry, bones: Bones, { k, hipX }: FigureFrame): BufferGeometry {
  bind(part, 'hips', placeOf(bones.hips))
  const position = part.getAttribute('position')
  const joints = part.getAttribute('skinIndex')
  const weights = part.getAttribute('skinWeight')
  const top = placeOf(bones.hips).y
  for (let at = 0; at < position.count; at++) {
    const legs = 0.85 * MathUtils.smoothstep(top - position.getY(at), -0.02 * k, 0.16 * k)
    const left = legs * MathUtils.clamp(0.5 + position.getX(at) / (2 * hipX), 0, 1)
    joints.setXYZ(at, jointNumber('hips'), jointNumber('thighL'), jointNumber('thighR'))
    weights.setXYZ(at, 1 - legs, left, legs - left)
  }
  return part
}

export function bodyGeometry(look: AvatarLook, frame: FigureFrame, bones: Bones): BufferGeometry {
  const on = (joint: Joint, parts: BufferGeometry[]) => parts.map((part) => bind(part, joint, placeOf(bones[joint])))
  return merge([
    ...on('hips', hipParts(look, frame)),
    ...skirtParts(look, frame).map((part) => bindSkirt(part, bones, frame)),
    ...on('chest', chestParts(look, frame)),
    ...on('neck', neckParts(look, frame)),
    ...on('thighL', thighParts(look, frame)),
    ...on('thighR', thighParts(look, frame)),
    ...on('kneeL', shinParts(look, frame)),
    ...on('kneeR', shinParts(look, frame)),
    ...on('armL', armParts(look, frame, 1)),
    ...on('armR', armParts(look, frame, -1)),
    ...on('elbowL', forearmParts(look, frame, 1)),
    ...on('elbowR', forearmParts(look, frame, -1)),
    ...headGeometry(look, frame, bones),
  ])
}

function headGeometry(look: AvatarLook, frame: FigureFrame, bones: Bones): BufferGeometry[] {
  const { headR: r, k, neckL } = frame
  const { chestW, chestD } = trunkDepth(look, frame)
  // The head is built at its own scale, and enlarged afterwards.
  const shoulders = {
    back: chestD / HEAD,
    front: chestD / HEAD,
    halfW: (0.85 * chestW) / HEAD,
    shoulderY: (-0.03 * k - neckL) / HEAD,
    k: k / HEAD,
  }
  const { hair, ties } = buildHair(look, r, shoulders)
  const neck = placeOf(bones.head)
  const on = (surface: Surface, parts: BufferGeometry[]) =>
    parts.map((part) => bind(part.scale(HEAD, HEAD, HEAD), 'head', neck, surface))
  return [
    ...on('cloth', [...skullParts(look, r), ...ties, ...glassesParts(look, r), ...hatParts(look, r)]),
    ...on('hair', [...hair, ...buildBeard(look, r)]),
    ...on('face', [facePatch(look, r)]),
  ]
}

/**
 * Returns the model of what the right hand holds, bound to the hand's joint; null if there is nothing to show. `hand`
 * is where the hand is on a body that stands straight.
 */
export function heldGeometry(id: string, hand: Vector3): BufferGeometry | null {
  const model = heldItemModel(id)
  return model && bind(model, 'hand', hand)
}
