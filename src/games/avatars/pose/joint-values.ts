// A figure's pose: the angles of its joints in radians, and two heights in metres. Each value moves smoothly to its
// target. No new objects are made for each frame.

const VALUES = [
  // `rootX` below 0 tips the whole figure backward. `rootY` raises it, in metres.
  'rootX',
  'rootY',
  // How much higher the hips are than in somebody who stands straight.
  'hipsY',
  // Above 0: bent forward.
  'chestX',
  'chestY',
  // Below 0: face up.
  'headX',
  // Below 0: swung forward.
  'thighLX',
  'thighRX',
  'thighLZ',
  'thighRZ',
  'kneeL',
  'kneeR',
  // Below 0: raised forward; -π/2 points ahead.
  'armLX',
  'armRX',
  // Outward is above 0 on the left and below 0 on the right.
  'armLZ',
  'armRZ',
  // Below 0: the forearm comes forward.
  'elbowL',
  'elbowR',
] as const
type ValueName = (typeof VALUES)[number]

interface Eased {
  now: number
  target: number
}
export type Pose = Readonly<Record<ValueName, Eased>>

/** The values that a stance sets, as a list that a frame can go through without making new objects. */
export type Stance = readonly { readonly name: ValueName; readonly to: number }[]
export const stance = (values: Partial<Readonly<Record<ValueName, number>>>): Stance =>
  VALUES.flatMap((name) => (values[name] === undefined ? [] : [{ name, to: values[name] }]))

const REST = stance({
  ...Object.fromEntries(VALUES.map((name) => [name, 0])),
  kneeL: 0.03,
  kneeR: 0.03,
  armLZ: 0.08,
  armRZ: -0.08,
  elbowL: -0.14,
  elbowR: -0.14,
})

export function makePose(): Pose {
  const pose = Object.fromEntries(VALUES.map((name) => [name, { now: 0, target: 0 }])) as Record<ValueName, Eased>
  pose.armLZ.now = 0.08
  pose.armRZ.now = -0.08
  pose.elbowL.now = pose.elbowR.now = -0.12
  return pose
}

export function take(pose: Pose, values: Stance): void {
  for (let at = 0; at < values.length; at++) {
    const value = values[at]
    if (value) pose[value.name].target = value.to
  }
}

export const rest = (pose: Pose): void => take(pose, REST)

/** Moves every value towards its target, by `share` of the distance between the two. */
export function ease(pose: Pose, share: number): void {
  for (let at = 0; at < VALUES.length; at++) {
    const name = VALUES[at]
    if (!name) continue
    const value = pose[name]
    value.now += (value.target - value.now) * share
  }
}
