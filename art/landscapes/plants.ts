// Sets plants on the land: single ones, woods, grass.
import { type Growth, grow, type Pattern, type PlantKind } from './growth.ts'
import { mix, seeded } from './noise.ts'
import { CHANNELS, type Light, lightOf, type Pen, type Share } from './scene.ts'

/**
 * Stands in when a colour pick finds nothing, as with an empty `leaf` list. It is shared, so it
 * must only be read.
 */
const WHITE: Light = [1, 1, 1]

/** Sets one plant of `size` metres on the land. */
function plant(
  pen: Pen,
  pattern: Pattern,
  x: number,
  y: number,
  z: number,
  size: number,
  turn: number,
  leafCol: Readonly<Light>,
  barkCol: Readonly<Light>,
  frost = 0,
) {
  // Height on the picture in fine pixels. It decides whether bark is drawn at all and how many
  // leaves are.
  const tall = size * pen.scale(z)
  // Turning about the upright axis and scaling are folded into `c` and `s`, so `X` and `Z` take
  // pattern units straight to metres. Height is not turned and needs only `size`.
  const c = Math.cos(turn) * size
  const s = Math.sin(turn) * size
  const X = (a: number, b: number) => x + a * c - b * s
  const Z = (a: number, b: number) => z + a * s + b * c
  if (tall > 9)
    for (const b of pattern.bark)
      pen.stroke(
        X(b[0], b[2]),
        y + b[1] * size,
        Z(b[0], b[2]),
        X(b[3], b[5]),
        y + b[4] * size,
        Z(b[3], b[5]),
        b[6] * size,
        b[7] * size,
        barkCol,
        null,
        pen.BARK,
        0.75,
        0.65,
      )
  const all = pattern.leaves.length
  // Detail follows the size on the picture: 10 pixels tall gives 26 leaves, 50 gives 506, up to
  // what the pattern has.
  const count = Math.min(all, Math.ceil(6 + tall * tall * 0.2))
  // Fewer leaves are drawn larger, so that they cover about the same area: a quarter of them at
  // twice the size. The cap of 5 stops a far plant from becoming a few huge blots.
  const big = Math.min(Math.sqrt(all / count), 5) * size
  const tint: Light = [0, 0, 0]
  // Takes the leaves from the front of the list, so their order in the pattern decides which ones
  // a distant plant keeps.
  for (let i = 0; i < count; i++) {
    const l = pattern.leaves[i]
    if (!l) break
    const ax = X(l[0], l[2])
    const az = Z(l[0], l[2])
    const k = big / size
    // The leaf is stretched by `k` from its own base, which stays where it was on the twig.
    const bx = ax + ((l[3] - l[0]) * c - (l[5] - l[2]) * s) * k
    const bz = az + ((l[3] - l[0]) * s + (l[5] - l[2]) * c) * k
    const ay = y + l[1] * size
    const v = 0.8 + 0.4 * pen.rnd()
    // Leaves that face up (`l[8]` is the upward part of the normal) whiten more often: frost 0.5
    // and 0.9 give a chance of 0.72. Without frost no second random number is drawn.
    const white = frost && pen.rnd() < frost * l[8] * 1.6
    for (const j of CHANNELS) tint[j] = white ? 0.72 + 0.04 * j : leafCol[j] * v
    pen.stroke(
      ax,
      ay,
      az,
      bx,
      ay + (l[4] - l[1]) * size * k,
      bz,
      l[6] * big,
      l[6] * big * 0.55,
      tint,
      [(l[7] * c - l[9] * s) / size, l[8], (l[7] * s + l[9] * c) / size],
      pen.LEAF,
      l[10],
      l[10],
    )
  }
}

interface Wood {
  options?: Growth
  /** The smallest and the largest, in metres. */
  size: readonly [number, number]
  /**
   * Also the step of the grid, so it must be above 0 or the loops in `wood` would not advance.
   */
  apart: number
  from?: number
  to?: number
  where?: Share
  wades?: boolean
  leaf: readonly string[]
  bark?: string
  frost?: number
}

/** A wood: plants about `apart` metres from each other where `where` (0 to 1) lets them grow. */
export function wood(
  kind: PlantKind,
  {
    options,
    size: [small, large],
    apart,
    from = 4,
    to = 4000,
    where = () => 1,
    wades = false,
    leaf,
    bark = '#4a3a2c',
    frost,
  }: Wood,
) {
  // Grown once when the wood is described; the function returned below only places them.
  const patterns = grow(kind, options)
  const [first] = patterns
  const greens = leaf.map(lightOf)
  const wooden = lightOf(bark)
  return (pen: Pen) => {
    // Seeded anew at each drawing, so the layout repeats. Two woods of the same kind and spacing
    // get the same sequence.
    const r = seeded(kind + apart)
    for (let z = from; z < to; z += apart) {
      // Widened by the largest plant, so that one rooted just outside the view can still reach
      // into it.
      const side = pen.reach(z) + large
      // Starts on a multiple of `apart`, which keeps the columns in line although the rows differ
      // in width.
      for (let x = -Math.ceil(side / apart) * apart; x < side; x += apart) {
        const px = x + (r() - 0.5) * apart * 0.95
        const pz = z + (r() - 0.5) * apart * 0.95
        // All five numbers are drawn before the spot is judged, so a refused plant does not alter
        // the random numbers of the next.
        const chance = r()
        const age = r()
        const tone = r()
        const y = pen.height(px, pz)
        if (pz < from || (!wades && y < pen.water + 0.1) || chance > where(px, pz, y, pen)) continue
        const a = greens[Math.floor(tone * greens.length)] ?? WHITE
        // A second pick, taken from `age`, so neighbours differ by more than the list holds: with
        // 3 colours, age 0.4 gives 38 % 3 = 2.
        const b = greens[Math.floor(age * 97) % greens.length] ?? WHITE
        // The power of 1.5 favours small plants: age 0.25 between 4 and 12 metres gives 5. The
        // foot is sunk 0.1 metres to hide gaps on slopes, and in deep water stays 0.6 below the
        // surface.
        plant(
          pen,
          patterns[Math.floor(tone * 40) % 4] ?? first,
          px,
          Math.max(y, pen.water - 0.5) - 0.1,
          pz,
          mix(small, large, age ** 1.5),
          tone * 50,
          [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2],
          wooden,
          frost,
        )
      }
    }
  }
}

interface Single {
  options?: Growth
  x: number
  z: number
  size: number
  turn?: number
  /**
   * Which of the grown patterns to use; a number without a pattern falls back to the first.
   */
  variant?: number
  leaf: string
  bark?: string
  frost?: number
}

/** One plant at a chosen place: what the eye meets first. */
export function single(
  kind: PlantKind,
  { options, x, z, size, turn = 0, variant = 0, leaf, bark = '#4a3a2c', frost }: Single,
) {
  const patterns = grow(kind, options)
  const [first] = patterns
  return (pen: Pen) =>
    plant(
      pen,
      patterns[variant] ?? first,
      x,
      Math.max(pen.height(x, z), pen.water - 0.3),
      z,
      size,
      turn,
      lightOf(leaf),
      lightOf(bark),
      frost,
    )
}

interface Grass {
  tall?: number
  /**
   * Blades tried, not blades set: those refused by water or `where` are not replaced.
   */
  count?: number
  to?: number
  wide?: number
  leaf: readonly string[]
  /**
   * A `share` of the blades has a head in one of these colours; `head` is its width and length as a part of the blade.
   */
  tips?: readonly string[]
  share?: number
  head?: readonly [number, number]
  where?: (x: number, z: number, y: number) => number
  lean?: number
}

/** Grass, reeds, flowers: single blades near, dabs far away. */
export function grass({
  tall = 0.5,
  count = 160000,
  to = 300,
  wide = 0.012,
  leaf,
  tips,
  where = () => 1,
  lean = 0.35,
  share = 1,
  head = [0.05, 0.03],
}: Grass) {
  const greens = leaf.map(lightOf)
  const heads = tips?.map(lightOf)
  return (pen: Pen) => {
    const r = seeded(`${leaf[0]}${tall}`)
    const up: Light = [0, 1, 0]
    const tint: Light = [0, 0, 0]
    for (let i = 0; i < count; i++) {
      // Gives each doubling of the depth an equal share of blades. With `to` at 300, half of the
      // tries fall within about 22 metres.
      const z = 1.6 * (to / 1.6) ** r()
      const x = (r() * 2 - 1) * pen.reach(z)
      const y = pen.height(x, z)
      const chance = r()
      if (y < pen.water - 0.15 || chance > where(x, z, y)) continue
      const h = tall * (0.55 + 0.7 * r())
      // Far blades are widened to stay visible: with the default width this starts at about 17
      // metres and reaches 0.21 metres at 300.
      const w = Math.max(wide, z * 0.0007)
      const green = greens[Math.floor(r() * greens.length)] ?? WHITE
      const v = 0.75 + 0.5 * r()
      for (const k of CHANNELS) tint[k] = green[k] * v
      const dx = (r() - 0.4) * lean * h * 2
      const dz = (r() - 0.5) * lean * h
      up[0] = (r() - 0.5) * 0.5
      up[2] = (r() - 0.5) * 0.5
      // The lower stroke takes 60% of the height but only 40% of the lean, the upper one the rest,
      // so the blade bends over towards its tip.
      pen.stroke(x, y, z, x + dx * 0.4, y + h * 0.6, z + dz * 0.4, w, w * 0.8, tint, up, pen.LEAF, 0.3, 0.75, false)
      pen.stroke(
        x + dx * 0.4,
        y + h * 0.6,
        z + dz * 0.4,
        x + dx,
        y + h,
        z + dz,
        w * 0.8,
        w * 0.25,
        tint,
        up,
        pen.LEAF,
        0.75,
        1,
        false,
      )
      if (heads && r() < share) {
        const tip = heads[Math.floor(r() * heads.length)] ?? WHITE
        const s = Math.max(w * 1.2, tall * head[0])
        // The head continues past the tip, measured from the foot: 0.03 adds 3% of the blade's
        // height.
        const long = 1 + head[1]
        pen.stroke(
          x + dx,
          y + h,
          z + dz,
          x + dx * long,
          y + h * long,
          z + dz,
          s,
          s * 0.8,
          tip,
          up,
          pen.LEAF,
          1,
          1,
          false,
        )
      }
    }
  }
}
