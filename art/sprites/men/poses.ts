// What the men of the games do, action by action.
import type { Pair } from '../../solid/limbs.ts'
import type { Vec } from '../../solid/place.ts'
import type { Fire, Pose } from './man.ts'

/**
 * Directions for knees and toes, mirrored in x and used by the last falling pose alone. Each is
 * about 1.08 long, not 1.
 */
const ASIDE: Pair = [
  [-0.8, 0.7, 0.2],
  [0.8, 0.7, 0.2],
]

/** `long` is the length of a step, `high` how far he swings his fists, unless `hands` puts them elsewhere. */
interface Stride extends Partial<Omit<Pose, 'hands'>> {
  /**
   * A foot runs from -long to +long in z, so the default 22 carries it 44 from one extreme to the
   * other.
   */
  long?: number
  /**
   * Added to one fist while it is taken from the other: with the default 9 each fist moves between
   * 83 and 101.
   */
  high?: number
  /**
   * Gets the sine and cosine of the turn, so hands placed this way can keep time with the feet.
   * What it returns replaces both fists, and `high` then has no effect.
   */
  hands?: (s: number, c: number) => Pair
}
/** A stride at `turn` (0 to 1). */
export const stride = (turn: number, { long = 22, high = 9, hands, ...more }: Stride = {}): Pose => {
  // `s` and `c` run a quarter turn apart: `c` carries the feet fore and aft, `s` lifts them and
  // sways the hip. Turn 1 gives the same pose as turn 0, so a loop of n poses uses i / n and stops
  // short of 1.
  const s = Math.sin(2 * Math.PI * turn)
  const c = Math.cos(2 * Math.PI * turn)
  // `k` is -1 for the foot at negative x and 1 for the other, which puts them half a turn apart.
  // The max keeps a foot at 9 while it slides back and lifts it only on its way forward: at turn
  // 0.25 the foot with k -1 is at 21, the other still at 9.
  const foot = (k: number): Vec => [k * 14, 9 + Math.max(0, -k * s) * 12, k * c * long]
  // The hip is lowest, at 83, when the feet are furthest apart and rises to 86 as they pass, so it
  // bobs twice a turn. `bend` turns against `lean`, with 20 to its 9. `more` is spread last, so a
  // caller's field replaces the computed one outright and is not added to it.
  return {
    hip: [s * 4, 86 - 3 * Math.abs(c), 0],
    lean: [8, c * 9, s * 3],
    bend: [12, -c * 20, -s * 5],
    nod: [-18, c * 10, s * 2],
    hands: hands?.(s, c) ?? [
      [-43, 92 + high * c, 14 - c * 17],
      [43, 92 - high * c, 14 + c * 17],
    ],
    feet: [foot(-1), foot(1)],
    roar: 0.8,
    ...more,
  }
}
/**
 * Has no hands by type, so each pose built on it must bring its own. Spread it first, or it
 * overwrites the fields that should differ. The spread copies only the top level: the inner arrays
 * are shared by these poses and must not be changed in place.
 */
export const STANCE: Omit<Pose, 'hands'> = {
  hip: [0, 83, 0],
  lean: [4, 8, 0],
  bend: [8, -6, 0],
  nod: [-10, 0, 0],
  feet: [
    [-17, 9, 12],
    [19, 9, -10],
  ],
  roar: 0.4,
}
/**
 * Serves both the fists between blows and the hands on the rifle, so moving it changes `fight`,
 * `aim` and `fire` together.
 */
export const GUARD: Pair = [
  [-24, 128, 40],
  [26, 122, 34],
]
/**
 * The order matters: the hip sinks from 66 to 16 and the lean goes from -22 to -90. A pose's index
 * plus one becomes its `fallen`, and `lying` picks poses by index, so one put in between shifts
 * both.
 */
const FALLING: readonly Pose[] = [
  {
    spin: 12,
    hip: [2, 66, -8],
    lean: [-22, -14, 8],
    bend: [-14, -14, 8],
    nod: [-14, -10, 10],
    hands: [
      [-64, 96, 0],
      [58, 108, 14],
    ],
    feet: [
      [-17, 9, 14],
      [20, 9, 4],
    ],
    roar: 1,
  },
  {
    spin: 30,
    hip: [2, 40, -8],
    lean: [-50, -10, 10],
    bend: [-10, -8, 6],
    nod: [10, 0, 10],
    hands: [
      [-66, 50, -20],
      [56, 84, -14],
    ],
    feet: [
      [-18, 9, 30],
      [20, 9, 26],
    ],
    roar: 0.6,
  },
  {
    spin: 44,
    hip: [0, 20, 0],
    lean: [-80, 0, 6],
    bend: [-4, 0, 4],
    nod: [14, 10, 8],
    hands: [
      [-66, 14, -30],
      [60, 36, -44],
    ],
    feet: [
      [-20, 10, 62],
      [24, 14, 54],
    ],
    roar: 0,
  },
  {
    spin: 48,
    hip: [0, 16, 0],
    lean: [-90, 0, 4],
    bend: [0, 0, 4],
    nod: [6, 24, 10],
    hands: [
      [-66, 7, -24],
      [66, 7, -56],
    ],
    feet: [
      [-24, 9, 72],
      [28, 9, 64],
    ],
    knees: ASIDE,
    toes: ASIDE,
    roar: 0,
  },
]
/** From the first stagger to lying still. */
export const FALL = FALLING.map((pose, i) => ({ ...pose, fallen: i + 1 }))
/**
 * `t` moves only the gun and the nod; the hands stay on GUARD. The first triple of the gun goes
 * from [-24, 88, 26] at 0 to [-16, 132, 34] at 1. `t` is not clamped. `aim` hands this function
 * straight to map, so a second parameter would receive the index.
 */
const raise = (t: number): Pose => ({
  // a rifle that comes up from the hip to the shoulder
  ...STANCE,
  hands: GUARD,
  roar: 0,
  lean: [4, 14, 0],
  nod: [-4, -6, 6 * t],
  gun: [
    [-24 + 8 * t, 88 + 44 * t, 26 + 8 * t],
    [28 - 30 * t, 180 - 26 - 8 * t, 0],
  ],
})
/**
 * Takes over `fallen` along with the rest of the pose, and `more` wins over both the pose and the
 * fires. The burning poses ask for 0 to 3, which all exist in FALL, so the rifle pose is only a
 * fallback for an index outside it.
 */
const lying = (i: number, fires: readonly Fire[], more: Partial<Pose>): Pose => ({
  ...(FALL[i] ?? raise(0)),
  fires,
  ...more,
})
/**
 * Only the second fire depends on `c`: its height goes from 122 at -1 to 134 at 1.
 */
const alight = (c: number): readonly Fire[] => [
  [-26, 138, 14, 20],
  [22, 128 + 6 * c, 18, 24],
  [0, 176, 6, 22],
  [-12, 92, 20, 20],
  [16, 60, 16, 15],
]

/**
 * `satisfies` checks each pose but keeps the exact action names in the type. The lists are built
 * on load, so the constants they use must stand above. `hit` runs through four poses on his feet
 * and then the whole of FALL, eight in all. In `throw` the first three poses carry a `load`; from
 * the fourth on it has left his hands.
 */
export const POSES = {
  walk: [0, 0.25, 0.5, 0.75].map((t) => stride(t)),
  fight: [
    // a blow with the right, the guard, a blow with the left, the guard
    {
      ...STANCE,
      bend: [14, 26, 4],
      hands: [
        [-10, 136, 74],
        [34, 118, 26],
      ],
      roar: 1,
    },
    { ...STANCE, hands: GUARD },
    {
      ...STANCE,
      bend: [14, -28, -4],
      hands: [
        [-34, 118, 26],
        [12, 134, 74],
      ],
      roar: 1,
    },
    { ...STANCE, hip: [0, 81, 0], hands: GUARD, roar: 0.2 },
  ],
  aim: [0, 0.2, 0.45, 0.7, 0.9, 1].map(raise),
  fire: [
    { ...raise(1), shot: 1.5 },
    { ...raise(1), bend: [2, -6, 0], shot: 0.7, seed: 5 },
    { ...raise(0.94), roar: 0.6 },
  ],
  hit: [
    {
      ...STANCE,
      hands: [
        [-46, 100, 18],
        [46, 100, 18],
      ],
      roar: 0.6,
    },
    {
      hip: [0, 85, -3],
      lean: [-4, -8, 2],
      bend: [-6, -12, 3],
      nod: [-8, -14, 4],
      hands: [
        [-52, 104, 20],
        [48, 98, 26],
      ],
      feet: [
        [-16, 9, 10],
        [17, 9, -10],
      ],
      roar: 1,
    },
    {
      hip: [2, 82, -8],
      lean: [-12, -16, 6],
      bend: [-16, -20, 8],
      nod: [-16, -22, 8],
      hands: [
        [-62, 118, 10],
        [54, 122, 24],
      ],
      feet: [
        [-17, 9, 14],
        [19, 9, -16],
      ],
      roar: 1,
    },
    {
      hip: [0, 83, -6],
      lean: [4, 10, -3],
      bend: [20, 12, -4],
      nod: [-12, 10, -6],
      hands: [
        [-40, 92, 30],
        [30, 112, 30],
      ],
      feet: [
        [-17, 9, 12],
        [19, 9, -12],
      ],
      roar: 0.7,
    },
    ...FALL,
  ],
  throw: [
    // he bends to a barrel, lifts it overhead and hurls it
    {
      ...STANCE,
      hip: [0, 66, -10],
      bend: [40, 0, 0],
      nod: [-30, 0, 0],
      hands: [
        [-32, 50, 36],
        [32, 50, 36],
      ],
      load: [
        [0, 4, 40],
        [0, 0, 0],
      ],
    },
    {
      ...STANCE,
      bend: [4, 0, 0],
      hands: [
        [-32, 112, 36],
        [32, 112, 36],
      ],
      load: [
        [0, 80, 42],
        [0, 0, 0],
      ],
    },
    {
      ...STANCE,
      bend: [-12, 0, 0],
      nod: [-4, 0, 0],
      hands: [
        [-30, 196, 6],
        [30, 196, 6],
      ],
      load: [
        [36, 218, 4],
        [0, 0, 90],
      ],
      roar: 1,
    },
    {
      ...STANCE,
      bend: [24, 0, 0],
      nod: [-22, 0, 0],
      hands: [
        [-24, 150, 62],
        [24, 150, 62],
      ],
      roar: 1,
    },
    {
      ...STANCE,
      bend: [34, 0, 0],
      nod: [-28, 0, 0],
      hands: [
        [-28, 112, 60],
        [28, 112, 60],
      ],
      roar: 1,
    },
    {
      ...STANCE,
      bend: [32, 8, 0],
      nod: [-26, 0, 0],
      hands: [
        [-34, 96, 46],
        [30, 100, 54],
      ],
      roar: 0.7,
    },
    {
      ...STANCE,
      bend: [18, 4, 0],
      nod: [-16, 0, 0],
      hands: [
        [-42, 92, 26],
        [40, 92, 30],
      ],
    },
    {
      ...STANCE,
      hands: [
        [-43, 92, 16],
        [43, 92, 16],
      ],
    },
  ],
  burn: [
    // he catches fire, falls and is burnt out
    {
      ...STANCE,
      hands: [
        [-52, 150, 20],
        [54, 156, 10],
      ],
      roar: 1,
      fires: alight(0),
    },
    {
      ...STANCE,
      bend: [-10, 10, 6],
      hands: [
        [-58, 130, 16],
        [50, 162, 10],
      ],
      roar: 1,
      fires: alight(1),
      seed: 4,
      coal: true,
    },
    lying(
      0,
      [
        [-20, 120, 10, 24],
        [16, 104, 16, 26],
        [4, 70, 16, 20],
        [0, 146, 0, 20],
      ],
      { seed: 8, coal: true },
    ),
    lying(
      1,
      [
        [-24, 66, 0, 26],
        [10, 62, 10, 26],
        [14, 34, 24, 18],
      ],
      { seed: 12, coal: true },
    ),
    lying(
      2,
      [
        [-10, 34, -20, 26],
        [14, 28, 10, 22],
        [0, 28, 50, 16],
      ],
      { seed: 16, coal: true },
    ),
    lying(
      3,
      [
        [-8, 28, -24, 22],
        [10, 24, 20, 18],
      ],
      { seed: 20, coal: true },
    ),
    lying(
      3,
      [
        [-8, 28, -30, 14],
        [12, 22, 26, 10],
      ],
      { seed: 24, coal: true },
    ),
    lying(3, [[2, 26, -20, 6]], { seed: 28, coal: true }),
  ],
  blind: [0, 1, 2, 3, 4, 5, 6, 7].map((i) =>
    stride(i / 8, {
      // hands on his eyes, now and then groping
      long: 10,
      lean: [2, 0, 6 * Math.sin(i * 0.8)],
      nod: [-4, 16 * Math.sin(i * 0.8), 8 * Math.cos(i * 0.8)],
      roar: 0.8,
      // Leaves out the sine and cosine, so the hands don't swing with the steps. Poses 0, 1, 4 and
      // 5 cover the eyes; in 2, 3, 6 and 7 one hand reaches out to [40, 132, 56].
      hands: () =>
        i % 4 < 2
          ? [
              [-9, 160, 30],
              [10, 159, 30],
            ]
          : [
              [-10, 160, 30],
              [40, 132, 56],
            ],
    }),
  ),
  torch: [0, 1, 2, 3, 4, 5, 6, 7].map((i) =>
    stride(i / 8, {
      // running, arms in the air
      long: 34,
      roar: 1,
      seed: i * 6,
      fires: alight(Math.cos((i * Math.PI) / 4)),
      // The arms beat against each other between 134 and 166, in time with the feet. The fires get
      // the cosine of the same angle, since i * PI / 4 is i eighths of a full turn.
      hands: (_: number, c: number) => [
        [-56, 150 + 16 * c, 16],
        [56, 150 - 16 * c, 16],
      ],
    }),
  ),
} satisfies Record<string, readonly Pose[]>
