// Plants as brush strokes: each kind grows a few patterns one metre high, which are then set out by the thousand.

import type { Vec } from '../solid/place.ts'
import { clamp, mix, seeded } from './noise.ts'

/**
 * Brings a vector to length 1. A vector of length 0 stays 0 instead of becoming NaN.
 */
const unit = (x: number, y: number, z: number): Vec => {
  const l = 1 / (Math.hypot(x, y, z) || 1)
  return [x * l, y * l, z * l]
}

/** Collects the strokes of one pattern. */
export type Pattern = ReturnType<typeof pattern>
/**
 * A piece of wood from a to b, with radius ra at a and rb at b.
 */
type Twig = readonly [...a: Vec, ...b: Vec, ra: number, rb: number]
/** A leaf: from a to b, its width, the way it faces, and how much sky it sees. */
type Leaf = [...a: Vec, ...b: Vec, width: number, ...facing: Vec, open: number]

function pattern(seed: string) {
  // One seeded source feeds the whole plant, so the order of the calls is part of its shape: one
  // extra r() changes all that grows after it.
  const r = seeded(seed)
  const bark: Twig[] = []
  const leaves: Leaf[] = []
  const twig = (a: Vec, b: Vec, ra: number, rb: number) => bark.push([...a, ...b, ra, rb])
  /** A leaf from a along d; `open` is how much sky it sees, `facing` which way that part of the crown faces. */
  const leaf = (a: Vec, d: Vec, width: number, facing: Vec, open: number) =>
    leaves.push([...a, a[0] + d[0], a[1] + d[1], a[2] + d[2], width, ...facing, open])
  /** A round mass of foliage. */
  const puff = (c: Vec, rx: number, ry: number, count: number, size: number) => {
    for (let i = 0; i < count; i++) {
      // An even height and an even angle spread the points evenly over a sphere, without crowding
      // at the poles.
      const u = r() * 2 - 1
      const a = r() * 6.283
      const s = Math.sqrt(1 - u * u)
      const n: Vec = [s * Math.cos(a), u, s * Math.sin(a)]
      // Leaves sit between 0.75 and 1.05 of the radius, so the mass is a shell with an empty
      // middle.
      const depth = 0.75 + 0.3 * r()
      const at: Vec = [c[0] + n[0] * rx * depth, c[1] + n[1] * ry * depth, c[2] + n[2] * rx * depth]
      const l = size * (0.6 + 0.8 * r())
      // Leaves tend to hang, as the fall runs from -0.6 to 0.4 of their length. They face outwards
      // and a little up. The sky they see runs from 1 on the outside at the top down to the floor
      // of 0.12 deep inside at the bottom.
      leaf(
        at,
        [(r() - 0.5) * l * 2, (r() - 0.6) * l, (r() - 0.5) * l * 2],
        l * 0.42,
        unit(n[0] + (r() - 0.5) * 0.7, n[1] + 0.25 + (r() - 0.5) * 0.7, n[2] + (r() - 0.5) * 0.7),
        clamp(0.55 + 0.45 * u - (1.05 - depth) * 0.9, 0.12, 1),
      )
    }
  }
  return { r, bark, leaves, twig, leaf, puff }
}

function branches(
  p: Pattern,
  from: Vec,
  dir: Vec,
  length: number,
  radius: number,
  depth: number,
  ends: Vec[],
  spread = 0.55,
  lift = 0.12,
) {
  const { r } = p
  // `lift` is added again at each fork, so a higher value turns the outer boughs more and more
  // upwards.
  const bend = unit(dir[0] + (r() - 0.5) * 0.3, dir[1] + lift, dir[2] + (r() - 0.5) * 0.3)
  const to: Vec = [from[0] + bend[0] * length, from[1] + bend[1] * length, from[2] + bend[2] * length]
  p.twig(from, to, radius, radius * 0.68)
  // The last twigs are not forked but leave their tips in `ends`, where the caller hangs its
  // foliage. Depth 3 gives 8 to 27 tips.
  if (!depth) return ends.push(to)
  const forks = r() < 0.35 ? 3 : 2
  const turn = r() * 6.283
  for (let i = 0; i < forks; i++) {
    // The forks share the circle evenly, each turned by up to 0.8 radians, so they do not lie on
    // top of each other.
    const a = turn + (i / forks) * 6.283 + r() * 0.8
    branches(
      p,
      to,
      unit(
        bend[0] + Math.cos(a) * spread * (0.7 + 0.6 * r()),
        bend[1] * 0.9,
        bend[2] + Math.sin(a) * spread * (0.7 + 0.6 * r()),
      ),
      length * (0.66 + 0.2 * r()),
      radius * 0.62,
      depth - 1,
      ends,
      spread,
      lift,
    )
  }
}

/** How a plant is shaped; each kind uses what concerns it. */
export interface Growth {
  /**
   * How far the boughs of a spruce reach near the foot, before chance is added.
   */
  width?: number
  /**
   * How far the tip of a bough sinks, as a share of the bough's length.
   */
  droop?: number
  /**
   * The height at which the boughs of a spruce begin.
   */
  from?: number
  /**
   * For a spruce the radius of the trunk, but for a leafy tree the length of the trunk up to the
   * first fork.
   */
  trunk?: number
  spread?: number
  puffs?: number
  /**
   * Height of a mass of foliage divided by its width.
   */
  flat?: number
  /**
   * Leaves in each mass; with up to 27 masses at depth 3 this number decides how heavy the pattern
   * gets.
   */
  count?: number
  /**
   * How many times the branches of a leafy tree fork. Each step multiplies the masses of leaves by
   * 2 or 3.
   */
  depth?: number
  leafSize?: number
  girth?: number
  stem?: number
  /**
   * How far the head of a palm ends up beside its foot, times a chance of 0.4 to 1.4.
   */
  lean?: number
  fronds?: number
  long?: number
  blade?: number
}

/**
 * Each kind writes its strokes into the pattern, with the foot near the origin and y upwards. Its
 * key is also part of the seed in `grow`, so a new name gives the plant a new shape.
 */
const kinds = {
  /** Spruce: rings of drooping boughs, narrower to the top. */
  spruce(p: Pattern, { width = 0.17, droop = 0.35, from = 0.07, trunk = 0.013 }: Growth = {}) {
    const { r, twig, leaf } = p
    twig([0, 0, 0], [0, 0.97, 0], trunk, 0.002)
    // Thick trunks get seven roots. `k` is itself the angle in radians, and 0 to 6 goes nearly
    // once around. The default trunk of 0.013 has none.
    if (trunk > 0.02)
      for (let k = 0; k < 7; k++)
        twig([Math.cos(k) * trunk * 1.6, -0.01, Math.sin(k) * trunk * 1.6], [0, 0.08, 0], trunk * 0.5, trunk * 0.6)
    for (let y = from; y < 0.99; y += 0.015 + 0.009 * r()) {
      // At half height and medium chance the default spruce reaches about 0.092; the last 0.005
      // keeps a tuft at the very top.
      const reach = width * (1 - y) ** 0.85 * (0.62 + 0.6 * r()) + 0.005
      const boughs = 6 + Math.floor(5 * (1 - y))
      const turn = r() * 6.283
      for (let b = 0; b < boughs; b++) {
        const a = turn + (b / boughs) * 6.283 + r() * 0.5
        const long = reach * (0.6 + 0.6 * r())
        const dx = Math.cos(a)
        const dz = Math.sin(a)
        // About one leaf for each 0.011 of the bough, so long boughs are as dense as short ones,
        // but never fewer than two.
        const parts = Math.max(2, Math.ceil(long / 0.011))
        for (let k = 0; k < parts; k++) {
          const t = (k + 0.6) / parts
          const side = (r() - 0.5) * 0.05 * t
          // The square of t bends the bough: it leaves the trunk level and sinks faster towards
          // the tip.
          const at: Vec = [dx * long * t - dz * side, y - droop * long * t * t, dz * long * t + dx * side]
          const size = 0.011 + 0.006 * (1 - y)
          leaf(
            at,
            [dx * size + (r() - 0.5) * 0.01, -size * (0.5 + 0.6 * r()), dz * size + (r() - 0.5) * 0.01],
            size * 0.3,
            unit(dx * 0.8, 0.45 + 0.4 * r(), dz * 0.8),
            0.22 + 0.78 * t * (0.55 + 0.45 * r()),
          )
        }
      }
    }
  },
  /** Broad-leaved tree: a forked trunk under a crown of several masses. */
  leafy(
    p: Pattern,
    {
      trunk = 0.24,
      spread = 0.6,
      puffs = 0.15,
      flat = 0.8,
      count = 700,
      depth = 3,
      leafSize = 0.018,
      girth = 0.026,
    }: Growth = {},
  ) {
    const ends: Vec[] = []
    branches(p, [0, 0, 0], [0, 1, 0], trunk, girth, depth, ends, spread)
    // Heights of the highest and lowest tips, used below to shade the masses.
    const top = ends.reduce((m, e) => Math.max(m, e[1]), 0)
    const low = ends.reduce((m, e) => Math.min(m, e[1]), 1)
    for (const e of ends) {
      const s = puffs * (0.75 + 0.5 * p.r())
      // Leaves from this index on belong to the mass that is grown next.
      const before = p.leaves.length
      p.puff(e, s, s * flat, count, leafSize)
      // The lowest mass keeps 55 per cent of its light and the highest nearly all. The 1e-3
      // prevents a division by zero when all tips are equally high.
      const share = 0.55 + 0.45 * ((e[1] - low) / (top - low + 1e-3))
      // Index 10 is `open`. The slice copies the list but not the leaves in it, so the change
      // reaches the pattern.
      for (const leaf of p.leaves.slice(before)) leaf[10] *= share
    }
  },
  /** Umbrella thorn: a wide flat roof on a few long arms. */
  acacia(p: Pattern) {
    const { r, twig, puff } = p
    const fork: Vec = [0.05, 0.3, 0]
    twig([0, 0, 0], [0.015, 0.16, 0], 0.03, 0.024)
    twig([0.015, 0.16, 0], fork, 0.024, 0.021)
    const arms = 6
    for (let i = 0; i < arms; i++) {
      const a = (i / arms) * 6.283 + r() * 0.7
      const far = 0.2 + 0.26 * r()
      const tip: Vec = [Math.cos(a) * far, 0.78 + 0.12 * r(), Math.sin(a) * far]
      let last: Vec = fork
      for (let k = 1; k <= 5; k++) {
        const t = k / 5
        // The two powers shape the arm: after a fifth of the way it has risen 28 per cent but gone
        // out just 9, so it climbs first and spreads later.
        const next: Vec = [
          mix(fork[0], tip[0], t ** 1.5) + (r() - 0.5) * 0.025,
          mix(fork[1], tip[1], t ** 0.8),
          mix(fork[2], tip[2], t ** 1.5),
        ]
        // Each piece begins with the radius at which the last one ended, from 0.017 down to 0.006.
        twig(last, next, 0.017 - 0.011 * (t - 0.2), 0.017 - 0.011 * t)
        last = next
      }
      for (let clump = 0; clump < 3; clump++)
        puff(
          [tip[0] + (r() - 0.5) * 0.26, tip[1] + 0.02 + 0.07 * r(), tip[2] + (r() - 0.5) * 0.26],
          0.16,
          0.04,
          620,
          0.0105,
        )
    }
    // Closes the roof over the middle, which the clumps at the tips can leave open.
    puff([0, 0.92, 0], 0.26, 0.045, 1100, 0.0105)
  },
  /** Palm: a leaning stem, a head of arching fronds. With a short stem and a broad `blade` it is a fern. */
  palm(p: Pattern, { stem = 0.72, lean = 0.16, fronds = 17, long = 0.36, blade = 0.0052 }: Growth = {}) {
    const { r, twig, leaf } = p
    let last: Vec = [0, 0, 0]
    const a0 = r() * 6.283
    const tilt = lean * (0.4 + r())
    for (let i = 1; i <= 9; i++) {
      const t = i / 9
      // The sideways part grows with the square of t, so the stem starts upright and leans further
      // as it rises.
      const next: Vec = [Math.cos(a0) * tilt * t * t, stem * t, Math.sin(a0) * tilt * t * t]
      // The first piece is 0.008 thicker at the ground, which gives the stem a foot.
      twig(last, next, 0.019 - 0.007 * t + (i === 1 ? 0.008 : 0), 0.0185 - 0.007 * t)
      last = next
    }
    for (let f = 0; f < fronds; f++) {
      // 2.4 radians is close to the golden angle, so fronds that follow each other spread around
      // the stem without forming rows.
      const a = f * 2.4 + r() * 0.3
      // From 0.9 for the first frond to about -0.28 for the last of 17: the early ones rise, the
      // late ones hang.
      const rise = 0.9 - 1.25 * (f / fronds)
      let at: Vec = last
      let up = rise
      const parts = 13
      const step = (long * (0.8 + 0.35 * r())) / parts
      for (let k = 0; k < parts; k++) {
        const d = unit(Math.cos(a), up, Math.sin(a))
        const to: Vec = [at[0] + d[0] * step, at[1] + d[1] * step, at[2] + d[2] * step]
        leaf(at, [to[0] - at[0], to[1] - at[1], to[2] - at[2]], 0.0035, unit(d[0] * 0.3, 1, d[2] * 0.3), 0.8)
        // Leaflets are short at the stem, longest in the middle at about 0.087, and short again at
        // the tip.
        const wide = 0.075 * Math.sin(((k + 1.4) / (parts + 1.4)) * 3.0) + 0.012
        for (const side of [-1, 1])
          leaf(
            at,
            [-d[2] * side * wide + d[0] * 0.03, -wide * 0.55, d[0] * side * wide + d[2] * 0.03],
            blade,
            unit(-d[2] * side * 0.5, 0.9, d[0] * side * 0.5),
            0.45 + 0.5 * (k / parts),
          )
        at = to
        // Each part of the frond points lower than the one before, which makes the arch.
        up -= 0.17
      }
    }
  },
  /** Mangrove: a low crown on a cage of arching roots. */
  mangrove(p: Pattern) {
    const { r, twig } = p
    const ends: Vec[] = []
    for (let i = 0; i < 15; i++) {
      const a = (i / 15) * 6.283 + r() * 0.4
      const far = 0.1 + 0.17 * r()
      let last: Vec = [Math.cos(a) * 0.012, 0.2 + 0.16 * r(), Math.sin(a) * 0.012]
      const from = last[1]
      for (let k = 1; k <= 5; k++) {
        const t = k / 5
        // 1.57 is a quarter turn: the root leaves the trunk quickly and comes down steeply at its
        // full reach, ending 0.05 below the ground.
        const next: Vec = [
          Math.cos(a) * far * Math.sin(t * 1.57),
          from * (1 - t * t) - 0.05 * t,
          Math.sin(a) * far * Math.sin(t * 1.57),
        ]
        twig(last, next, 0.008, 0.007)
        last = next
      }
    }
    branches(p, [0, 0.18, 0], [0.1 * (r() - 0.5), 1, 0], 0.2, 0.02, 3, ends, 0.75)
    for (const e of ends) p.puff(e, 0.14, 0.1, 330, 0.024)
  },
  /** Swamp cypress: a trunk with a wide foot, few boughs, beards of moss. */
  cypress(p: Pattern) {
    const { r, twig, leaf, puff } = p
    for (let k = 0; k < 7; k++)
      twig([Math.cos(k * 0.9) * 0.05, -0.02, Math.sin(k * 0.9) * 0.05], [0, 0.16, 0], 0.018, 0.012)
    let last: Vec = [0, 0.1, 0]
    for (let k = 1; k <= 6; k++) {
      const next: Vec = [(r() - 0.5) * 0.03, 0.1 + 0.13 * k, (r() - 0.5) * 0.03]
      twig(last, next, 0.026 - 0.003 * k, 0.023 - 0.003 * k)
      last = next
    }
    for (let b = 0; b < 15; b++) {
      const a = b * 2.4 + r()
      const y = 0.42 + 0.5 * (b / 15)
      // Boughs get shorter upwards: the factor falls from 1.15 to about 0.41 before chance.
      const long = 0.24 * (1.15 - b / 19) * (0.7 + 0.5 * r())
      const tip: Vec = [Math.cos(a) * long, y + 0.07 * r(), Math.sin(a) * long]
      twig([0, y - 0.03, 0], tip, 0.008, 0.003)
      puff([tip[0], tip[1] + 0.02, tip[2]], 0.085, 0.035, 170, 0.015)
      for (let k = 0; k < 26; k++) {
        const t = 0.25 + 0.75 * r()
        // The same line as the bough, so each strand of moss hangs from the wood and not beside
        // it.
        const from: Vec = [tip[0] * t, mix(y - 0.03, tip[1], t), tip[2] * t]
        leaf(
          from,
          [(r() - 0.5) * 0.012, -0.03 - 0.09 * r(), (r() - 0.5) * 0.012],
          0.0035,
          unit(Math.cos(a), 0.3, Math.sin(a)),
          0.6,
        )
      }
    }
  },
  /** Kelp: a long stem that sways, with a blade at every joint. */
  kelp(p: Pattern) {
    const { r, twig, leaf } = p
    for (let s = 0; s < 4; s++) {
      const a0 = r() * 6.283
      let last: Vec = [(r() - 0.5) * 0.06, 0, (r() - 0.5) * 0.06]
      const tall = 0.65 + 0.4 * r()
      for (let k = 1; k <= 46; k++) {
        const t = (k / 46) * tall
        // The 0.001 is added at each joint, so on top of its waves the stem drifts 0.046 to one
        // side.
        const next: Vec = [last[0] + Math.sin(t * 7 + a0) * 0.0028 + 0.001, t, last[2] + Math.cos(t * 6 + a0) * 0.0025]
        twig(last, next, 0.0022, 0.0022)
        const a = k * 2.4 + a0
        const d: Vec = [Math.cos(a) * 0.045, 0.012 + 0.02 * r(), Math.sin(a) * 0.045]
        leaf(next, d, 0.0058, unit(d[0] * 9, 0.5, d[2] * 9), 0.9)
        // The second half of the blade starts where the first ends and tips downwards, so the
        // blade is bent.
        leaf(
          [next[0] + d[0], next[1] + d[1], next[2] + d[2]],
          [d[0] * 0.7, -0.012, d[2] * 0.7],
          0.0036,
          unit(d[0] * 9, 0.5, d[2] * 9),
          0.9,
        )
        last = next
      }
    }
  },
  /** A bare tree that died standing. */
  dead(p: Pattern) {
    const ends: Vec[] = []
    // The tips in `ends` are not used here, so the pattern has bark but no leaves.
    branches(p, [0, 0, 0], [0, 1, 0], 0.27, 0.03, 5, ends, 0.6, 0.05)
  },
  /** Cactus: a ribbed column with arms that turn upwards. */
  cactus(p: Pattern) {
    const { r, twig } = p
    twig([0, 0, 0], [0, 0.5, 0], 0.042, 0.05)
    twig([0, 0.5, 0], [0, 0.96, 0], 0.05, 0.036)
    for (let i = 0; i < 4; i++) {
      const a = i * 1.9 + r()
      const y = 0.34 + 0.22 * r()
      const far = 0.13 + 0.05 * r()
      const elbow: Vec = [Math.cos(a) * far, y + 0.05, Math.sin(a) * far]
      // The arm goes outwards to the elbow first; the next twig takes it up from there.
      twig([0, y, 0], elbow, 0.03, 0.032)
      twig(elbow, [elbow[0] * 1.08, y + 0.2 + 0.2 * r(), elbow[2] * 1.08], 0.034, 0.027)
    }
  },
  /** A bush that begins at the ground. */
  bush(p: Pattern, { leafSize = 0.06 }: Growth = {}) {
    for (let i = 0; i < 6; i++)
      p.puff([(p.r() - 0.5) * 0.8, 0.35 + 0.25 * p.r(), (p.r() - 0.5) * 0.8], 0.38, 0.36, 260, leafSize)
  },
}

export type PlantKind = keyof typeof kinds

/**
 * Four patterns of a kind. Their leaves are in random order, so a distant tree can be drawn with just the first few.
 */
export function grow(kind: PlantKind, options: Growth = {}): readonly [Pattern, Pattern, Pattern, Pattern] {
  // The seed is the kind and the number alone: the same call gives the same plants again, and the
  // options are not part of it.
  const one = (i: number) => {
    const p = pattern(`${kind}${i}`)
    kinds[kind](p, options)
    // An even shuffle from the back. Unshuffled, the first leaves would all come from the part
    // that was grown first, and a tree drawn with a few of them would look half bare.
    for (let k = p.leaves.length - 1; k > 0; k--) {
      const j = Math.floor(p.r() * (k + 1))
      const a = p.leaves[k]
      const b = p.leaves[j]
      if (a && b) [p.leaves[k], p.leaves[j]] = [b, a]
    }
    return p
  }
  return [one(0), one(1), one(2), one(3)]
}
