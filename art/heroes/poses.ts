// The hero's 43 frames as poses. He is turned to the viewer's right; his right hand is the near one.
import type { Pair } from '../solid/limbs.ts'
import type { Vec } from '../solid/place.ts'
import type { Pose } from './hero.ts'

/**
 * The first foot of each pair is his right one, at negative x. The numbers place the ankle, so 8
 * is its height when the boot stands on the ground, and a raised foot has more. In `apart` the
 * ankles are 18 from back to front, in `wide` 38, with the right foot behind in both.
 */
const FEET: Readonly<Record<'apart' | 'wide' | 'even', Pair>> = {
  apart: [
    [-12, 8, -8],
    [13, 8, 10],
  ],
  wide: [
    [-16, 8, -18],
    [16, 8, 20],
  ],
  even: [
    [-11, 8, 0],
    [12, 8, 4],
  ],
}
/**
 * Knees and toes for lying on his back. Their directions are in the ground's axes and don't turn
 * with `lean`, so the usual forward ones would run almost along the stretched legs and say little
 * about which way the knees bend.
 */
const UP: Pair = [
  [-0.8, 0.7, 0.3],
  [0.8, 0.7, 0.3],
]
/**
 * The hip is left out so that each pose must give its own. Poses that differ in hands or bend have
 * to write them after the spread, or these values win. `gun-3` does so for the kick: its right
 * hand is 7 higher and 5 further back, and the bend goes from 4 to -2.
 */
const TWO_HANDS: Omit<Pose, 'hip'> = {
  hands: [
    [-7, 124, 46],
    [5, 121, 42],
  ],
  feet: FEET.wide,
  bend: [4, 8, 0],
  nod: [2, -8, 0],
}
/**
 * Hips and chest are turned by 22 and 6 to one side and the head by 24 back, so he looks about 4
 * from straight ahead. Poses that spread this replace whole lists: one that changes a single hand
 * must still give both, and one that changes the body's turn needs a new `nod`.
 */
const GUARD: Pose = {
  hip: [0, 81, 0],
  lean: [6, 22, 0],
  bend: [8, 6, 0],
  nod: [-8, -24, 0],
  hands: [
    [-14, 117, 27],
    [13, 122, 38],
  ],
  feet: FEET.wide,
}

/**
 * A stride: `s` from -1 (left foot ahead) to 1; `lift` is how high the swinging foot rises, `far` how long the step is.
 */
const stride = (s: number, { far, lift, low, lean, swing, high }: typeof WALK): Pose => {
  // `side` is -1 for the foot at negative x and 1 for the other. With `far` at 23 and `s` at 1,
  // the foot at positive x is 23 ahead and the other 23 behind; at -1 they change places.
  const foot = (side: number): Vec => {
    const ahead = side * s
    // The foot behind rises by half of `lift`, as its heel leaves the ground: 8 + 4.5 = 12.5 in a
    // full step. At `s` 0 neither is behind, so the foot at positive x is taken as the swinging
    // one and gets the whole lift, 17, while the other stands at 8.
    return [side * 7, 8 + (ahead < 0 ? -ahead * lift * 0.5 : 0) + (s === 0 && side > 0 ? lift : 0), ahead * far]
  }
  // The hips sink as the feet part because the legs have a fixed length of 79. At 86 the hip joint
  // is 75 above the ankles, and a step of 23 would need about 78.4, almost a straight leg. The
  // turns 9, -18 and 9 add up to nothing, so the shoulders work against the hips while the face
  // stays forward. Each hand swings against the foot of its own side, and the one in front is up
  // to 4 higher.
  return {
    hip: [0, 86 - low * Math.abs(s), 0],
    lean: [lean, s * 9, 0],
    bend: [lean * 0.6, -s * 18, 0],
    nod: [-lean, s * 9, 0],
    hands: [
      [-25, 82 + high + (s > 0 ? 4 * s : 0), 6 + swing * s],
      [25, 82 + high + (s < 0 ? -4 * s : 0), 6 - swing * s],
    ],
    feet: [foot(-1), foot(1)],
  }
}
/**
 * `stride` takes its parameter type from this object, so another gait needs the same fields. It
 * has to stand before POSES, which calls `stride` with it as the module loads.
 */
const WALK = { far: 23, lift: 9, low: 4, lean: 3, swing: 22, high: 2 }

/**
 * Six steps of 60 degrees make a full round, so step 5 leads back into step 0 without a jump. `i`
 * is also the moment of the flames, which keeps body and fire in step.
 */
const burn = (i: number): Pose => {
  // he runs on the spot and beats at the flames
  const s = Math.sin((i * Math.PI) / 3)
  // The cosine runs a quarter of a round apart from the sine. Movements that use one are at their
  // largest while those that use the other pass through the middle, so the limbs don't all turn
  // back at once.
  const c = Math.cos((i * Math.PI) / 3)
  // Only one foot is off the ground at a time, since `s` can't be above and below zero together.
  // At step 1 the sine is 0.87 and the right foot is at about 23.6 with the left at 8; at step 4
  // it is the other way round; at 0 and 3 both stand.
  return {
    hip: [2 * s, 83 - 2 * Math.abs(c), 0],
    lean: [4, 8 * s, 4 * s],
    bend: [-4 + 8 * c, 14 * s, -5 * s],
    nod: [-12, -10 * s, 8 * c],
    burning: i,
    shout: 1,
    hands: [
      [-34 - 6 * c, 142 + 26 * s, 16],
      [34 + 6 * s, 142 - 26 * c, 14],
    ],
    feet: [
      [-10, 8 + 18 * Math.max(0, s), 6 * c],
      [11, 8 + 18 * Math.max(0, -s), -6 * c],
    ],
  }
}
/**
 * He lies on his back with his head towards -z, so the feet belong at positive z. The hips measure
 * 11.4 from middle to back, which is why their middle is at 13 and not at 0. `char-5` doesn't use
 * this, as there he lies on his face with a lean of 88.
 */
const LYING: Omit<Pose, 'hands' | 'feet'> = {
  spin: 26,
  hip: [0, 13, -4],
  lean: [-90, 0, 0],
  knees: UP,
  toes: UP,
  shut: true,
}

/**
 * The keys are the frames' names in the sheet's table, and the worker finds a pose by them.
 * `idle`, `fall-2` and `char-5` also have fixed rectangles in make.ts: after a change their
 * drawings must still fit, 142 by 270 for `idle`, or the script throws. A new pose needs free room
 * on the sheet. `spin` adds to the turn and also raises the view: 26 gives 64 degrees of turn,
 * seen from about 13 degrees above.
 */
export const POSES: Readonly<Record<string, Pose>> = {
  idle: {
    hip: [0, 86, 0],
    lean: [0, -4, 0],
    bend: [0, -6, 0],
    nod: [0, -6, 0],
    hands: [
      [-19, 98, 9],
      [10, 119, 21],
    ],
    elbows: [
      [-1, 0, -0.3],
      [1, -0.7, 0],
    ],
    feet: FEET.even,
  }, // a hand on his hip, the other on the strap
  'walk-0': stride(-1, WALK),
  'walk-1': stride(0, WALK),
  'walk-2': stride(1, WALK),
  'run-0': {
    hip: [0, 83, 0],
    lean: [16, -10, 0],
    bend: [10, 20, 0],
    nod: [-20, -10, 0],
    hands: [
      [-20, 112, 34],
      [24, 104, -22],
    ],
    feet: [
      [-7, 34, -44],
      [7, 18, 34],
    ],
    toes: [
      [0, -0.9, 0.5],
      [0, 0.4, 1],
    ],
    shout: 0.3,
  },
  'run-1': {
    hip: [0, 80, 0],
    lean: [16, 0, 0],
    bend: [10, 0, 0],
    nod: [-20, 0, 0],
    hands: [
      [-26, 102, 14],
      [26, 102, 10],
    ],
    feet: [
      [-7, 8, -2],
      [7, 42, -26],
    ],
    toes: [
      [0, 0, 1],
      [0, -1, 0.3],
    ],
    shout: 0.3,
  },
  'run-2': {
    hip: [0, 83, 0],
    lean: [16, 10, 0],
    bend: [10, -20, 0],
    nod: [-20, 10, 0],
    hands: [
      [-24, 104, -22],
      [20, 112, 36],
    ],
    feet: [
      [-7, 18, 34],
      [7, 34, -44],
    ],
    toes: [
      [0, 0.4, 1],
      [0, -0.9, 0.5],
    ],
    shout: 0.3,
  },
  guard: GUARD,
  'guard-1': {
    ...GUARD,
    hip: [0, 79, -2],
    hands: [
      [-15, 114, 23],
      [13, 119, 33],
    ],
  },
  'punch-0': {
    ...GUARD,
    lean: [4, -14, 0],
    bend: [4, -26, 0],
    nod: [-6, 34, 0],
    hands: [
      [-24, 122, 0],
      [14, 128, 32],
    ],
    shout: 0.3,
  },
  'punch-1': {
    ...GUARD,
    hip: [0, 80, 8],
    lean: [8, -18, 0],
    bend: [10, -30, 0],
    nod: [-12, 40, 0],
    hands: [
      [-24, 126, 27],
      [2, 133, 78],
    ],
    shout: 1,
  },
  'punch-2': {
    ...GUARD,
    hip: [0, 80, 8],
    lean: [10, 30, 0],
    bend: [14, 22, 0],
    nod: [-14, -46, 0],
    hands: [
      [2, 118, 76],
      [18, 120, 14],
    ],
    shout: 0.6,
  },
  'punch-3': {
    ...GUARD,
    hip: [0, 80, 8],
    lean: [8, 30, 0],
    bend: [8, 24, 0],
    nod: [-10, -46, 0],
    hands: [
      [0, 135, 78],
      [15, 126, 18],
    ],
    shout: 1,
  },
  'gun-0': {
    hip: [0, 84, 0],
    lean: [0, 10, 0],
    bend: [4, 6, 0],
    nod: [2, -12, 0],
    hands: [
      [-9, 100, 36],
      [2, 98, 32],
    ],
    feet: FEET.apart,
    gun: 1,
  },
  'gun-1': { hip: [0, 83, 0], ...TWO_HANDS, gun: 1 },
  'gun-2': { hip: [0, 83, -1], ...TWO_HANDS, gun: 2, shout: 0.3 },
  'gun-3': {
    hip: [0, 83, -3],
    ...TWO_HANDS,
    hands: [
      [-8, 131, 41],
      [4, 127, 38],
    ],
    bend: [-2, 8, 0],
    gun: 1,
  },
  'gun-4': {
    hip: [0, 80, 1],
    ...TWO_HANDS,
    hands: [
      [-6, 120, 48],
      [6, 116, 44],
    ],
    bend: [9, 8, 0],
    gun: 2,
    shout: 0.6,
  },
  'gun-5': {
    hip: [0, 85, 0],
    lean: [0, 6, 0],
    nod: [0, -8, 0],
    hands: [
      [-21, 134, 22],
      [29, 84, 6],
    ],
    feet: FEET.apart,
    gun: 1,
  },
  crouch: {
    hip: [0, 44, -8],
    lean: [24, 8, 0],
    bend: [16, 0, 0],
    nod: [-30, -8, 0],
    hands: [
      [-20, 56, 30],
      [21, 58, 34],
    ],
    feet: [
      [-13, 8, -12],
      [14, 8, 14],
    ],
    toes: [
      [-0.2, -0.3, 1],
      [0.2, 0, 1],
    ],
  },
  'jump-0': {
    hip: [0, 62, -6],
    lean: [26, 0, 0],
    bend: [12, 0, 0],
    nod: [-28, 0, 0],
    hands: [
      [-28, 72, -28],
      [28, 72, -26],
    ],
    feet: FEET.even,
  },
  'jump-1': {
    hip: [0, 92, 0],
    lean: [2, -8, 0],
    bend: [-4, 8, 0],
    nod: [-8, 0, 0],
    hands: [
      [-34, 158, 20],
      [34, 146, 10],
    ],
    feet: [
      [-9, 30, -26],
      [10, 24, 18],
    ],
    toes: [
      [0, -0.9, 0.4],
      [0, -0.5, 0.8],
    ],
    shout: 0.4,
  },
  'jump-2': {
    hip: [0, 92, 0],
    lean: [8, 8, 0],
    bend: [6, -8, 0],
    nod: [-12, 0, 0],
    hands: [
      [-38, 140, 6],
      [36, 152, 18],
    ],
    feet: [
      [-10, 40, 18],
      [11, 34, -26],
    ],
    toes: [
      [0, -0.5, 0.8],
      [0, -0.9, 0.4],
    ],
    shout: 0.4,
  },
  'jump-3': {
    hip: [0, 92, 0],
    lean: [4, 0, 0],
    bend: [4, 0, 0],
    nod: [4, 0, 0],
    hands: [
      [-42, 128, 4],
      [42, 130, 8],
    ],
    feet: [
      [-10, 18, 6],
      [11, 16, 10],
    ],
    toes: [
      [0, -0.5, 0.8],
      [0, -0.4, 0.8],
    ],
  },
  land: {
    hip: [0, 54, -8],
    lean: [32, 0, 0],
    bend: [14, 0, 0],
    nod: [-30, 0, 0],
    hands: [
      [-34, 66, 16],
      [34, 68, 20],
    ],
    feet: [
      [-15, 8, -6],
      [16, 8, 10],
    ],
    shout: 0.3,
  },
  'hit-0': {
    hip: [0, 84, -5],
    lean: [-8, -10, 0],
    bend: [-14, -12, 4],
    nod: [-16, -16, 6],
    hands: [
      [-36, 112, 16],
      [34, 104, 26],
    ],
    feet: FEET.apart,
    shout: 1,
  },
  'hit-1': {
    hip: [0, 81, -4],
    lean: [8, 10, 0],
    bend: [24, 8, -4],
    nod: [6, 10, -6],
    hands: [
      [-9, 100, 22],
      [10, 104, 24],
    ],
    feet: FEET.apart,
    shout: 0.6,
    shut: true,
  },
  'hit-2': {
    hip: [0, 70, -12],
    lean: [-24, -10, 4],
    bend: [-14, -10, 6],
    nod: [-10, -8, 8],
    hands: [
      [-44, 112, 6],
      [42, 118, 18],
    ],
    feet: [
      [-13, 8, 10],
      [15, 12, 24],
    ],
    shout: 1,
  },
  'fall-0': {
    spin: 18,
    hip: [0, 44, -12],
    lean: [-48, -8, 6],
    bend: [-10, 0, 4],
    nod: [14, 0, 8],
    hands: [
      [-46, 78, -16],
      [44, 92, -6],
    ],
    feet: [
      [-13, 8, 30],
      [15, 20, 44],
    ],
    shout: 1,
  },
  'fall-1': {
    spin: 38,
    hip: [0, 20, -6],
    lean: [-78, 0, 4],
    bend: [-4, 0, 2],
    nod: [14, 4, 4],
    hands: [
      [-46, 18, -44],
      [44, 46, -54],
    ],
    feet: [
      [-12, 9, 56],
      [15, 30, 58],
    ],
    shut: true,
    shout: 0.5,
  },
  'fall-2': {
    ...LYING,
    hands: [
      [-44, 6, -24],
      [38, 6, -64],
    ],
    feet: [
      [-17, 8, 66],
      [19, 8, 54],
    ],
  },
  ...Object.fromEntries([0, 1, 2, 3, 4, 5].map((i) => [`burn-${i}`, burn(i)])),
  'char-0': {
    hip: [0, 84, 0],
    lean: [0, 0, 0],
    bend: [2, 0, 4],
    nod: [-4, 0, 6],
    hands: [
      [-34, 112, 20],
      [34, 120, 18],
    ],
    feet: FEET.even,
    burnt: true,
    shout: 1,
    burning: 7,
  },
  'char-1': {
    hip: [0, 78, 0],
    lean: [8, 4, 0],
    bend: [14, 0, 4],
    nod: [12, 0, 6],
    hands: [
      [-26, 96, 22],
      [26, 100, 22],
    ],
    feet: FEET.even,
    burnt: true,
    shout: 0.6,
  },
  'char-2': {
    hip: [0, 50, 0],
    lean: [6, 4, 0],
    bend: [20, 0, 4],
    nod: [18, 0, 4],
    hands: [
      [-24, 52, 26],
      [25, 56, 26],
    ],
    feet: [
      [-12, 8, -36],
      [13, 8, -34],
    ],
    toes: [
      [0, -1, 0.2],
      [0, -1, 0.2],
    ],
    burnt: true,
  },
  'char-3': {
    spin: 20,
    hip: [0, 42, 0],
    lean: [34, 4, 8],
    bend: [24, 0, 6],
    nod: [20, 0, 6],
    hands: [
      [-22, 20, 46],
      [24, 24, 48],
    ],
    feet: [
      [-12, 8, -38],
      [13, 8, -36],
    ],
    toes: [
      [0, -1, 0.2],
      [0, -1, 0.2],
    ],
    burnt: true,
    shut: true,
  },
  'char-4': {
    spin: 40,
    hip: [0, 22, 0],
    lean: [72, 0, 6],
    bend: [6, 0, 4],
    nod: [-6, 20, 6],
    hands: [
      [-30, 8, 66],
      [30, 8, 58],
    ],
    feet: [
      [-13, 8, -62],
      [14, 8, -58],
    ],
    toes: [
      [0, -1, -0.2],
      [0, -1, -0.2],
    ],
    burnt: true,
    shut: true,
  },
  'char-5': {
    spin: 24,
    hip: [0, 13, 0],
    lean: [88, 0, 0],
    nod: [0, 60, 0],
    hands: [
      [-36, 6, 44],
      [32, 6, 10],
    ],
    feet: [
      [-30, 7, -34],
      [30, 7, -26],
    ],
    knees: [
      [-1, 0, 0.2],
      [1, 0, 0.2],
    ],
    toes: [
      [0, -0.4, -1],
      [0, -0.4, -1],
    ],
    burnt: true,
    shut: true,
  },
}
