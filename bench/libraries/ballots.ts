// What checking an election costs, compared with just its multiplications in the language's own big numbers.
import { sealChoice } from '#chain/ballots/ballot.ts'
import { checkBook } from '#chain/ballots/check.ts'
import { G, type Point, pointText, randomScalar, times } from '#chain/ballots/group.ts'
import { blind, newTokenMessage, signBlindly, unblind } from '#chain/ballots/token.ts'

/**
 * Times `checkBook` on 40 ballots against 880 point multiplications written plainly with bigints.
 * The ballots are made once, when the module loads, so sealing and signing them isn't timed. Both
 * sides boil down to a boolean: ours is true if every line of the book is ok, theirs if the plain
 * arithmetic agrees with `times`.
 */
const P = 2n ** 256n - 2n ** 32n - 977n
/**
 * `%` keeps the sign of its left side: -1n % P is -1n, and adding P makes it P - 1n.
 */
const mod = (value: bigint) => ((value % P) + P) % P

/**
 * Jacobian coordinates: the point is (x / z², y / z³), which spares a division at each step. A `z`
 * of 0 is the point at infinity.
 */
type Plain = { x: bigint; y: bigint; z: bigint }
const NONE: Plain = { x: 1n, y: 1n, z: 0n }

/**
 * `e` is just 3x², since the curve y² = x³ + 7 has no term in x. A `z` of 0 stays 0.
 */
function doubled({ x, y, z }: Plain): Plain {
  const a = mod(x * x)
  const b = mod(y * y)
  const c = mod(b * b)
  const d = mod(2n * ((x + b) ** 2n - a - c))
  const e = mod(3n * a)
  const next = mod(e * e - 2n * d)
  return { x: next, y: mod(e * (d - next) - 8n * c), z: mod(2n * y * z) }
}

function added(one: Plain, other: Plain): Plain {
  if (one.z === 0n) return other
  if (other.z === 0n) return one
  const z1 = mod(one.z * one.z)
  const z2 = mod(other.z * other.z)
  const u1 = mod(one.x * z2)
  const u2 = mod(other.x * z1)
  const s1 = mod(one.y * z2 * other.z)
  const s2 = mod(other.y * z1 * one.z)
  // With equal x the general formula would give `z` 0 even for two equal points, so those are
  // doubled. Opposite points cancel out to `NONE`.
  if (u1 === u2) return s1 === s2 ? doubled(one) : NONE
  const h = mod(u2 - u1)
  const r = mod(s2 - s1)
  const hh = mod(h * h)
  const hhh = mod(h * hh)
  const v = mod(u1 * hh)
  const x = mod(r * r - hhh - 2n * v)
  return { x, y: mod(r * (v - x) - s1 * hhh), z: mod(one.z * other.z * h) }
}

/**
 * Extended Euclid: `a` stays congruent to x · value, and `b` to y · value. With 7 in place of P,
 * the value 3 gives x = -2, so 5, and 3 · 5 = 15 leaves 1.
 */
function inverse(value: bigint): bigint {
  let a = mod(value)
  let b = P
  let x = 1n
  let y = 0n
  while (a > 1n) {
    const times = b / a
    ;[a, b, x, y] = [b - times * a, a, y - times * x, x]
  }
  return mod(x)
}

/**
 * Goes through the scalar from its lowest bit: 5 is binary 101, so the point and its fourfold are
 * added. The single inversion comes at the end.
 */
function plainTimes(point: Point, scalar: bigint): string {
  let sum = NONE
  let step: Plain = { x: point.x, y: point.y, z: 1n }
  for (let left = scalar; left > 0n; left >>= 1n) {
    if (left & 1n) sum = added(sum, step)
    step = doubled(step)
  }
  const z = inverse(sum.z)
  const x = mod(sum.x * z * z)
  const y = mod(sum.y * z * z * z)
  // The prefix is 02 for an even y and 03 for an odd one.
  return `0${2n + (y & 1n)}${x.toString(16).padStart(64, '0')}`
}

const POLL = 'ab'.repeat(32)
const OPTIONS = ['yes', 'no']
const BALLOTS = 40
/** Eight for each sealed answer, and six more for each ballot. */
const MULTIPLICATIONS = BALLOTS * (8 * OPTIONS.length + 6)

const registrar = randomScalar()
const registrarPk = pointText(times(G, registrar))
const tallyKey = pointText(times(G, randomScalar()))
/**
 * `blind` gets the point of `k` and `signBlindly` gets `k` itself, so both must come from the same
 * draw.
 */
const ballots = Array.from({ length: BALLOTS }, (_, at) => {
  const k = randomScalar()
  const tokenMsg = newTokenMessage()
  const blinded = blind(pointText(times(G, k)), registrarPk, tokenMsg)
  const token = unblind(blinded, signBlindly(registrar, k, blinded.challenge))
  return { tokenMsg, token, ...sealChoice(POLL, tallyKey, OPTIONS.length, at % 2), txid: String(at) }
})
const book = { tallyKey, registrarPk, options: OPTIONS, ballots, trustees: [], partials: [] }

export const checkingAnElection = {
  name: `checking an election of ${BALLOTS} ballots`,
  atLeast: 4,
  pageHeldAtMost: 50,
  ours: async () => {
    const lines = await checkBook({ txid: POLL, status: 'open' }, book, () => {})
    return lines.every(({ ok }) => ok)
  },
  theirs: async () => {
    const scalar = randomScalar()
    // These results are dropped; only their time counts.
    for (let done = 0; done < MULTIPLICATIONS; done++) plainTimes(G, scalar)
    return plainTimes(G, scalar) === pointText(times(G, scalar))
  },
}
