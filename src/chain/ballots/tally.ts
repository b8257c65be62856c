// The trustees of an election open its totals together, without opening any single ballot.
import { Failure } from '#common/errors.ts'
import { allOf, either, flag, listOf, maybe, number, type Read, record, text } from '#common/shape.ts'
import { G, INFINITY, type Point, pointText, readKeyPoint, readPoint, type Scalar, sum, times } from './group.ts'
import { type Ciphertext, checkSameLog, holds, proveSameLog, SameLog } from './proofs.ts'

const Id = either(number, text)
/**
 * A trustee, as the poll's record on chain names them. `bound` promises that each of their parts carries the proof
 * `bound`. Trustees of older elections don't promise this.
 */
export const Trustee = record({ i: Id, pk: text, bound: maybe(flag) })
export type Trustee = Read<typeof Trustee>

/**
 * One trustee's share in opening the total of one answer. `proof` does not cover `D`, so a trustee who casts the last
 * ballot can forge it and move votes. `bound` can't be forged.
 */
const Part = record({ D: text, proof: SameLog, bound: maybe(SameLog) })
/** What one trustee contributes to opening the totals: one part for each answer. */
export const Partial = record({ trustee: Id, parts: allOf(Part) })
export type Partial = Read<typeof Partial>
export const Partials = listOf(Partial)

/** All ballots' sealed votes for one answer, added up. The sum is sealed, too. */
interface Total {
  A: Point
  B: Point
}

/** Adds up the ballots for each answer. Throws if a ballot lacks an answer, or has points that can't be read. */
export async function totalsOf(
  ballots: readonly { cts: readonly Ciphertext[] }[],
  answers: number,
  breathe: () => Promise<void> | void = () => {},
): Promise<Total[]> {
  let totals: Total[] = Array.from({ length: answers }, () => ({ A: INFINITY, B: INFINITY }))
  for (const { cts } of ballots) {
    if (cts.length < answers) throw new Failure('invalid', 'a ballot lacks an answer')
    totals = totals.map(({ A, B }, at) => ({ A: A.add(readPoint(cts[at]?.A)), B: B.add(readPoint(cts[at]?.B)) }))
    await breathe()
  }
  return totals
}

const partContext = (poll: string, trustee: Trustee['i'], answer: number) => `${poll}|dec|${trustee}|${answer}`

/** Names everything that the proof `bound` is about, so that none of it can be chosen to fit the proof. */
const boundContext = (poll: string, trustee: Trustee['i'], answer: number, key: Point, { A, B }: Total, D: Point) =>
  [poll, 'part', trustee, answer, ...[G, key, A, B, D].map(pointText)].join('|')

/** Makes a trustee's part of each total, with proofs that it was made with that trustee's key. */
export function openTotals(poll: string, trustee: Trustee['i'], key: Scalar, totals: readonly Total[]): Partial {
  const publicKey = times(G, key)
  const parts = totals.map((total, answer) => {
    const { A } = total
    const D = times(A, key)
    return {
      D: pointText(D),
      proof: proveSameLog(G, A.is0() ? G : A, key, partContext(poll, trustee, answer)),
      bound: proveSameLog(G, A, key, boundContext(poll, trustee, answer, publicKey, total, D)),
    }
  })
  return { trustee, parts }
}

/** Whether a trustee made these parts with their own key, from these totals. */
export function isHonestPartial(
  poll: string,
  trustee: Trustee,
  totals: readonly Total[],
  { trustee: i, parts }: Partial,
): boolean {
  if (i !== trustee.i || parts.length !== totals.length) return false
  const key = readKeyPoint(trustee.pk)
  const isHonest = (total: Total, answer: number) => {
    const part = parts[answer]
    if (!part) return false
    const { A } = total
    const D = readPoint(part.D)
    if (!trustee.bound) return A.is0() || checkSameLog(G, key, A, D, part.proof, partContext(poll, i, answer))
    const context = boundContext(poll, i, answer, key, total, D)
    return part.bound !== undefined && checkSameLog(G, key, A, D, part.bound, context)
  }
  return holds(() => totals.every(isHonest))
}

/** How many 1s a total holds, from 0 to `most`; −1 if it is outside that range. */
export function countIn({ B }: Total, parts: readonly string[], most: number): number {
  if (B.is0()) return 0
  const wanted = B.subtract(sum(parts.map(readPoint)))
  // Searches in small steps and large ones, so that even for 100,000 ballots some 600 additions are enough.
  const stride = Math.ceil(Math.sqrt(most + 1))
  const small = new Map<string, number>()
  let step = INFINITY
  for (let count = 0; count < stride; count++) {
    small.set(pointText(step), count)
    step = step.add(G)
  }
  let left = wanted
  for (let strides = 0; strides <= stride; strides++) {
    const rest = small.get(pointText(left))
    if (rest !== undefined) return strides * stride + rest <= most ? strides * stride + rest : -1
    left = left.subtract(step)
  }
  return -1
}
