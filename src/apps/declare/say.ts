// Writes claims on ZEZ, and challenges to them. Each challenge opens a vote.
import { type Proof, withProofs, zez } from '#people/zez.ts'
import { type ClaimPage, labelOf, readSelf, titleText } from './claims.ts'

export const TITLE_MAX = 120
export const ABOUT_MAX = 1000
export const CONTENDER_MAX = 60
const OPTION_MAX = 80

export interface Claim {
  title: string
  about: string
  proofs: readonly Proof[]
}

/** Declares the user the best at something; returns the claim's txid. */
export function declareTitle({ title, about, proofs }: Claim): Promise<string> {
  const why = about.trim().slice(0, ABOUT_MAX)
  const payload = { title: title.trim().slice(0, TITLE_MAX), ...(why && { about: why }), ...withProofs(proofs) }
  return zez.postSponsored('post', { p: 'morvik-assert', type: 'declare', payload })
}

/**
 * Reads whom the user names as better. Up to seven digits, with or without "#", are a person's number; anything else is
 * a name.
 */
export function contenderOf(typed: string) {
  const [, number] = /^#?(\d{1,7})$/.exec(typed) ?? []
  return number ? { number: Number(number), name: typed } : { name: typed.slice(0, CONTENDER_MAX) }
}

/** Opens a vote between the claimant and somebody else, or the user if `other` is null. */
export async function challenge(claim: ClaimPage, other: string | null, closes: number): Promise<string> {
  const { address } = await window.quenrix.wallet.identityAddress()
  const name = other ?? labelOf(await readSelf(address))
  const poll = {
    options: [labelOf(claim.claimant), name].map((option) => option.slice(0, OPTION_MAX)),
    about: ['claims it', other === null ? 'challenges it' : 'put up by a challenger'],
    mode: 'open',
    who: 'numbers',
    closes,
  }
  const declare = { claim: claim.txid, contender: other === null ? { self: 1 } : contenderOf(other) }
  const b = `Who is the best at ${titleText(claim.title)}?`
  return zez.postSponsored('post', { p: 'morvik-post', b, board: 'FG', poll, declare })
}
