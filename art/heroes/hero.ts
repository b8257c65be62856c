// The hero: he stands on the world's middle, faces +z and is 180 cm tall. A pose places his hips, hands and feet;
// elbows and knees follow.
import { creases, limb, type Pair } from '../solid/limbs.ts'
import { type Look, look, type Model } from '../solid/model.ts'
import { add, Place, type Vec } from '../solid/place.ts'
import { ball, bone, both, box, ring } from '../solid/shapes.ts'
import { flame } from '../sprites/materials.ts'
import { pistol } from '../sprites/weapons/guns.ts'

/** The game recolours hair, shirt, legs and eyes through the mask; the others keep their colours. */
const CLOTHES = {
  skin: look('skin', { gloss: 0.1, fill: 0.45 }),
  hair: look('hair', { gloss: 0.35, tight: 7, fill: 0.35 }),
  brow: look('hair', { glow: 1 }),
  shirt: look('shirt', { gloss: 0.05, fill: 0.4 }),
  hem: look('shirt', { tone: -1.6, fill: 0.2 }),
  legs: look('legs', { gloss: 0.12, tight: 6, fill: 0.35 }),
  boot: look('boot', { gloss: 0.3, fill: 0.2 }),
  sole: look('white', { tone: -2.4 }),
  belt: look('belt', { gloss: 0.3 }),
  brass: look('brass', { gloss: 0.5 }),
  white: look('white', { glow: 5 }),
  iris: look('eyes', { glow: 4 }),
  pupil: look('char', { glow: 0 }),
  mouth: look('belt', { glow: 1 }),
}
/**
 * The keys come from CLOTHES, so a part added there must get a look in CHARRED too.
 */
type Clothes = Readonly<Record<keyof typeof CLOTHES, Look>>

/** Burnt: black as soot with a few embers, and white eyes. */
const cracks = (x: number, y: number, z: number) =>
  Math.abs(Math.sin(0.31 * x + 0.9 * Math.sin(0.23 * y)) * Math.sin(0.27 * y + 0.8 * Math.sin(0.3 * z + 0.2 * x))) <
  0.03
    ? 4.6
    : 0
const coal = look('char', { gloss: 0, tone: -2.3, fill: 0.25, mark: cracks })
const CHARRED: Clothes = {
  skin: coal,
  hair: coal,
  brow: coal,
  shirt: coal,
  hem: coal,
  legs: coal,
  boot: coal,
  sole: coal,
  belt: coal,
  brass: coal,
  white: CLOTHES.white,
  iris: CLOTHES.white,
  pupil: look('char', { glow: 0 }),
  mouth: CLOTHES.white,
}

/**
 * The thigh is 40 long and the shin 39; `knee` is the direction in which the joint bends out. Shin
 * and boot are built on the joint and ankle that `limb` returns, not on `foot`, so the pieces stay
 * joined wherever the ankle ends up. In both leg places y runs along the bone.
 */
const leg = (m: Model, c: Clothes, top: Vec, foot: Vec, knee: Vec, toe: Vec) => {
  const [joint, ankle] = limb(top, foot, 40, 39, knee)
  const thigh = new Place(top).aim(add(joint, top, -1), [0, 0, 1])
  const shin = new Place(joint).aim(add(ankle, joint, -1), [0, 0, 1])
  m.add(
    c.legs,
    [
      bone(thigh, [0, 0, 0], [0, 40, 0], 10.6, 7.4),
      bone(shin, [0, 0, 0], [0, 12, 0], 7.4, 7.6),
      bone(shin, [0, 12, 0], [0, 30, 0], 7.4, 5.8),
    ],
    { melt: 2, grain: creases(thigh, 0.2, { depth: 0.5 }) },
  )
  // Here y points to the toes and z up the shin, so the sole's shapes lie at negative z. The shaft
  // starts 8 above the ankle, which is about 31 along the shin, close to where the cloth ends at
  // 30.
  const boot = new Place(ankle).aim(toe, add(joint, ankle, -1))
  m.add(
    c.boot,
    [
      ball(boot, [0, 1, -2], 5.8, 6.8, 6.4),
      ball(boot, [0, 11, -4.4], 5.6, 8.6, 4.8),
      bone(boot, [0, 0, 8], [0, 0, -3], 5.9, 5.8),
    ],
    { melt: 3 },
  )
  m.add(
    c.sole,
    [
      ball(boot, [0, 11.6, -7.2], 6, 8.6, 2.4),
      ball(boot, [0, -1, -7.2], 5.4, 6.6, 2.4),
      box(boot, [0, 5, -7.2], [4.6, 7, 2], 1.6),
    ],
    { melt: 2 },
  )
  m.add(c.belt, [ring(boot.turn(90), [0, 0, -9], 5, 1.5)])
}
/**
 * Works like `leg`, with 29 for the upper arm and 25 for the forearm. `side` is -1 or 1 and
 * mirrors the thumb and the roll of the forearm. With a gun the forearm is rolled towards straight
 * up instead, the same for either side.
 */
const arm = (m: Model, c: Clothes, top: Vec, hand: Vec, elbow: Vec, side: number, gun = 0) => {
  const [joint, wrist] = limb(top, hand, 29, 25, elbow)
  const upper = new Place(top).aim(add(joint, top, -1), [0, 0, 1])
  const lower = new Place(joint).aim(add(wrist, joint, -1), gun ? [0, 1, 0] : [side * 0.9, 0.2, 0.3])
  // The sleeve runs 8 past the elbow and the hem sits at 8.4, while the skin already starts at 6.
  // The overlap keeps a gap from opening at the edge of the cloth.
  m.add(c.shirt, [bone(upper, [0, -1, 0], [0, 29, 0], 8.2, 6.6), bone(lower, [0, 0, 0], [0, 8, 0], 6.6, 6.2)], {
    melt: 1,
    grain: creases(upper, 0.26, { depth: 0.6 }),
  })
  m.add(c.hem, [ring(lower, [0, 8.4, 0], 4.6, 2)])
  m.add(c.skin, [bone(lower, [0, 6, 0], [0, 25, 0], 4.9, 3.6)])
  const fist = lower.move(0, 25, 0).grow(1.22)
  const fingers = [-3, -1, 1, 3].map((x) => bone(fist, [x, 7.6, -0.5], [x * 0.9, 7.2, -3.6], 1.7, 1.5))
  m.add(
    c.skin,
    [
      ball(fist, [0, 4.4, 0], 4.6, 5, 3.6),
      ...fingers,
      bone(fist, [-4 * side, 3.6, -2], [-2 * side, 7.4, -4.6], 1.8, 1.5),
    ],
    { melt: 0.8 },
  )
  if (!gun) return
  const held = fist.move(0, 5, 2.4).turn(90).grow(1.35)
  pistol(m, held, {})
  if (gun < 2) return
  const mouth = held.point([0, 0.6, -17])
  // The flames shoot out the way the barrel points in the picture.
  const [x, y] = add(mouth, held.o, -1)
  // Only the barrel's direction across the picture counts; its depth is dropped. Pointing up gives
  // 0 degrees, and pointing along +x gives atan2(-1, 0), which is -90, the turn that takes up to
  // +x. `gun` is 2 here and also serves as the flame's moment.
  flame(m, new Place(mouth).turn(0, 0, (Math.atan2(-x, y) * 180) / Math.PI), 11, gun)
  m.flash = { at: mouth, power: 0.55, reach: 42 }
}
const trunk = (m: Model, c: Clothes, hips: Place, chest: Place) => {
  m.add(
    c.legs,
    [ball(hips, [0, -1, 0], 15.6, 10, 11.4), ...both((s) => ball(hips, [s * 7.6, -6, 0], 9.4, 9.4, 10.6))],
    { melt: 4 },
  )
  // The belt is 0.2 wider than the hips and the lowest part of the shirt, so it stays visible
  // where they meet. Keep it the widest of the three when changing any of them.
  m.add(c.belt, [ball(hips, [0, 7.4, 0.2], 15.8, 2.8, 11.8)])
  m.add(c.brass, [box(hips, [0, 7.4, 12], [3.2, 2.6, 1.2], 0.7)])
  // Each side returns two shapes, and `both` gives them back as one flat list of four, which is
  // why a single spread is enough below.
  const shoulders = both((s) => [
    ball(chest, [s * 18, 36, -0.6], 8.6, 8.4, 8.4),
    ball(chest, [s * 8, 29, 3.4], 11, 10, 8.6),
  ])
  m.add(
    c.shirt,
    [
      ball(chest, [0, 3, 0.4], 15.6, 10, 11.6),
      ball(chest, [0, 22, 0], 18.4, 17, 12),
      ball(chest, [0, 37, -2], 17, 7.6, 9),
      ...shoulders,
    ],
    { melt: 5, grain: creases(chest, 0.17, { depth: 0.7 }) },
  )
  m.add(c.hem, [ring(chest.move(0, 43, 0.6).turn(14), [0, 0, 0], 6.6, 2)])
  m.add(c.skin, [bone(chest, [0, 40, -0.6], [0, 52, 1.6], 6, 5.6)])
  const strap: readonly Vec[] = [
    [13, 42, -8],
    [14, 45, 0],
    [10, 40, 9],
    [2, 26, 13.6],
    [-8, 8, 13],
    [-15, -4, 6],
  ]
  // Six points make five pieces. Since the first point is sliced off, `strap[i]` is the point
  // before `b`, and each piece begins where the last one ended.
  m.add(
    c.belt,
    strap.slice(1).map((b, i) => bone(chest, strap[i] ?? b, b, 1.5)),
  )
  // The bag hangs on the hips, so it stays put when the chest bends, whereas the strap moves with
  // the chest.
  const bag = hips.move(-18, -1, -3).turn(0, -12, -6)
  m.add(c.boot, [box(bag, [0, -3, 0], [3.6, 8, 8.6], 2.6)])
  m.add(c.belt, [box(bag, [-1, 1.4, 0], [3.6, 5, 9], 2.4)])
  m.add(c.brass, [box(bag, [-4.8, -3, 0], [0.9, 1.6, 1.6], 0.5)])
}
const head = (m: Model, c: Clothes, p: Place, { shout = 0, shut }: Pose) => {
  const jaw = ball(p, [0, 1.6, 2.2], 7.4, 6.6, 7.6)
  m.add(
    c.skin,
    [
      ball(p, [0, 9.6, 0], 9.6, 10.6, 10),
      jaw,
      bone(p, [0, 6.4, 10], [0, 4.4, 11.4], 0.9, 1.5),
      ...both((s) => ball(p, [s * 9.6, 6, -0.6], 1.8, 2.8, 2)),
    ],
    { melt: 1.2 },
  )
  if (shut)
    m.add(
      c.brow,
      both((s) => bone(p, [s * 2.4, 7.4, 9.9], [s * 6.2, 7.4, 8.4], 0.7)),
    )
  else {
    // White, iris and pupil are stacked towards the viewer, or the larger one would hide the
    // smaller: their fronts lie at z 9.8, 10.2 and 10.5. The shifts of 0.2 and 0.3 aren't
    // multiplied by `s`, so both eyes look the same way instead of squinting.
    m.add(
      c.white,
      both((s) => ball(p, [s * 4.2, 7.3, 7.9], 2.3, 2.5, 1.9)),
    )
    m.add(
      c.iris,
      both((s) => ball(p, [s * 4 + 0.2, 7.3, 9.2], 1.7, 2.2, 1)),
    )
    m.add(
      c.pupil,
      both((s) => ball(p, [s * 4 + 0.3, 7.5, 9.9], 0.8, 1.2, 0.6)),
    )
    m.add(
      c.pupil,
      both((s) => bone(p, [s * 2.2, 9.6, 9.7], [s * 6.4, 9.3, 8.2], 0.55)),
    )
  }
  // Shouting pulls the inner ends down twice as far as the outer ones. At 0 they lie at 12.8 and
  // 12.2; at 1 they lie at 10.8 and 11.2, so the brows slope into a frown.
  m.add(
    c.brow,
    both((s) => bone(p, [s * 7, 12.2 - shout, 7.8], [s * 2.2, 12.8 - shout * 2, 9.5], 0.75, 0.95)),
  )
  if (shout) m.add(c.mouth, [ball(p, [0, 0.4, 9.2], 2.6, 0.8 + 1.6 * shout, 1)])
  else m.add(c.mouth, [bone(p, [-2.4, 1.1, 9.3], [0.6, 0.4, 9.7], 0.5), bone(p, [0.6, 0.4, 9.7], [3.2, 1.7, 8.8], 0.5)])
  const lock = (a: Vec, b: Vec, r: number) => bone(p, a, b, r, r * 0.35)
  const locks = [
    // a quiff swept to his left, a tuft at the crown, short at the nape
    lock([-7, 16, 6], [-10.4, 11, 7], 3.4),
    lock([-4, 18, 7], [-5.4, 14, 11.4], 3.6),
    lock([-5, 18, 5.6], [3, 22.4, 10.6], 4.4),
    lock([0, 18.6, 5], [9, 20.4, 8.6], 4.6),
    lock([4, 17.6, 7.4], [8.6, 12.6, 9.4], 3.8),
    lock([0, 18, -5], [2, 20.4, -11.6], 4),
    lock([5, 17, -4], [11, 17.6, -7], 4),
    ...both((s) => [lock([s * 9, 13, -1], [s * 9.8, 5.6, 2], 2.2), lock([s * 7.6, 10, -6.6], [s * 7.4, 0.6, -8], 3.4)]),
    lock([0, 8, -8.6], [0, -1.4, -9], 4.4),
  ]
  m.add(c.hair, [ball(p, [0, 12.8, -1.6], 10.8, 9.4, 10.8), ...locks], {
    melt: 1.6,
    cuts: [ball(p, [0, 4.4, 13], 8.8, 8.8, 8)],
  })
}
const FORWARDS: Pair = [
  [-0.25, 0, 1],
  [0.25, 0, 1],
]
const BACK: Pair = [
  [-0.6, -0.5, -0.8],
  [0.6, -0.5, -0.8],
]
/**
 * `hip`, `hands`, `feet`: places above the ground; `lean`, `bend`, `nod`: turns of hips, chest and head; `knees`,
 * `toes`, `elbows`: the directions they point in.
 */
export interface Pose {
  hip: Vec
  hands: Pair
  feet: Pair
  lean?: Vec
  bend?: Vec
  nod?: Vec
  knees?: Pair
  toes?: Pair
  elbows?: Pair
  /** 1 with a gun, 2 while it fires. */
  gun?: number
  /** How far his mouth is open, and whether his eyes are shut. */
  shout?: number
  shut?: boolean
  /** Which moment of the flames on him to draw. */
  burning?: number
  burnt?: boolean
  /** How far he is turned as he falls. */
  spin?: number
}

export const hero = (m: Model, ground: Place, pose: Pose) => {
  const {
    hip,
    lean = [0, 0, 0],
    bend = [0, 0, 0],
    nod = [0, 0, 0],
    hands,
    feet,
    knees = FORWARDS,
    toes = FORWARDS,
    elbows = BACK,
    gun,
    burning,
    burnt,
  } = pose
  const c = burnt ? CHARRED : CLOTHES
  const hips = ground.move(...hip).turn(...lean)
  // The places are nested: the chest starts from the turned hips and the head from the turned
  // chest. A change to `lean` therefore moves everything above it, and `nod` has to make up for
  // both if he is to keep looking ahead.
  const chest = hips.move(0, 11, 0).turn(...bend)
  // Turns a direction given in the ground's axes into one of the world. Taking the origin away
  // again leaves the turn without the shift.
  const way = (v: Vec) => add(ground.point(v), ground.o, -1)
  trunk(m, c, hips, chest)
  head(
    m,
    c,
    chest
      .move(0, 50, 2)
      .turn(...nod)
      .grow(1.3),
    pose,
  )
  // Hip joints and shoulders follow the body, but feet and hands are measured from the ground, so
  // the body can lean and twist while they stay where the pose puts them. Index 0 of each pair is
  // the side at negative x, his right, and only that arm gets the gun.
  both((s) => {
    const i = s > 0 ? 1 : 0
    leg(m, c, hips.point([s * 8, -3, 0]), ground.point(feet[i]), way(knees[i]), way(toes[i]))
    arm(m, c, chest.point([s * 20, 36, 0]), ground.point(hands[i]), way(elbows[i]), s, i ? 0 : gun)
  })
  // Moment 0 is a real one, used by `burn-0`, so the test must be for undefined and not for a
  // falsy value.
  if (burning === undefined) return
  const fires: readonly (readonly [place: Vec, size: number])[] = [
    [chest.point([0, 72, 0]), 24],
    [chest.point([-24, 34, 6]), 20],
    [chest.point([20, 30, 12]), 22],
    [chest.point([-3, 12, 16]), 22],
    [hips.point([-13, -14, 15]), 18],
    [hips.point([13, -24, 17]), 17],
    [hips.point([-9, -46, 16]), 13],
  ]
  // The flames rise straight up, however he bends, and look different at each moment.
  fires.forEach(([place, size], i) => {
    flame(m, new Place(place), size, 6 * burning + i)
  })
}
