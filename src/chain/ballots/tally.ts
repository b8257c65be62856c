// The trustees of an election open its totals together, without opening any single ballot.
import { Failure } from '#common/errors.ts'
import { allOf, either, listOf, number, type Read, record, text } from '#common/shape.ts'
import { G, INFINITY, type Point, pointText, readKeyPoint, readPoint, type Scalar, sum, times } from './group.ts'
import { type Ciphertext, checkSameLog, proveSameLog, SameLog } from './proofs.ts'

const Id = either(number, text)
export const Trustee = record({ i: Id, pk: text })
export type Trustee = Read<typeof Trustee>
/** What one trustee contributes to opening the totals: one part for each answer. */
export const Partial = record({ trustee: Id, parts: allOf(record({ D: text, proof: SameLog })) })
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

/** Makes a trustee's part of each total, with a proof that it was made with that trustee's key. */
export const openTotals = (poll: string, trustee: Trustee['i'], key: Scalar, totals: readonly Total[]): Partial => ({
  trustee,
  parts: totals.map(({ A }, answer) => ({
    D: pointText(times(A, key)),
    proof: proveSameLog(G, A.is0() ? G : A, key, partContext(poll, trustee, answer)),
  })),
})

export function isHonestPartial(
  poll: string,
  trustees: readonly Trustee[],
  totals: readonly Total[],
  partial: Partial,
): boolean {
  const trustee = trustees.find(({ i }) => i === partial.trustee)
  if (!trustee || partial.parts.length !== totals.length) return false
  const key = readKeyPoint(trustee.pk)
  return partial.parts.every(({ D, proof }, answer) => {
    const { A } = totals[answer] ?? { A: INFINITY }
    return A.is0() || checkSameLog(G, key, A, readPoint(D), proof, partContext(poll, trustee.i, answer))
  })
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
