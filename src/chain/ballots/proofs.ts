// Sealed answers (exponential ElGamal), with proofs that can be checked without asking anybody.
import { type Read, record, text } from '#common/shape.ts'
import {
  G,
  hashToScalar,
  type Point,
  pointText,
  randomScalar,
  readPoint,
  readScalar,
  reduce,
  type Scalar,
  scalarText,
  times,
} from './group.ts'

/** A sealed 0 or 1 that only all trustees together could open. */
export const Ciphertext = record({ A: text, B: text })
export type Ciphertext = Read<typeof Ciphertext>

/** Proof that a ciphertext holds 0 or 1. */
export const ZeroOrOne = record({ c0: text, s0: text, c1: text, s1: text })
export type ZeroOrOne = Read<typeof ZeroOrOne>

/** Proof that two points were made by multiplying two known points by the same secret number. */
export const SameLog = record({ c: text, s: text })
export type SameLog = Read<typeof SameLog>

export const encryptOption = (tallyKey: Point, bit: 0 | 1, r: Scalar): Ciphertext => {
  const sealed = times(tallyKey, r)
  return { A: pointText(times(G, r)), B: pointText(bit ? sealed.add(G) : sealed) }
}

export function proveZeroOrOne(
  tallyKey: Point,
  { A, B }: Ciphertext,
  r: Scalar,
  bit: 0 | 1,
  context: string,
): ZeroOrOne {
  const a = readPoint(A)
  const b = readPoint(B)
  const otherChallenge = randomScalar()
  const otherResponse = randomScalar()
  const nonce = randomScalar()
  const other = commitments(tallyKey, a, bit ? b : b.subtract(G), otherChallenge, otherResponse)
  const own = [pointText(times(G, nonce)), pointText(times(tallyKey, nonce))]
  const challenge = hashToScalar(context, ...(bit ? [...other, ...own] : [...own, ...other]))
  const ownChallenge = reduce(challenge - otherChallenge)
  const mine = [ownChallenge, reduce(nonce + ownChallenge * r)].map(scalarText) as [string, string]
  const theirs = [otherChallenge, otherResponse].map(scalarText) as [string, string]
  const [[c0, s0], [c1, s1]] = bit ? [theirs, mine] : [mine, theirs]
  return { c0, s0, c1, s1 }
}

/** The points that the prover committed to, worked out again from the challenge and the response. */
const commitments = (tallyKey: Point, a: Point, b: Point, challenge: Scalar, response: Scalar): string[] => [
  pointText(times(G, response).subtract(times(a, challenge))),
  pointText(times(tallyKey, response).subtract(times(b, challenge))),
]

/** Runs the check of a proof. A proof that can't be read counts as failed. */
export const holds = (check: () => boolean): boolean => {
  try {
    return check()
  } catch {
    return false
  }
}

export const checkZeroOrOne = (tallyKey: Point, { A, B }: Ciphertext, proof: ZeroOrOne, context: string): boolean =>
  holds(() => {
    const a = readPoint(A)
    const b = readPoint(B)
    const c0 = readScalar(proof.c0)
    const c1 = readScalar(proof.c1)
    const zero = commitments(tallyKey, a, b, c0, readScalar(proof.s0))
    const one = commitments(tallyKey, a, b.subtract(G), c1, readScalar(proof.s1))
    return hashToScalar(context, ...zero, ...one) === reduce(c0 + c1)
  })

/** Proves that two public points are `x` times `g1` and `x` times `g2`, without revealing `x`. */
export function proveSameLog(g1: Point, g2: Point, x: Scalar, context: string): SameLog {
  const nonce = randomScalar()
  const c = hashToScalar(context, pointText(times(g1, nonce)), pointText(times(g2, nonce)))
  return { c: scalarText(c), s: scalarText(reduce(nonce + c * x)) }
}

export const checkSameLog = (g1: Point, h1: Point, g2: Point, h2: Point, proof: SameLog, context: string): boolean =>
  holds(() => {
    const c = readScalar(proof.c)
    const s = readScalar(proof.s)
    const t1 = times(g1, s).subtract(times(h1, c))
    const t2 = times(g2, s).subtract(times(h2, c))
    return hashToScalar(context, pointText(t1), pointText(t2)) === c
  })
