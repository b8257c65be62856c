// The token that entitles a voter to a ballot: a blind Schnorr signature. The registrar knows who gets a token, but
// signs it without seeing it.
import { type Read, record, text } from '#common/shape.ts'
import {
  G,
  hashToScalar,
  type Point,
  pointText,
  randomScalar,
  readKeyPoint,
  readPoint,
  readScalar,
  reduce,
  type Scalar,
  scalarText,
  times,
} from './group.ts'

export const Token = record({ Rp: text, s: text })
export type Token = Read<typeof Token>

/** Makes a random public key that stands for one ballot. Nobody keeps the private key. */
export const newTokenMessage = (): string => pointText(times(G, randomScalar()))

/** What a voter keeps while the registrar signs. */
interface Blinded {
  tokenMsg: string
  Rp: string
  /** The secret number that removes the blinding from the signature. */
  alpha: string
  /** What the registrar signs. */
  challenge: string
}

const challengeOf = (Rp: string, registrarPk: string, tokenMsg: string): Scalar =>
  hashToScalar('vox-token', Rp, registrarPk, tokenMsg)

/** Hides a token's message from the registrar, who offered the point `R`. */
export function blind(R: string, registrarPk: string, tokenMsg: string): Blinded {
  const key = readKeyPoint(registrarPk)
  const alpha = randomScalar()
  const beta = randomScalar()
  const Rp = pointText(readPoint(R).add(times(G, alpha)).add(times(key, beta)))
  const challenge = scalarText(reduce(challengeOf(Rp, pointText(key), tokenMsg) + beta))
  return { tokenMsg, Rp, alpha: scalarText(alpha), challenge }
}

export const unblind = ({ Rp, alpha }: Blinded, s: string): Token => ({
  Rp,
  s: scalarText(reduce(readScalar(s) + readScalar(alpha))),
})

/**
 * Signs a hidden token message as the registrar. `k` is the secret number behind the point `R` that the registrar
 * offered.
 */
export const signBlindly = (key: Scalar, k: Scalar, challenge: string): string =>
  scalarText(reduce(k + readScalar(challenge) * key))

export function checkToken(registrarPk: string, tokenMsg: string, { Rp, s }: Token): boolean {
  try {
    const key: Point = readKeyPoint(registrarPk)
    const signed = readPoint(Rp).add(times(key, challengeOf(Rp, registrarPk, tokenMsg)))
    return times(G, readScalar(s)).equals(signed)
  } catch {
    return false
  }
}
