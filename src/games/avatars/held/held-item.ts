// The things that a person can hold. Long ones extend from the grip along -y, away from the hand. Their upper side
// faces +z.
import type { BufferGeometry } from 'three'
import { merge, solid, times } from '../solids/solids.ts'
import { chargeModel, taper } from './charges.ts'
import { BLACK, BLADE, BRASS, DARK_WOOD, GUNMETAL, RED, STEEL, WOOD } from './colours.ts'

const { PI, cos, sin } = Math

/** A box that extends from `from` to `to` along the item. `z` is the height of its middle. */
const box = (from: number, to: number, wide: number, deep: number, z: number, colour: string, x = 0) =>
  solid('box', colour, [x, -(from + to) / 2, z], [wide, to - from, deep])
/**
 * The round counterpart of `box`. Distances along the item are positive away from the hand, so the
 * middle is negated: -0.4 to 0.9 gives a length of 1.3 around y = -0.25.
 */
const rod = (from: number, to: number, r: number, z: number, colour: string, x = 0) =>
  solid('rod', colour, [x, -(from + to) / 2, z], [r, to - from, r])
/**
 * The half turn about x aims the tip along -y, so `from` is the base and `to` the tip. A small
 * `flat` squeezes the cone into a blade.
 */
const point = (from: number, to: number, r: number, z: number, colour: string, flat = r) =>
  solid('cone', colour, [0, -(from + to) / 2, z], [r, to - from, flat], [PI, 0, 0])
/**
 * Hangs below the item, from z = 0.01 down to -0.09, with the origin near its upper end.
 */
const grip = (colour = GUNMETAL) => box(-0.015, 0.025, 0.028, 0.1, -0.04, colour)

type Item = () => BufferGeometry[]

/**
 * `tip` is measured from the origin, not from the guard: the knife's 0.2975 leaves a blade of
 * 0.2225 beyond 0.075.
 */
const shortBlade =
  (handle: string, tip: number): Item =>
  () => [
    box(-0.06, 0.06, 0.024, 0.03, 0, handle),
    box(0.06, 0.075, 0.06, 0.035, 0, STEEL),
    point(0.075, tip, 0.026, 0, BLADE, 0.006),
  ]

/**
 * Joins the ordinary and the glowing solids, so in the hand the glowing ones are plain parts of
 * one geometry. An id without this form leaves nothing to merge, so pass only ids that the table
 * for `form` contains.
 */
const whole = (id: string, form: 'laid' | 'flying') => {
  const model = chargeModel(id, form)
  return merge([...(model?.parts ?? []), ...(model?.glowing ?? []).map(({ part }) => part)])
}
/**
 * Turns a charge that stands on the ground into one that is held, with its top towards +z and its
 * middle 0.1 beyond the grip.
 */
const carried =
  (id: string, size = 0.55): Item =>
  () => {
    const model = whole(id, 'laid')
    // Three.js leaves `boundingBox` null until it is computed, and the middle below depends on it.
    model.computeBoundingBox()
    const { min, max } = model.boundingBox ?? { min: { y: 0 }, max: { y: 0 } }
    // The order matters: the shift is in unscaled units, and centring first makes the scaling and
    // turning happen about the middle. The remotemine, 0 to 0.39 high, moves down by 0.195 and
    // then shrinks to about 0.21.
    model
      .translate(0, -(min.y + max.y) / 2, 0)
      .scale(size, size, size)
      .rotateX(PI / 2)
    // Its sticks still lie along x after the first turn; this one lays them along y, the length of
    // the item.
    if (id === 'timebomb') model.rotateZ(PI / 2)
    return [model.translate(0, -0.1, 0)]
  }

/** A can that stands upright in the hand while the forearm points ahead. */
const can: Item = () => [
  solid('rod', RED, [0, -0.01, 0.005], [0.034, 0.125, 0.034], [PI / 2, 0, 0]),
  solid('rod', '#c9ccd0', [0, -0.01, 0.069], [0.03, 0.006, 0.03], [PI / 2, 0, 0]),
]

/**
 * The keys are the ids that `heldItemModel` accepts, and `HELD_IDS` is read from them. Every
 * builder must leave the grip at the origin, because nothing moves the item afterwards.
 */
const ITEMS: Readonly<Record<string, Item>> = {
  knife: shortBlade(BLACK, 0.2975),
  dagger: shortBlade(DARK_WOOD, 0.3575),
  sword: () => [
    box(-0.08, 0.08, 0.03, 0.03, 0, DARK_WOOD),
    box(0.08, 0.1, 0.2, 0.035, 0, BRASS),
    box(0.1, 0.78, 0.045, 0.01, 0, BLADE),
    point(0.78, 0.86, 0.022, 0, BLADE, 0.005),
    solid('bead', BRASS, [0, 0.1, 0], 0.025),
  ],
  'spiked-bat': () => [
    taper(WOOD, 0.45, [0, -0.33, 0], [0.05, 0.86], 12),
    ...times(9, (at) => {
      const x = cos(2.1 * at)
      const z = sin(2.1 * at)
      const place = [0.055 * x, -0.46 - 0.1 * (at % 3), 0.055 * z] as const
      // Cones point along +y, so each is tipped by about a quarter turn towards its own side of
      // the bat. For `at` = 0, x is 1 and z is 0, which turns the tip to +x.
      return solid('cone', STEEL, place, [0.012, 0.05, 0.012], [z * 1.57, 0, -x * 1.57])
    }),
  ],
  axe: () => [
    rod(-0.08, 0.62, 0.02, 0, WOOD),
    box(0.5, 0.64, 0.025, 0.2, 0.1, STEEL),
    box(0.47, 0.67, 0.02, 0.03, 0.2, BLADE),
  ],
  spear: () => [rod(-0.4, 0.9, 0.016, 0, WOOD), point(0.9, 1.08, 0.035, 0, BLADE)],
  // The four dark ribs are 0.004 long with gaps of 0.004, and 0.001 wider than the slide, so that
  // they stand out from its sides. The handle is a slanted box of its own instead of `grip`.
  pistol: () => [
    box(-0.03, 0.17, 0.03, 0.03, 0.046, '#34363c'),
    box(-0.02, 0.15, 0.028, 0.022, 0.02, GUNMETAL),
    box(0.165, 0.172, 0.012, 0.012, 0.048, BLACK),
    box(0.15, 0.158, 0.006, 0.01, 0.064, BLACK),
    box(-0.026, -0.018, 0.016, 0.01, 0.064, BLACK),
    ...times(4, (at) => box(-0.024 + 0.008 * at, -0.02 + 0.008 * at, 0.031, 0.024, 0.047, '#22242a')),
    solid('ring', GUNMETAL, [0, -0.045, 0], [0.022, 0.024, 0.04], [0, PI / 2, 0]),
    box(0.038, 0.046, 0.006, 0.018, 0, BLACK),
    solid('box', '#2a2420', [0, 0.012, -0.03], [0.026, 0.04, 0.085], [-0.25, 0, 0]),
  ],
  smg: () => [
    box(-0.08, 0.26, 0.04, 0.06, 0.04, GUNMETAL),
    grip(),
    box(0.06, 0.1, 0.03, 0.16, -0.06, BLACK),
    rod(0.26, 0.34, 0.012, 0.045, GUNMETAL),
  ],
  rifle: () => [
    box(-0.12, 0.42, 0.045, 0.07, 0.04, GUNMETAL),
    grip(),
    box(0.12, 0.17, 0.035, 0.18, -0.06, BLACK),
    rod(0.42, 0.62, 0.013, 0.05, GUNMETAL),
    box(-0.36, -0.12, 0.04, 0.09, 0.03, GUNMETAL),
    box(0.05, 0.25, 0.012, 0.025, 0.09, BLACK),
  ],
  // The barrels have a radius of 0.013 and lie 0.013 to either side of the middle, so they just
  // touch. Change both numbers together.
  shotgun: () => [
    box(-0.36, -0.02, 0.045, 0.08, 0.02, WOOD),
    box(-0.02, 0.2, 0.05, 0.06, 0.04, GUNMETAL),
    rod(0.2, 0.7, 0.013, 0.05, GUNMETAL, -0.013),
    rod(0.2, 0.7, 0.013, 0.05, GUNMETAL, 0.013),
    grip(WOOD),
  ],
  sniper: () => [
    box(-0.38, -0.04, 0.045, 0.085, 0.025, DARK_WOOD),
    box(-0.04, 0.4, 0.045, 0.06, 0.04, GUNMETAL),
    rod(0.4, 0.95, 0.011, 0.045, GUNMETAL),
    rod(0.02, 0.32, 0.022, 0.1, '#14161a'),
    grip(),
  ],
  minigun: () => [
    ...times(6, (at) => {
      // Six barrels, 60 degrees apart on a circle of 0.035 around z = 0.05. Neighbours are
      // therefore also 0.035 apart, which leaves 0.013 between barrels of radius 0.011.
      const angle = (at * PI) / 3
      return rod(0.1, 0.75, 0.011, 0.05 + 0.035 * sin(angle), GUNMETAL, 0.035 * cos(angle))
    }),
    box(-0.2, 0.12, 0.1, 0.12, 0.04, '#3a3b40'),
    grip(),
    box(-0.05, 0.05, 0.04, 0.03, -0.06, BRASS, 0.08),
  ],
  crossbow: () => [
    box(-0.28, 0.32, 0.04, 0.05, 0.03, WOOD),
    box(0.26, 0.31, 0.6, 0.03, 0.04, DARK_WOOD),
    box(0.29, 0.3, 0.58, 0.006, 0.055, '#e9e7e3'),
    box(0, 0.38, 0.008, 0.008, 0.065, STEEL),
    grip(WOOD),
  ],
  laser: () => [
    box(-0.08, 0.3, 0.05, 0.07, 0.04, '#e9eef2'),
    box(0, 0.28, 0.052, 0.015, 0.075, '#38c8d0'),
    rod(0.3, 0.36, 0.02, 0.04, '#7ef0ff'),
    grip('#5a6470'),
  ],
  launcher: () => [rod(-0.15, 0.4, 0.045, 0.05, '#3c4a2c'), box(-0.1, 0.1, 0.03, 0.03, 0, GUNMETAL), grip()],
  // The ball has the radius of the cone's base and sits at its middle, which rounds off the back
  // of the warhead.
  rpg: () => [
    rod(-0.55, 0.45, 0.042, 0.07, '#4a5a32'),
    point(0.45, 0.62, 0.05, 0.07, '#5a7a3a'),
    solid('ball', '#5a7a3a', [0, -0.45, 0.07], 0.05),
    grip(),
  ],
  flamethrower: () => [
    box(-0.12, 0.22, 0.045, 0.07, 0.04, '#5a5d64'),
    rod(0.22, 0.5, 0.016, 0.045, GUNMETAL),
    rod(0.5, 0.54, 0.02, 0.045, '#ff7a1a'),
    rod(-0.3, -0.05, 0.05, -0.08, RED),
    grip(),
  ],
  // The two black strips run along the upper and lower edges of the bar, at z = 0.065 and -0.005,
  // and reach 0.02 past its end.
  chainsaw: () => [
    box(-0.1, 0.14, 0.09, 0.14, 0.03, '#e8742c'),
    box(0.14, 0.58, 0.012, 0.07, 0.03, STEEL),
    box(0.14, 0.6, 0.014, 0.012, 0.07, BLACK),
    box(0.14, 0.6, 0.014, 0.012, -0.01, BLACK),
    grip(BLACK),
  ],
  grenade: () => [whole('grenade', 'flying').rotateX(-0.5).translate(0, -0.035, 0.035)],
  // The tops of the molotov and the flashbang point away from the hand.
  molotov: () => [whole('molotov', 'flying').rotateZ(PI).translate(0, -0.06, 0.02)],
  // The turn must come before the move, because it goes about the origin: done afterwards, it
  // would carry the body from y = -0.035 to 0.035, behind the grip.
  flashbang: () => [whole('flashbang', 'flying').rotateZ(PI).translate(0, -0.035, 0.02)],
  proxmine: carried('proxmine'),
  landmine: carried('landmine'),
  remotemine: carried('remotemine'),
  timebomb: carried('timebomb', 0.62),
  '@drink': can,
  '@sip': can,
}

/** Weapons that are tilted in the hand, with the tip towards +z. */
const TILTED_MELEE: readonly string[] = ['knife', 'dagger', 'sword', 'spiked-bat', 'axe', 'spear']

export const HELD_IDS = Object.keys(ITEMS)

/**
 * Returns the item as one geometry with its grip at the origin, or null for the fists and for anything that can't be
 * held.
 */
export function heldItemModel(id: string): BufferGeometry | null {
  // Inherited names such as 'toString' must count as unknown ids and give null.
  const item = Object.hasOwn(ITEMS, id) ? ITEMS[id] : undefined
  if (!item) return null
  const model = merge(item())
  // The tilt goes about the grip, so the hand keeps its place. The tip of the sword, 0.86 along
  // -y, ends up near y = -0.73 and z = 0.45.
  return TILTED_MELEE.includes(id) ? model.rotateX(-0.55) : model
}
