// Every hair style. The random numbers are seeded by style, colour and body, so a look has the same hair on every
// device.
import { type BufferGeometry, CubicBezierCurve3, type Vector3 } from 'three'
import { type Draw, hashUtf16, mulberry32 } from '#common/seeded.ts'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import { coversHair } from '../body/hats.ts'
import { HEAD_MIDDLE } from '../body/head.ts'
import { both, type Place, solid, times } from '../solids/solids.ts'
import { type Hairline, hairCap, hairline, type Shoulders, type Thickness } from './cap.ts'
import { type Curve, hairStrand, type StrandOptions } from './strand.ts'
import { clamp, headPoint, type OnHead, smooth, surface, vec } from './surface.ts'

const { PI, abs, cos, exp, max, min, sin } = Math

type Wearer = Pick<AvatarLook, 'hair' | 'hairColor' | 'body' | 'hat'>

/** Everything that a style needs to put hair on a head. */
interface Comb {
  r: number
  middle: Vector3
  female: boolean
  /** Whether a hat covers the hair, so that none of it may stand up. */
  covered: boolean
  shoulders: Shoulders
  next: Draw
  /** Returns a point on the head, or above it. Under a hat, the point is lower. */
  on: OnHead
  /**
   * How freely the hair can stand up, `theta` radians from the crown: 0 where a hat presses it down, 1 where nothing
   * does.
   */
  freedom(theta: number): number
  cap(line: Hairline, thickness: Thickness, options?: Parameters<typeof hairCap>[4]): void
  strand(curve: Curve, width: number, thickness: number, options?: Partial<StrandOptions>): void
  /** Adds a closed surface round an axis. */
  round(
    rows: number,
    columns: number,
    place: (u: number, v: number) => Vector3,
    texture: readonly [number, number],
  ): void
  tie(place: Vector3, size: number, turn: Place): void
}

/** A fringe swept to the side. */
function sweep({ r, on, strand }: Comb, count: number, reach: number): void {
  for (let at = 0; at < count; at++) {
    const f = at / (count - 1)
    const from = -0.5 + 0.35 * f
    const to = 0.25 + 0.75 * f
    const down = PI * (reach - 0.06 + 0.06 * f)
    const curve: Curve = [
      on(0.06 * PI, from, 0.12),
      on(0.16 * PI, from + 0.2, 0.2),
      on(down - 0.08 * PI, to - 0.15, 0.14),
      on(down, to, 0.06),
    ]
    strand(curve, r * (0.42 - 0.08 * f), 0.1 * r, { taper: 0.9, root: 0.4 })
  }
}

/** A fringe straight down. */
function bangs({ r, on, next, strand }: Comb, count: number, reach: number, spread: number): void {
  for (let at = 0; at < count; at++) {
    const f = (2 * at) / (count - 1) - 1
    const phi = f * spread
    const down = PI * (reach - 0.025 * f * f + (next() - 0.5) * 0.012)
    const curve: Curve = [
      on(0.08 * PI, 0.5 * phi, 0.14),
      on(0.2 * PI, 0.85 * phi, 0.16),
      on(down - 0.07 * PI, phi, 0.1),
      on(down, 1.02 * phi, 0.05),
    ]
    strand(curve, 0.36 * r, 0.09 * r, { taper: 0.7, tip: 0.08, root: 0.45 })
  }
}

/** Several strands that hang from the same tie. */
function bundle(
  { r, next, strand }: Comb,
  [root, c1, c2, c3]: Curve,
  count: number,
  width: number,
  thickness: number,
  out: Vector3,
): void {
  for (let at = 0; at < count; at++) {
    const dx = (next() - 0.5) * 0.22 * r
    const dz = (next() - 0.5) * 0.22 * r
    const end = c3.clone().add(vec(1.6 * dx, (next() - 0.5) * 0.3 * r, 1.6 * dz))
    const curve: Curve = [root, c1.clone().add(vec(dx / 2, 0, dz / 2)), c2.clone().add(vec(dx, 0, dz)), end]
    strand(curve, width * (0.8 + 0.3 * next()), thickness, { taper: 0.55, along: 12, out: () => out.clone() })
  }
}

/**
 * Returns a function that places the points of a tuft: `rise` is how far up from the root, `lean` how far back, both as
 * shares of the tuft's length.
 */
const standing = (root: Vector3, up: Vector3, back: Vector3, long: number) => (rise: number, lean: number) =>
  root
    .clone()
    .addScaledVector(up, rise * long)
    .addScaledVector(back, lean * long)

const TIGHT_LINE = hairline({ fore: 0.28, nape: 0.6 })
const LOOSE_LINE = hairline({ fore: 0.29, temple: 0.37, burn: 0.6, ear: 0.6, nape: 0.64, tuft: 0.004 })
const tight: Thickness = (down) => 0.022 + 0.06 * (1 - down * down)
const loose: Thickness = (down, phi) => 0.055 + 0.11 * (1 - down * down) * (1 + 0.25 * max(0, cos(phi)))

const shortCap =
  (high: number, parting: Thickness = () => 0): Thickness =>
  (down, phi) =>
    0.025 + high * (1 - down ** 2.2) * (1 + 0.4 * max(0, cos(phi))) + parting(down, phi)

type Style = (comb: Comb) => void

const short: Style = ({ r, on, next, cap, strand }) => {
  cap(hairline(), shortCap(0.13), { texture: [7, 1] })
  for (let at = 0; at < 7; at++) {
    const phi = -0.62 + 0.207 * at + (next() - 0.5) * 0.05
    const curve: Curve = [
      on(0.12 * PI, 0.7 * phi, 0.14),
      on(0.19 * PI, 0.9 * phi, 0.2),
      on(0.25 * PI, phi, 0.17),
      on(0.3 * PI, 1.05 * phi, 0.07),
    ]
    strand(curve, 0.36 * r, 0.1 * r, { taper: 0.9 })
  }
}

const side: Style = (comb) => {
  const parting: Thickness = (down, phi) =>
    0.05 * (1 - down) * (phi <= -0.42 ? 0.3 : 1) - 0.05 * exp(-(((phi + 0.42) / 0.07) ** 2)) * max(0, 1 - 1.6 * down)
  comb.cap(hairline(), shortCap(0.13, parting), { texture: [7, 1] })
  sweep(comb, 6, 0.33)
}

const spiky: Style = ({ r, middle, covered, on, next, cap, strand }) => {
  cap(hairline(), shortCap(0.07), { texture: [7, 1] })
  if (covered) return
  const back = vec(0, 0.3, -1).normalize()
  for (let at = 0; at < 18; at++) {
    const root = on(PI * (0.03 + 0.2 * next()), 2 * PI * next() - PI, 0.05)
    const up = root
      .clone()
      .sub(middle)
      .add(vec(0, 1.2 * r, 0))
      .normalize()
    const tuft = standing(root, up, back, r * (0.36 + 0.2 * next()))
    strand([root, tuft(0.4, 0), tuft(0.75, 0.15), tuft(1, 0.35)], 0.3 * r, 0.14 * r, { taper: 1 })
  }
}

const mohawk: Style = ({ r, middle, covered, on, cap, strand }) => {
  const shaved = hairline({ burn: 0.5, nape: 0.6, tuft: 0.004 })
  cap(shaved, (down) => 0.012 + 0.01 * (1 - down), { texture: [14, 2.2], tone: 0.62 })
  if (covered) return
  const back = vec(0, 0.05, -1).normalize()
  for (let at = 0; at < 15; at++) {
    const f = at / 14
    const along = PI * (-0.26 + 0.84 * f)
    const root = on(abs(along), along < 0 ? 0 : PI, 0.03)
    const up = root
      .clone()
      .sub(middle)
      .normalize()
      .multiplyScalar(0.7)
      .add(vec(0, 0.5, 0))
      .normalize()
    const blade = standing(root, up, back, r * (0.3 + 0.22 * sin(f * PI)))
    const curve: Curve = [root, blade(0.5, 0), blade(0.9, 0.25), blade(1, 0.6)]
    strand(curve, 0.62 * r, 0.1 * r, { taper: 0.5, tip: 0.12, out: () => vec(1, 0, 0) })
  }
}

const curly: Style = ({ female, cap }) => {
  const line = female ? { burn: 0.6, ear: 0.5, nape: 0.72 } : { burn: 0.52, nape: 0.6 }
  const thickness: Thickness = (down, phi) => 0.05 + 0.2 * (1 - down ** 1.8) * (0.8 + 0.2 * min(1, abs(phi) / 1.25))
  const bump = (theta: number, phi: number) =>
    0.04 * (sin(13 * phi + 3 * theta) * sin(11 * theta + 2 * phi) + 0.6 * sin(23 * phi + 1) * sin(19 * theta))
  cap(hairline(line), thickness, { columns: 52, rows: 14, texture: [4, 1.2], bump })
}

const afro: Style = ({ r, covered, freedom, cap }) => {
  const line = hairline({ fore: 0.27, temple: 0.33, burn: 0.52, ear: 0.5, nape: 0.68 })
  const ball = vec(0, (HEAD_MIDDLE + 0.22) * r, -0.02 * r)
  const shape = (point: Vector3, down: number, phi: number, theta: number) => {
    const rough = sin(11 * phi + 4 * theta) * sin(9 * theta + 3 * phi) + 0.5 * sin(21 * phi) * sin(17 * theta)
    const far = (covered ? 1.25 : 1.5) * r * (1 + 0.035 * rough)
    const onBall = point.clone().sub(ball).setLength(far).add(ball)
    const share = smooth(min(1, (1 - down) / 0.2)) * (0.62 + 0.38 * min(1, abs(phi) / 1.1))
    return point.lerp(onBall, share * freedom(theta))
  }
  cap(line, () => 0.06, { columns: 52, rows: 14, texture: [5, 1.6], shape })
}

const ponytail: Style = (comb) => {
  const { r, on, cap, tie, shoulders } = comb
  cap(TIGHT_LINE, tight)
  const root = on(0.42 * PI, PI, 0.07)
  tie(root, 0.12 * r, [0.25, 0, 0])
  const behind = (down: number, far: number) => vec(0, root.y - down * r, -(shoulders.back + far * r))
  const curve: Curve = [root, root.clone().add(vec(0, 0.02 * r, -0.6 * r)), behind(1.2, 0.45), behind(2.7, 0.16)]
  bundle(comb, curve, 9, 0.56 * r, 0.42 * r, vec(0, 0, -1))
  sweep(comb, 3, 0.31)
}

const bun: Style = (comb) => {
  const { r, covered, on, cap, round, tie } = comb
  cap(TIGHT_LINE, tight)
  // Under a hat, the bun sits at the nape.
  const c = on(covered ? 0.6 * PI : 0.12 * PI, PI, 0.22)
  const roundIt = (u: number, far: number, y: number) =>
    vec(c.x + far * cos(2 * PI * u), c.y + y, c.z + far * sin(2 * PI * u))
  const coil = (u: number, v: number) =>
    roundIt(u, r * (0.3 + 0.2 * cos(2 * PI * v)), r * (0.02 + 0.22 * sin(2 * PI * v)))
  const dome = (u: number, v: number) =>
    roundIt(u, 0.315 * r * cos((v * PI) / 2), r * (0.06 + 0.24 * sin((v * PI) / 2)))
  round(10, 28, coil, [3, 0.8])
  round(10, 16, dome, [2, 1])
  tie(c.clone().add(vec(0, -0.16 * r, 0)), 0.2 * r, [PI / 2, 0, 0])
  sweep(comb, 3, 0.31)
}

const parted: Thickness = (down, phi) =>
  tight(down, phi) + 0.025 * (1 - down) - 0.035 * exp(-((phi / 0.06) ** 2)) * max(0, 1 - 1.4 * down)

const pigtails: Style = (comb) => {
  const { r, on, cap, tie } = comb
  cap(TIGHT_LINE, parted)
  both((s) => {
    const root = on(0.5 * PI, 1.9 * s, 0.08)
    const from = (x: number, y: number, z: number) => root.clone().add(vec(x * s * r, y * r, z * r))
    tie(root, 0.11 * r, [0, 0, (s * PI) / 2])
    const curve: Curve = [root, from(0.3, -0.08, -0.04), from(0.36, -0.8, 0), from(0.3, -1.6, 0.06)]
    bundle(comb, curve, 8, 0.5 * r, 0.38 * r, vec(s, 0, 0.3))
  })
  bangs(comb, 7, 0.37, 0.62)
}

const PLY_POINTS = 27

const braids: Style = (comb) => {
  const { r, on, cap, tie, strand, shoulders } = comb
  cap(TIGHT_LINE, parted)
  const forward = () => vec(0, 0, 1)
  both((s) => {
    const curve = new CubicBezierCurve3(
      on(0.55 * PI, 1.62 * s, 0.06),
      on(0.78 * PI, 1.4 * s, 0.3),
      vec(0.56 * s * shoulders.halfW, shoulders.shoulderY + 0.012 * shoulders.k, 0.85 * shoulders.front + 0.12 * r),
      vec(0.5 * s * shoulders.halfW, shoulders.shoulderY - 1.5 * r, shoulders.front + 0.2 * r),
    )
    for (let ply = 0; ply < 3; ply++) {
      const points = times(PLY_POINTS, (at) => {
        const along = at / (PLY_POINTS - 1)
        const ahead = curve.getTangent(along)
        const across = ahead.clone().cross(forward()).normalize()
        const up = across.clone().cross(ahead).normalize()
        const angle = 12 * PI * along + (2 * PI * ply) / 3
        const far = 0.13 * r * (1 - 0.3 * along)
        return curve
          .getPoint(along)
          .addScaledVector(across, sin(angle) * far)
          .addScaledVector(up, cos(angle) * 0.55 * far)
      })
      for (let at = 0; at < PLY_POINTS - 1; at += 2) {
        const [a, b, c] = points.slice(at, at + 3)
        if (!a || !b || !c) continue
        const width = 0.27 * r * (1 - (0.3 * at) / (PLY_POINTS - 1))
        const piece: Curve = [a, a.clone().lerp(b, 0.66), b.clone().lerp(c, 0.33), c]
        strand(piece, width, 0.2 * r, { along: 4, taper: 0, out: forward, dark: 0 })
      }
    }
    const end = curve.getPoint(1)
    const from = (x: number, y: number, z: number) => end.clone().add(vec(x * s * r, y * r, z * r))
    tie(end, 0.1 * r, [PI / 2, 0, 0])
    const tuft: Curve = [end, from(0, -0.2, 0.02), from(0.03, -0.4, 0.03), from(0.05, -0.6, 0.02)]
    strand(tuft, 0.3 * r, 0.14 * r, { out: forward, taper: 0.9 })
  })
  sweep(comb, 3, 0.31)
}

const chinLength = ({ r, cap }: Comb) => {
  const fall = { from: 0.98, long: 0.72 * r, settle: 0.5 * r, inward: 0.12, tips: 0.03, texture: 0.8, rows: 7 }
  cap(LOOSE_LINE, loose, { columns: 52, fall })
}

const long =
  (wavy: boolean): Style =>
  (comb) => {
    const { r, female, on, next, cap, strand, shoulders } = comb
    const { halfW, shoulderY, front, k } = shoulders
    const reach = k * (female ? 0.44 : 0.36)
    const wave = wavy ? { wave: 0.05, tips: 0.12 } : {}
    cap(LOOSE_LINE, loose, {
      columns: 56,
      fall: { from: 1.12, long: reach, settle: 0.9 * r, on: shoulders, texture: 1.6, ...wave },
    })
    both((s) => {
      for (let at = 0; at < 4; at++) {
        const phi = s * (1 + 0.1 * at)
        const lock: Curve = [
          on(0.3 * PI, phi, 0.04),
          on(0.72 * PI, phi + 0.08 * s, 0.22 + 0.04 * at),
          vec(s * halfW * (0.5 + 0.09 * at), shoulderY + 0.012 * k, 0.82 * front + 0.06 * r),
          vec(
            s * halfW * (0.46 + 0.1 * at + (next() - 0.5) * 0.06),
            shoulderY - reach * (0.34 + 0.1 * next()),
            front + r * (0.12 + 0.03 * at),
          ),
        ]
        if (wavy) {
          lock[2].x += 0.1 * s * r
          lock[3].x -= 0.12 * s * r
        }
        const out = (place: Vector3) => vec(0.6 * place.x, 0.1, 1)
        strand(lock, r * (0.62 - 0.06 * at), 0.14 * r, { along: 14, taper: 0.65, tip: 0.04, root: 0.3, out, v: 1.6 })
      }
    })
    sweep(comb, 4, 0.34)
  }

const STYLES: Readonly<Record<AvatarLook['hair'], Style>> = {
  none: () => {},
  buzz: ({ cap }) => {
    const line = hairline({ burn: 0.5, nape: 0.6, tuft: 0.005 })
    cap(line, (down) => 0.014 + 0.012 * (1 - down), { texture: [14, 2.2], tone: 0.74 })
  },
  short,
  side,
  spiky,
  curly,
  afro,
  bob: (comb) => {
    chinLength(comb)
    sweep(comb, 5, 0.37)
  },
  bangs: (comb) => {
    chinLength(comb)
    bangs(comb, 9, 0.385, 0.78)
  },
  long: long(false),
  wavy: long(true),
  ponytail,
  bun,
  pigtails,
  braids,
  mohawk,
}

/** The hair of a look on a head of radius `r`, and the ties that hold it. */
export function buildHair(
  look: Wearer,
  r: number,
  shoulders: Shoulders,
): { hair: BufferGeometry[]; ties: BufferGeometry[] } {
  const { hair: style, hairColor, body, hat } = look
  const hair: BufferGeometry[] = []
  const ties: BufferGeometry[] = []
  const next = mulberry32(hashUtf16(`hair-2/${style}/${hairColor}/${body}`))
  const covered = coversHair(hat)
  const freedom = (theta: number) => (covered ? smooth(clamp(theta / PI / 0.2 - 1.4)) : 1)
  const free = headPoint(r)
  const on: OnHead = (theta, phi, out) => free(theta, phi, out * (0.25 + 0.75 * freedom(theta)))
  const middle = vec(0, HEAD_MIDDLE * r, 0)
  STYLES[style]({
    r,
    middle,
    female: body === 'f',
    covered,
    shoulders,
    next,
    freedom,
    on,
    cap: (line, thickness, options) => {
      hair.push(hairCap(on, line, thickness, hairColor, options))
    },
    strand: (curve, width, thickness, options) => {
      const out = (place: Vector3) => place.clone().sub(middle)
      hair.push(hairStrand(curve, width, thickness, hairColor, { out, ...options, u: next() }))
    },
    round: (rows, columns, place, [wide, high]) => {
      const vertex = (row: number, column: number) => {
        const u = column / columns
        const v = row / rows
        return { at: place(u, v), texture: [wide * u, high * v] as const }
      }
      hair.push(surface(rows, columns, hairColor, vertex, true))
    },
    tie: (place, size, turn) => {
      ties.push(solid('ring', '#26262b', place.toArray(), [size, size, 1.1 * size], turn))
    },
  })
  return { hair, ties }
}
