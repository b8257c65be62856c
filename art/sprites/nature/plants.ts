// Trees, grass, corals: what grows.
import { type Build, type Look, look, type Model } from '../../solid/model.ts'
import type { Place, Vec } from '../../solid/place.ts'
import { ball, bone, both, box, ring, type Shape, scatter, turned } from '../../solid/shapes.ts'
import { chance } from '../materials.ts'
import { BARK, BONE, LEAVES, PETALS, plain, rough, SNOW, VIEW, WATER } from './materials.ts'

/** A branching thing from its foot: its bones and the places of its tips. */
interface Branching {
  long: number
  r: number
  /**
   * Forkings after the first bone. Depth 4 with fork 2 makes 1 + 2 + 4 + 8 + 16 = 31 bones and 16
   * tips, so the cost climbs fast.
   */
  depth?: number
  fork?: number
  spread?: number
  seed?: number
  keep?: number
}
export const branching = (
  foot: Place,
  { long, r, depth = 4, fork = 2, spread = 56, seed = 1, keep = 0.74 }: Branching,
) => {
  const bones: Shape[] = []
  const tips: Place[] = []
  // Draws one bone, then calls itself from that bone's end until left reaches 0, where the end is
  // kept as a tip. Depth therefore has to be a whole number, 0 or more.
  const grow = (p: Place, l: number, thick: number, left: number, id: number) => {
    bones.push(bone(p, [0, 0, 0], [0, l, 0], thick, thick * 0.72))
    const end = p.move(0, l, 0)
    if (!left) {
      tips.push(end)
      return
    }
    for (let i = 0; i < fork; i++) {
      // Spreads the children evenly from -0.5 to 0.5; a single child gets 0, which also avoids
      // dividing by fork - 1 = 0.
      const side = fork > 1 ? i / (fork - 1) - 0.5 : 0
      // The jitter is drawn from the parent's id, so siblings share one tilt and one length and
      // differ by side alone. The id passed down gives children numbers of their own: with fork 2,
      // id 1 leads to 3 and 4, and 3 to 7 and 8.
      grow(
        end.turn(40 * (chance(id, seed) - 0.5), 0, -side * spread + 26 * (chance(id + 5, seed) - 0.5)),
        l * (keep - 0.1 + 0.2 * chance(id, seed + 2)),
        thick * 0.7,
        left - 1,
        id * fork + i + 1,
      )
    }
  }
  grow(foot, long, r, depth, 1)
  return { bones, tips }
}
export const roots = (p: Place, r: number) =>
  (
    [
      [-1.7, 0.6],
      [1.6, 0.5],
      [0.3, 1.6],
      [-0.6, -1.4],
    ] as const
  ).map(([x, z]) => bone(p, [0, r * 0.5, 0], [x * r, 1, z * r], r * 0.55, r * 0.16))

interface Tree {
  high: number
  r: number
  crowns: readonly Crown[]
  leaves?: Look
  bark?: Look
  flat?: number
  hang?: Look
}
/** Where a ball of leaves lies, and its radius. */
export type Crown = readonly [x: number, y: number, z: number, r: number]

/** Balls of leaves on a trunk that forks at `high`. */
export const tree =
  ({ high, r, crowns, leaves = LEAVES, bark = BARK, flat = 0.82, hang }: Tree): Build =>
  (m) => {
    // Limbs go to the first five crowns, so the order of the list matters. A limb stops short of
    // the crown's centre: for a crown at x 30, y 80 it ends at x 24, y 76.
    const limbs = crowns
      .slice(0, 5)
      .map(([x, y, z]) => bone(VIEW, [0, high * 0.8, 0], [x * 0.8, y - 4, z * 0.8], r * 0.55, r * 0.25))
    m.add(bark, [bone(VIEW, [0, 4, 0], [0, high, 0], r, r * 0.7), ...limbs, ...roots(VIEW, r)], { melt: r * 0.4 })
    const grain = (x: number, y: number, z: number) => 5 * scatter(x / 9, y / 7, z / 9) - 2.6
    for (const [x, y, z, s] of crowns) m.add(leaves, [ball(VIEW, [x, y, z], s, s * flat, s)], { grain })
    // Strands hang at fixed places, x -50 to 50 with tops from about y 92, whatever high and
    // crowns say; a tree that uses them needs leaves up there.
    if (hang)
      for (let i = 0; i < 11; i++)
        m.add(hang, [
          bone(VIEW, [-50 + i * 10, 92 + 8 * chance(i, 3), 16], [-50 + i * 10, 52 + 24 * chance(i, 1), 18], 3, 0.8),
        ])
  }
export const conifer =
  ({ tiers, wide, skin, snow }: { tiers: number; wide: number; skin: Look; snow?: boolean }): Build =>
  (m) => {
    m.add(BARK, [bone(VIEW, [0, 0, 0], [0, 40, 0], 7, 5)])
    for (let i = 0; i < tiers; i++) {
      const k = 1 - i / tiers
      const y = 20 + i * 24
      // Eleven boughs 33 degrees apart nearly close the circle, and the 17 degrees per tier keep
      // one tier's boughs from standing right above the last one's.
      const boughs = Array.from({ length: 11 }, (_, j) =>
        bone(
          VIEW.move(0, y, 0).turn(0, j * 33 + i * 17, 0),
          [4, 26, 0],
          [wide * (0.5 + 0.6 * k) * (0.85 + 0.2 * chance(j, i)), 0, 0],
          10 * k + 4,
          2,
        ),
      )
      m.add(skin, boughs, { melt: 3, grain: rough(4, 6) })
      // Snow lies on the odd boughs. The filter renumbers them, so the angle is rebuilt from the
      // new j: bough 3 becomes 1, and 1 * 66 + 33 = 99 = 3 * 33. Change the 33 above and these
      // numbers must follow.
      if (snow)
        m.add(
          SNOW,
          boughs
            .filter((_, j) => j % 2)
            .map((_, j) =>
              bone(
                VIEW.move(0, y + 7, 0).turn(0, j * 66 + 33 + i * 17, 0),
                [6, 24, 0],
                [wide * (0.4 + 0.46 * k), 5, 0],
                6 * k + 3,
                2.4,
              ),
            ),
          { melt: 3 },
        )
    }
  }
interface Blades {
  lean?: number
  r?: number
  seed?: number
  tip?: Tip
}
/** What grows at the end of a stalk, by its number. */
type Tip = (model: Model, place: Place, i: number) => void

/** Blades or stalks from one foot. */
export const blades =
  (skin: Look, n: number, high: number, wide: number, { lean = 0.5, r = 2, tip, seed = 1 }: Blades = {}): Build =>
  (m) => {
    for (let i = 0; i < n; i++) {
      // Runs from -wide / 2 to wide / 2, so n has to be 2 or more. Feet stand at half of x and
      // bend carries the tops outwards: with wide 40, lean 0.5 and no jitter, the first blade has
      // its foot at -10, its knee at -14 and its top at -20.
      const x = (i / (n - 1) - 0.5) * wide
      const tall = high * (0.6 + 0.4 * chance(i, seed))
      const bend = x * lean + 10 * (chance(i, seed + 1) - 0.5)
      const z = 14 * (chance(i, seed + 2) - 0.5)
      m.add(
        skin,
        [
          bone(VIEW, [x * 0.5, 0, z], [x * 0.5 + bend * 0.4, tall * 0.6, z], r * 1.2, r),
          bone(VIEW, [x * 0.5 + bend * 0.4, tall * 0.6, z], [x * 0.5 + bend, tall, z], r, r * 0.3),
        ],
        { melt: 1 },
      )
      // The tip gets the blade's end as a point in VIEW's own directions, not along the bend;
      // bloom adds its own tilt.
      if (tip) tip(m, VIEW.move(x * 0.5 + bend, tall, z), i)
    }
  }
export const bloom =
  (size: number, skins: readonly Look[] = PETALS): Tip =>
  (m, p, i) => {
    const q = p.turn(50 + 20 * chance(i, 7), 0, 0)
    // Colours repeat by stalk number, so with the six PETALS stalk 7 takes the second. An empty
    // list makes the remainder NaN and the lookup undefined, and BONE steps in.
    m.add(
      skins[i % skins.length] ?? BONE,
      [0, 72, 144, 216, 288].map((a) => ball(q.turn(0, a, 0), [size * 0.6, 0, 0], size * 0.55, size * 0.2, size * 0.4)),
      { melt: 1 },
    )
    m.add(plain('yellow', 1), [ball(q, [0, size * 0.16, 0], size * 0.32)])
  }
export const bush =
  (skin: Look, { dots, thorns, cap }: { dots?: Look; thorns?: Look; cap?: Look } = {}): Build =>
  (m) => {
    const grain = (x: number, y: number, z: number) => 5 * scatter(x / 8, y / 6, z / 8) - 2.6
    for (const [x, y, z, r] of [
      [-24, 20, 0, 21],
      [22, 20, 2, 22],
      [0, 32, -6, 25],
      [-8, 17, 14, 17],
      [14, 14, 16, 15],
    ] as const)
      m.add(skin, [ball(VIEW, [x, y, z], r, r * 0.84, r)], { grain })
    for (let i = 0; i < 16; i++) {
      // Steps of 2.4 radians with a radius growing by the square root spread sixteen points evenly
      // over a disc without lining them up. Points further out lie further back, to follow the
      // round front: i 0 has z 25, i 4 has far 17 and z 18.2.
      const a = i * 2.4
      const far = 34 * Math.sqrt(i / 16)
      const x = far * Math.cos(a)
      const y = 30 + far * 0.55 * Math.sin(a)
      const z = 25 - far * 0.4
      if (dots) m.add(dots, [ball(VIEW, [x, y, z + 4], 3.6)])
      if (thorns) m.add(thorns, [bone(VIEW, [x * 0.8, y, z], [x * 1.4, y * 1.3, z + 5], 1.8, 0.4)])
    }
    // Caps share x and z with the first three leaf balls above, so the two lists have to move
    // together.
    if (cap)
      m.add(
        cap,
        (
          [
            [-24, 36, 0, 16],
            [22, 36, 2, 16],
            [0, 52, -6, 19],
          ] as const
        ).map(([x, y, z, r]) => ball(VIEW, [x, y, z], r, r * 0.34, r)),
        { melt: 4 },
      )
  }
export const bare =
  (skin: Look, rooted: boolean, branches: Branching): Build =>
  (m) =>
    m.add(skin, [...branching(VIEW, branches).bones, ...(rooted ? roots(VIEW, branches.r) : [])], {
      melt: branches.r * 0.3,
    })
export const log =
  ({ skin = BARK, moss, wet, cap }: { skin?: Look; moss?: Look; wet?: boolean; cap?: Look }): Build =>
  (m) => {
    const p = VIEW.turn(10, -18, 0).move(0, 15, 0)
    m.add(skin, [bone(p, [-54, 0, 0], [50, 0, 0], 15, 13.4), bone(p, [16, 8, 0], [28, 28, 0], 5, 3)], {
      melt: 4,
      cuts: [bone(p, [58, 0, 0], [80, 0, 0], 10), box(p, [72, 0, 0], [12, 30, 30])],
    })
    m.add(plain('sand', 0.4), [ball(p, [58, 0, 0], 3, 11, 11)])
    if (moss)
      m.add(
        moss,
        (
          [
            [-36, 13, 4, 16],
            [-8, 13, 6, 11],
            [34, 12, 2, 12],
          ] as const
        ).map(([x, y, z, r]) => ball(p, [x, y, z], r, 4, 9)),
        { melt: 3 },
      )
    if (cap) m.add(cap, [bone(p, [-46, 13, 0], [40, 12, 0], 7, 6)])
    if (wet) m.add(WATER, [ball(VIEW.turn(12), [0, 0, 0], 74, 6, 26)])
  }
export const stump = (skin: Look, cap: Look) => (m: Model) => {
  m.add(
    skin,
    [
      turned(
        VIEW.turn(8),
        [
          [24, 0],
          [19, 14],
          [18, 34],
        ],
        1.5,
      ),
      ...roots(VIEW, 19),
    ],
    { melt: 5 },
  )
  m.add(cap, [ball(VIEW.turn(8), [0, 35, 0], 16, 3, 16)])
  // The cap's surface at radius 9 lies near 35 + 2.5 = 37.5 and the ring tops out at 37.6, so a
  // slightly lower ring would vanish.
  m.add(skin, [ring(VIEW.turn(8), [0, 36.6, 0], 9, 1)])
}
/** How a coral grows. */
export type CoralKind = 'branch' | 'fan' | 'tube' | 'brain'

export const coral = (ramp: string, kind: CoralKind, seed: number) => (m: Model) => {
  const skin = look(ramp, { gloss: 0.3, tone: 0.2, mark: (x, y, z) => 0.7 - 1.4 * scatter(x / 4, y / 4, z / 4) })
  if (kind === 'branch') {
    const { bones, tips } = branching(VIEW, { long: 26, r: 7, depth: 3, fork: 3, spread: 90, seed })
    m.add(skin, bones, { melt: 2.4 })
    m.add(
      plain('white', 0.4),
      tips.map((p) => ball(p, [0, 0, 0], 2.8)),
    )
  } else if (kind === 'fan')
    m.add(skin, branching(VIEW, { long: 20, r: 5, depth: 5, spread: 52, seed, keep: 0.82 }).bones, { melt: 1.4 })
  else if (kind === 'tube') {
    for (let i = 0; i < 7; i++) {
      const p = VIEW.move((i - 3) * 11, 0, 12 * (chance(i, seed) - 0.5)).turn(0, 0, (3 - i) * 6)
      const high = 26 + 44 * chance(i, seed + 1)
      m.add(
        skin,
        [
          turned(
            p,
            [
              [6, 0],
              [7, high],
              [9, high + 7],
            ],
            1,
          ),
        ],
        { cuts: [bone(p, [0, high + 4, 0], [0, high + 16, 0], 6)] },
      )
    }
  } else
    m.add(
      skin,
      (
        [
          [0, 20, 0, 30],
          [-22, 12, 8, 18],
          [24, 12, 6, 17],
        ] as const
      ).map(([x, y, z, r]) => ball(VIEW, [x, y, z], r, r * 0.8, r)),
      {
        melt: 3,
        grain: (x: number, y: number, z: number) =>
          1.8 * Math.sin(0.5 * x + 2 * Math.sin(0.3 * y + seed)) * Math.sin(0.4 * z + y * 0.3),
      },
    )
}
export const weed = (ramp: string, n: number, high: number, seed: number) => (m: Model) => {
  // ribbons that sway
  for (let i = 0; i < n; i++) {
    const x = (i - (n - 1) / 2) * 10
    const tall = high * (0.65 + 0.35 * chance(i, seed))
    // Centre line of a ribbon, t running from 0 at the foot to 1 at the tip; seed and i shift the
    // waves so that neighbours do not sway alike.
    const at = (t: number): Vec => [x + 7 * Math.sin(t * 5 + seed + i), t * tall, 5 * Math.cos(t * 4 + i)]
    const steps = [0, 0.17, 0.34, 0.5, 0.67, 0.84, 1]
    m.add(
      plain(ramp, (i % 3) * 0.6 - 0.4),
      steps.slice(1).map((t, j) => bone(VIEW, at(steps[j] ?? 0), at(t), 5.4 - j * 0.6, 4.8 - j * 0.7)),
      { melt: 1.6 },
    )
  }
}
export const fern = (m: Model) => {
  for (let i = 0; i < 9; i++) {
    const p = VIEW.turn(0, i * 40 + 10, 0)
    const at = (t: number): Vec => [62 * t, 60 * Math.sin(t * 2.5) + 4, 0]
    const steps = Array.from({ length: 8 }, (_, j) => j / 7)
    // Leaflets sit at the six inner steps and shrink towards the tip, from about 14 at t 1/7 to 4
    // at t 6/7.
    m.add(
      plain('green', (i % 3) * 0.5 - 0.6),
      [
        ...steps.slice(1).map((t, j) => bone(p, at(steps[j] ?? 0), at(t), 1.8, 1.4)),
        ...steps
          .slice(1, 7)
          .flatMap((t) => both((s) => bone(p, at(t), [at(t)[0] + 6, at(t)[1] - 3, s * 15 * (1.1 - t)], 2.6, 0.8))),
      ],
      { melt: 0.8 },
    )
  }
}
