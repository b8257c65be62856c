// One secret ballot: a sealed 1 for the chosen answer and a sealed 0 for every other, with proofs that it holds nothing
// else.
import { allOf, listOf, or, type Read, record, text } from '#common/shape.ts'
import { G, hashHex, type Point, pointText, randomScalar, readKeyPoint, readPoint, reduce, sum } from './group.ts'
import {
  Ciphertext,
  checkSameLog,
  checkZeroOrOne,
  encryptOption,
  proveSameLog,
  proveZeroOrOne,
  SameLog,
  ZeroOrOne,
} from './proofs.ts'
import { Token } from './token.ts'

const NO_TOKEN: Token = { Rp: '', s: '0' }
const NO_PROOF: SameLog = { c: '', s: '' }
const NOTHING = { tokenMsg: '', token: NO_TOKEN, cts: [], proofs: [], sumProof: NO_PROOF, txid: '' }

/**
 * A ballot as the network keeps it. Missing fields are read as empty ones: a ballot without its proofs still shows up,
 * and fails the check.
 */
export const Ballot = record({
  tokenMsg: or(text, ''),
  token: or(Token, NO_TOKEN),
  cts: or(allOf(Ciphertext), []),
  proofs: or(allOf(ZeroOrOne), []),
  sumProof: or(SameLog, NO_PROOF),
  txid: or(text, ''),
})
export type Ballot = Read<typeof Ballot>
export const Ballots = listOf(or(Ballot, NOTHING))

// Ties each proof to its place, so that it can't be reused for another election, answer or ballot.
const answerContext = (poll: string, at: number, { A, B }: Ciphertext): string =>
  `${poll}|${at}|${pointText(readPoint(A))}|${pointText(readPoint(B))}`
const sumContext = (poll: string, sumOfA: Point): string => `${poll}|sum|${pointText(sumOfA)}`

/** Seals a vote in a poll that has this many `answers`. `choice` is the number of the chosen answer, from 0. */
export function sealChoice(poll: string, tallyKeyText: string, answers: number, choice: number) {
  const tallyKey = readKeyPoint(tallyKeyText)
  const sealed = Array.from({ length: answers }, (_, at) => {
    const bit = at === choice ? 1 : 0
    const r = randomScalar()
    const ciphertext = encryptOption(tallyKey, bit, r)
    return { r, ciphertext, proof: proveZeroOrOne(tallyKey, ciphertext, r, bit, answerContext(poll, at, ciphertext)) }
  })
  const cts = sealed.map(({ ciphertext }) => ciphertext)
  const r = reduce(sealed.reduce((total, one) => total + one.r, 0n))
  const context = sumContext(poll, sum(cts.map(({ A }) => readPoint(A))))
  return { cts, proofs: sealed.map(({ proof }) => proof), sumProof: proveSameLog(G, tallyKey, r, context) }
}

/**
 * Whether each sealed answer holds 0 or 1, and exactly one of them holds 1. Awaits `breathe` between the answers, so
 * that the page can draw.
 */
export async function isSoundBallot(
  poll: string,
  tallyKey: Point,
  answers: number,
  { cts, proofs, sumProof }: Pick<Ballot, 'cts' | 'proofs' | 'sumProof'>,
  breathe: () => Promise<void> | void = () => {},
): Promise<boolean> {
  if (cts.length !== answers) return false
  for (const [at, ciphertext] of cts.entries()) {
    await breathe()
    const proof = proofs[at]
    if (!proof || !checkZeroOrOne(tallyKey, ciphertext, proof, answerContext(poll, at, ciphertext))) return false
  }
  const a = sum(cts.map(({ A }) => readPoint(A)))
  const b = sum(cts.map(({ B }) => readPoint(B)))
  return checkSameLog(G, a, tallyKey, b.subtract(G), sumProof, sumContext(poll, a))
}

/**
 * Identifies a ballot by what is sealed in it. Its token is not enough: somebody could put the token on a different
 * vote.
 */
export const fingerprintOf = (cts: readonly Ciphertext[]): string =>
  hashHex(cts.map(({ A, B }) => `${A},${B}`).join('|'))

/**
 * Tells a sound ballot from a copy of it under another token. Two ballots only share this if one was copied, because
 * every voter seals with random numbers. Other spellings of the same point make no difference.
 */
export const sealOf = (cts: readonly Ciphertext[]): string => pointText(readPoint(cts[0]?.A))
