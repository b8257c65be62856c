// The guns as the player holds them, and as they lie about.
import { GUN_CENTRE_LINES, GUN_GRIP_POINTS, MUZZLE_FRAMES } from '#games/pixels/hands.ts'
import { type Build, look, type Model } from '../../solid/model.ts'
import { add, type Place, type Vec, WORLD } from '../../solid/place.ts'
import { ball, bone, type Flat, ring } from '../../solid/shapes.ts'
import { type Drawing, type Drawings, HELD } from '../drawing.ts'
import { BLACK, DARK, LIT } from '../materials.ts'
import { crossbow, type GunState, laser, launcher, minigun, pistol, rifle, rpg, shotgun, smg, sniper } from './guns.ts'
import { arm, type Grip, hand } from './hand.ts'

const SMOKE = look('white', { fill: 0.5, tone: -0.6 })
/** The first finger lies on the trigger. */
const TRIGGER: Grip['curl'] = [
  [40, 60, 40],
  [66, 84, 60],
  [70, 84, 60],
  [74, 84, 60],
]

/**
 * Guns that ignore the state, such as `smg`, fit this type as well, since a function may take
 * fewer parameters than its type lists.
 */
type Gun = (model: Model, place: Place, state: GunState) => void
/**
 * Where the gun is, how far its muzzle points up, how far it is rolled, and where the left and the right hand hold it.
 */
interface Hold extends GunState {
  /**
   * Where the gun's own origin goes in the world. `up` and `roll` turn the gun about this point.
   */
  at: Vec
  up: number
  roll?: number
  /**
   * Measured in the gun's own frame, so the hand follows its tilt and roll. Left out, `held` puts
   * the left hand at [-6.6, -6, -22], well forward under the barrel.
   */
  fore?: Vec
  grip?: Vec
}

/**
 * The mark is 0 out to a fifth of `size` and then falls with distance, reaching about -5.4 at a
 * distance of `size`. It divides by `size`, so a flash of size 0 must not be built; `fired` and
 * `icon` check for that first.
 */
const burst = (m: Model, p: Place, size: number, ramp = 'fire') => {
  // a flash: tongues of fire round a white heart, in the plane of the picture
  const fire = look(ramp, { glow: 7, mark: (x, y) => -6.4 * Math.max(0, Math.hypot(x, y) / size - 0.2) ** 0.8 })
  // Pairs of an angle in degrees and a length as a share of `size`. They are uneven on purpose of
  // shape: the longest points almost straight up, and with size 10 its tip lands near (-1.3,
  // 10.4).
  const tongues = (
    [
      [97, 1.05],
      [42, 0.8],
      [140, 0.85],
      [68, 0.7],
      [120, 0.6],
      [8, 0.7],
      [172, 1],
      [-34, 0.6],
      [-146, 0.7],
      [-90, 0.7],
    ] as const
  ).map(([turn, long]) => {
    const a = (turn * Math.PI) / 180
    return bone(p, [0, 0, 0], [Math.cos(a) * long * size, Math.sin(a) * long * size, 0], size * 0.26, 0)
  })
  // The heart, the width of the tongues and the melt are all shares of `size`, so a flash keeps
  // its shape at any size.
  m.add(fire, [ball(p, [0, 0, 0], size * 0.36), ...tongues], { melt: size * 0.16 })
}

const pistolHeld =
  (at: Vec, up: number, back = 0): Build =>
  (m) => {
    const gun = WORLD.move(...at).turn(up)
    pistol(m, gun, { back })
    // Both hands are placed from the gun's frame, so a larger `up` carries them along with it.
    // `back` goes to the pistol alone: the slide moves and the hands stay.
    const right = gun.move(1, -6.8, 6.6).aim([0, 0.2, -1], [1, 0.2, 0.1])
    hand(m, right, {
      curl: TRIGGER,
      thumb: [
        [-2.4, 2.2, -1.2],
        [-4.2, 4.6, -2.8],
        [-4.4, 7.6, -4.4],
        [-4, 10.2, -5.2],
      ],
    })
    arm(m, right, [-0.4, -0.85, 0.3], { thick: 2.6, buckle: false })
    const left = gun.move(-7, -10, 2.6).aim([0.66, 0.22, -0.75], [-0.75, -0.35, -0.4]).mirror()
    hand(m, left, {
      curl: [
        [44, 60, 40],
        [50, 62, 40],
        [54, 62, 40],
        [56, 62, 40],
      ],
      thumb: [
        [-2.4, 2.2, -1.2],
        [-4.3, 4.8, -2.4],
        [-4.9, 7.8, -3],
        [-4.7, 10.4, -3.4],
      ],
    })
    arm(m, left, [-0.25, -0.85, 0.45])
  }

/** A gun with both hands on it. */
const held =
  (gun: Gun, { at, up, roll = 0, fore = [-6.6, -6, -22], grip = [2.2, -6.4, 12.5], ...state }: Hold): Build =>
  (m) => {
    // The roll comes after the tilt, so it turns the gun about its own barrel and leaves the
    // direction of the muzzle as `up` set it.
    const p = WORLD.move(...at)
      .turn(up)
      .turn(0, 0, roll)
    // What is left of the hold after the places and angles are taken out is the GunState, so
    // `spun`, `empty`, `shot` and `back` reach the gun without being named here.
    gun(m, p, state)
    if (fore) {
      const left = p
        .move(...fore)
        .aim([0.75, 0, -0.6], [-0.5, -0.8, 0.2])
        .mirror()
      hand(m, left, {
        curl: [
          [52, 60, 40],
          [56, 62, 40],
          [58, 62, 40],
          [60, 64, 40],
        ],
        thumb: [
          [-2.4, 2.2, -1.2],
          [-4.3, 4.8, -2.6],
          [-4.7, 7.6, -3.8],
          [-4.3, 10, -4.6],
        ],
      })
      arm(m, left, [-0.12, -0.85, 0.5])
    }
    // The barrel runs along -z, so the default grip at z = 12.5 lies behind the gun's origin, and
    // the fingers are aimed forward from there.
    const right = p.move(...grip).aim([-0.2, 0.25, -1], [1, 0.3, 0.1])
    hand(m, right, {
      curl: TRIGGER,
      thumb: [
        [-2.4, 2.2, -1.2],
        [-4.2, 4.6, -2.8],
        [-4.9, 7.4, -4.6],
        [-4.6, 9.8, -5.4],
      ],
    })
    arm(m, right, [-0.05, -0.85, 0.4], { buckle: false })
  }
const scope = (m: Model) => {
  // what the eye sees through it: a black tube and cross hairs
  m.add(BLACK, [ring(WORLD.turn(90), [0, 0, 0], 86, 11)])
  m.add(DARK, [ring(WORLD.turn(90), [0, 0, 8], 75, 2)])
  // The four hairs start 16 from the centre, which leaves a clear gap round the dot, and thicken
  // from 0.7 to 2.6 on the way out. They end at 76, just inside the tube, whose inner edge lies at
  // 86 - 11 = 75.
  m.add(
    BLACK,
    [0, 90, 180, 270].map((a) => bone(WORLD.turn(0, 0, a), [16, 0, 0], [76, 0, 0], 0.7, 2.6)),
  )
  m.add(LIT, [ball(WORLD, [0, 0, 0], 1.8)])
}

const fired =
  (build: Build, at: Vec, size: number, ramp = 'fire'): Build =>
  (m) => {
    build(m)
    // A size of 0 means no flash. The crossbow relies on this: its blaze is [0, -30, 0], so its
    // fire frame shows the shot without flames.
    if (size) burst(m, WORLD.move(...at), size, ramp)
  }
const puffs =
  (build: Build, at: Vec): Build =>
  (m) => {
    // what hangs in the air after a shot
    build(m)
    const p = WORLD.move(...at)
    // All five balls share one depth and rise from the given point, the topmost being the
    // smallest, so the cloud thins upwards.
    for (const [x, y, r] of [
      [0, 0, 3.4],
      [-3.4, 1.6, 2.6],
      [3, 2.4, 2.8],
      [-0.6, 4.4, 2.4],
      [2.6, 5.6, 1.6],
    ] as const)
      m.add(SMOKE, [ball(p, [x, y, 0], r)])
  }

/** A gun from its side, turned and sized so that its grip and its muzzle lie where GUN_GRIP_POINTS has them. */
function icon(id: string, gun: Gun, w: number, h: number, grip: Vec, muzzle: Vec, blaze = 0): Drawing {
  // PICTURES calls `icon` while the module loads, so a missing entry stops the whole module from
  // loading and not just one picture.
  const points = GUN_GRIP_POINTS[id]
  if (!points) throw new Error(`There are no grip points for "${id}".`)
  const { gx, gy, fx, fy } = points
  // The roll is the outer turn, in the plane of the picture, and the fixed turn to the side comes
  // inside it. That is why a roll simply adds to the angle seen from grip to muzzle.
  const side = (roll: number) => WORLD.turn(0, 0, roll).turn(14, 78, 0)
  const a = side(0).point(grip)
  const b = side(0).point(muzzle)
  // The wanted angle less the angle found at roll 0. Pixels count downwards and the world's y
  // upwards, hence gy - fy against b - a. With the grip at (40, 80) and the muzzle at (100, 50),
  // the wanted angle is atan2(30, 60), about 26.6 degrees.
  const roll = ((Math.atan2(gy - fy, fx - gx) - Math.atan2(b[1] - a[1], b[0] - a[0])) * 180) / Math.PI
  // Pixels between the two points over the world distance seen in the picture. Rolling does not
  // change that distance, so measuring at roll 0 is enough. Grip and muzzle must not coincide in x
  // and y, or this divides by zero.
  const scale = Math.hypot(fx - gx, fy - gy) / Math.hypot(b[0] - a[0], b[1] - a[1])
  const place = side(roll)
  const [x, y] = place.point(grip)
  // The flash needs room above and to the left.
  const room = blaze * scale * 1.1
  // The grip's rolled position is scaled and taken off again, so the grip itself lands on (gx,
  // gy), shifted by `room` both ways. The y part has the opposite sign because the picture counts
  // downwards.
  return {
    w: Math.ceil(w + room),
    h: Math.ceil(h + room),
    scale,
    near: 60,
    at: [gx - x * scale + room, gy + y * scale + room],
    // The empty state is needed: guns such as `pistol` unpack it and would fail on undefined.
    build: (m) => {
      gun(m, place, {})
      // Only the muzzle's position is taken from the turned gun. The flash keeps the world's axes
      // and so faces the viewer.
      if (blaze) burst(m, WORLD.move(...place.point(muzzle)), blaze)
    },
  }
}
/**
 * Left out, `blaze` falls back to 0 in `icon`: no flash and no extra room. The quiet and the
 * firing picture thus share scale and roll and differ only in the margin.
 */
const pistolIcon = (blaze?: number) => icon('pistol', pistol, 115, 125, [0, -8.6, 0.8], [0, 4, -18], blaze)
const smgIcon = (blaze?: number) => icon('smg', smg, 116, 118, [0, -7, 7], [0, 1.6, -27], blaze)
const rifleIcon = (blaze?: number) => icon('rifle', rifle, 124, 126, [0, -7, 7], [0, 0.4, -46], blaze)

interface Frames {
  w: number
  h: number
  /** Where the world's middle lies from the top. */
  y: number
  hold: Hold
  /** The size of the fire frame, and its flash: how high, how far ahead, how big. */
  shot: Flat
  /**
   * These are world coordinates, not the gun's, so a new `hold` or tilt needs a new blaze to keep
   * the flash at the muzzle.
   */
  blaze: Vec
  ramp?: string
  /** Further pictures: what they change, and where smoke hangs. */
  spare?: Readonly<Record<string, Partial<Hold> & { puff?: Vec }>>
}
/** The pictures of a long gun in the hands, placed by GUN_CENTRE_LINES and MUZZLE_FRAMES. */
function gunFrames(id: string, gun: Gun, { w, h, y, hold, shot, blaze, ramp, spare = {} }: Frames): Drawings {
  const name = `fp-${id}`
  // A share of the width, so 0.5 puts the world's middle halfway across. A gun without an entry is
  // centred, and one without a muzzle frame gets no shift for its fire picture.
  const line = GUN_CENTRE_LINES[name] ?? 0.5
  const fire = MUZZLE_FRAMES[name] ?? { x: 0, y: 0 }
  const size = shot
  const [up, far, wide] = blaze
  const rest: Drawing = { w, h, at: [line * w, y], scale: 4, ...HELD, build: held(gun, hold) }
  // The recoil: 2 towards the player and 2 degrees higher. The rifle goes from z = -3 and 22
  // degrees to z = -1 and 24.
  const kicked = held(gun, { ...hold, at: add(hold.at, [0, 0, 2]), up: hold.up + 2, shot: true })
  // `puff` is split off so that only real changes overwrite the hold. A spare picture keeps the
  // size, place and scale of the rest picture, so the two can be swapped without a jump.
  const spares = Object.entries(spare).map(([action, { puff, ...change }]): [string, Drawing] => {
    const build = held(gun, { ...hold, ...change })
    return [`${name}-${action}`, { ...rest, build: puff ? puffs(build, puff) : build }]
  })
  // The light sits 2 above the flash and 6 nearer the player, so it falls on the gun. For the
  // rifle the flash is at [0, 2, -44] and the light at [0, 4, -38].
  return {
    [name]: rest,
    [`${name}-fire`]: {
      ...rest,
      w: size[0],
      h: size[1],
      at: [line * w + fire.x, y + fire.y],
      flash: { at: [0, up + 2, far + 6], power: 0.5, reach: 16 },
      build: fired(kicked, [0, up, far], wide, ramp),
    },
    ...Object.fromEntries(spares),
  }
}
/**
 * The left hand's z gets the same `back` as the fore grip in `shotgun`. With 6, the wood runs from
 * -14 to -26 and the hand moves from -22 to -16, still on it.
 */
const shotgunHeld = (at: Vec, up: number, back = 0) => held(shotgun, { at, up, back, fore: [-6.6, -6, back - 22] })

export const PICTURES: Drawings = {
  'fp-pistol': { w: 72, h: 104, at: [51.7, 2], scale: 3.5, ...HELD, build: pistolHeld([0, -10.6, 0], 32) },
  'fp-pistol-fire': {
    w: 71,
    h: 136,
    at: [54.7, 34],
    scale: 3.45,
    ...HELD,
    flash: { at: [0, 4, -10], power: 0.5, reach: 9 },
    build: fired(pistolHeld([0, -10.4, 1], 37, 3), [-1.5, 3, -16], 10),
  },
  'fp-pistol-tilt': { w: 72, h: 104, at: [51.7, 2], scale: 3.5, ...HELD, build: pistolHeld([0, -10.6, 0], 24) },
  'fp-pistol-reload': { w: 72, h: 104, at: [51.7, 8], scale: 3.5, ...HELD, build: pistolHeld([0, -10.6, 0], 40, 4) },
  'fp-shotgun': { w: 96, h: 126, at: [70, 17], scale: 4, ...HELD, build: shotgunHeld([0, -14.6, -3], 24) },
  'fp-shotgun-fire': {
    w: 86,
    h: 157,
    at: [58, 48],
    scale: 4,
    ...HELD,
    flash: { at: [0, 8, -36], power: 0.5, reach: 16 },
    build: fired(shotgunHeld([0, -14.6, 0], 27), [-1, 5.4, -44], 17.6),
  },
  'fp-shotgun-pump': { w: 96, h: 126, at: [70, 17], scale: 4, ...HELD, build: shotgunHeld([0, -14.6, -3], 24, 6) },
  ...gunFrames('smg', smg, {
    w: 120,
    h: 126,
    y: 12,
    hold: { at: [0, -13, -2], up: 26, fore: [-5.4, -8, -10] },
    shot: [97, 155],
    blaze: [2, -24, 13],
    spare: { tilt: { roll: 20 } },
  }),
  ...gunFrames('rifle', rifle, {
    w: 124,
    h: 140,
    y: 34,
    hold: { at: [0, -14.6, -3], up: 22 },
    shot: [100, 146],
    blaze: [2, -44, 15],
    spare: { tilt: { roll: 20 } },
  }),
  ...gunFrames('sniper', sniper, {
    w: 124,
    h: 140,
    y: 36,
    hold: { at: [0, -15.6, -2], up: 22 },
    shot: [124, 139],
    blaze: [3, -52, 16],
  }),
  ...gunFrames('minigun', minigun, {
    w: 150,
    h: 132,
    y: 14,
    hold: { at: [0, -14, -3], up: 22, fore: [-7, -5, -8], grip: [2.2, -6.4, 17] },
    shot: [150, 155],
    blaze: [1, -36, 19],
    spare: { spin: { spun: 30 } },
  }),
  ...gunFrames('rpg', rpg, {
    w: 124,
    h: 136,
    y: 24,
    hold: { at: [0, -14, -3], up: 24, fore: [-7, -6, -14] },
    shot: [176, 155],
    blaze: [4, -32, 19],
    spare: { smoke: { empty: true, puff: [0, 2, -24] } },
  }),
  ...gunFrames('laser', laser, {
    w: 116,
    h: 128,
    y: 12,
    hold: { at: [0, -13.6, -3], up: 24, fore: [-7, -6, -14] },
    shot: [113, 153],
    blaze: [2, -28, 15],
    ramp: 'glass',
    spare: { tilt: { roll: 20 } },
  }),
  ...gunFrames('launcher', launcher, {
    w: 140,
    h: 134,
    y: 16,
    hold: { at: [0, -14, -3], up: 24, fore: [-7, -8, -16] },
    shot: [119, 160],
    blaze: [2.4, -30, 15],
  }),
  ...gunFrames('crossbow', crossbow, {
    w: 150,
    h: 116,
    y: 10,
    hold: { at: [0, -13, -4], up: 30, fore: [-6, -5.4, -12] },
    shot: [164, 160],
    blaze: [0, -30, 0],
    spare: { empty: { empty: true } },
  }),
  'fp-scope': { w: 200, h: 200, at: [100, 100], scale: 1, near: 120, build: scope },
  pistol: pistolIcon(),
  'pistol-fire': pistolIcon(6),
  shotgun: icon('shotgun', shotgun, 92, 110, [0, -5, 6], [0, 4.4, -47.5]),
  smg: smgIcon(),
  'smg-fire': smgIcon(9),
  rifle: rifleIcon(),
  'rifle-fire': rifleIcon(12),
  sniper: icon('sniper', sniper, 262, 236, [0, -7, 7], [0, 1, -54]),
  minigun: icon('minigun', minigun, 200, 190, [0, -7, 13], [0, 0, -43]),
  rpg: icon('rpg', rpg, 124, 116, [0, -7, 7], [0, 0.4, -46]),
  launcher: icon('launcher', launcher, 236, 190, [0, -7, 7], [0, 2.6, -33.6]),
  laser: icon('laser', laser, 108, 146, [0, -7, 7], [0, 1, -32]),
  crossbow: {
    w: 118,
    h: 112,
    scale: 2,
    near: 60,
    fit: true,
    // This one is placed by fixed angles and does not go through `icon`, so it needs no entry in
    // GUN_GRIP_POINTS.
    build: (m) => crossbow(m, WORLD.turn(0, 0, 52).turn(40, 80, 0), {}),
  },
}
