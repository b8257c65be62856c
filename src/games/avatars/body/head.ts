// The skull with its ears and nose, and the glasses. Sizes are shares of the head's radius `r`.
import { type BufferGeometry, SphereGeometry } from 'three'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import { both, type Place, painted, shade, solid } from '../solids/solids.ts'

const { PI } = Math

/** How high the middle of the head is above its joint, in radii of the head. */
export const HEAD_MIDDLE = 1.08

export function skullParts({ skin, face }: AvatarLook, r: number): BufferGeometry[] {
  const middle = HEAD_MIDDLE * r
  const parts = [
    solid('ball', skin, [0, middle, 0], [r, 1.1 * r, 1.02 * r]),
    ...both((side) =>
      solid('ball', shade(skin, 0.94), [side * 0.98 * r, middle - 0.05 * r, -0.05 * r], [0.17 * r, 0.27 * r, 0.12 * r]),
    ),
  ]
  if (face === 'photo') return parts
  const nose = solid('ball', shade(skin, 0.97), [0, middle - 0.14 * r, 1.05 * r], [0.1 * r, 0.13 * r, 0.09 * r])
  return [...parts, nose]
}

/**
 * The front of the skull, which the face picture is stretched over: the picture's left edge is on the person's right.
 */
export function facePatch({ skin }: AvatarLook, r: number): BufferGeometry {
  const front = new SphereGeometry(1.004 * r, 24, 16, PI / 2 - 0.98, 1.96, 0.3 * PI, 0.44 * PI)
  return painted(front.scale(1, 1.1, 1.02).translate(0, HEAD_MIDDLE * r, 0), skin)
}

const FRAMES: Readonly<Record<AvatarLook['glasses'], string | null>> = {
  none: null,
  round: '#2a2a2e',
  square: '#2a2a2e',
  sun: '#141416',
  cat: '#7a1f2e',
}

export function glassesParts({ glasses }: AvatarLook, r: number): BufferGeometry[] {
  const colour = FRAMES[glasses]
  if (!colour) return []
  const eye = (HEAD_MIDDLE + 0.08) * r
  const front = 1.04 * r
  const bar = (place: Place, [wide, high, deep]: Place) => solid('box', colour, place, [wide * r, high * r, deep * r])
  const lens = (side: 1 | -1) => {
    const x = side * 0.36 * r
    if (glasses === 'square')
      return [
        bar([x, eye, front], [0.42, 0.04, 0.03]),
        bar([x, eye - 0.28 * r, front], [0.42, 0.04, 0.03]),
        ...both((end) => bar([x + end * 0.2 * r, eye - 0.14 * r, front], [0.04, 0.3, 0.03])),
      ]
    const place = [x, eye - 0.12 * r, front] as const
    const cat = glasses === 'cat'
    const ring = solid(
      'ring',
      colour,
      place,
      [0.19 * r, (cat ? 0.15 : 0.18) * r, 0.19 * r],
      [0, 0, cat ? side * 0.25 : 0],
    )
    if (glasses !== 'sun') return [ring]
    return [ring, solid('rod', '#1c1c22', place, [0.19 * r, 0.004, 0.17 * r], [PI / 2, 0, 0])]
  }
  // The glasses' arms lead from the lens to the ear.
  const near = { x: 0.58 * r, z: 1.02 * r }
  const ear = { x: 1.02 * r, z: 0.05 * r }
  const wide = ear.x - near.x
  const long = near.z - ear.z
  const arm = (side: 1 | -1) =>
    solid(
      'box',
      colour,
      [(side * (near.x + ear.x)) / 2, 1.07 * r, (near.z + ear.z) / 2],
      [0.035 * r, 0.05 * r, Math.hypot(wide, long)],
      [0, -side * Math.atan2(wide, long), 0],
    )
  return [...both(lens).flat(), ...both(arm), bar([0, eye - 0.08 * r, front + 0.003], [0.16, 0.035, 0.03])]
}
