// What people say on ZEZ: they back a claim, crush it, or vote when it is challenged, each time with a reason.
import { communityClient } from './reader/community.ts'

export const zez = communityClient({
  tag: 'declare',
  tooLong: 'A reason goes up to 2,000 characters.',
  proven: true,
})

export type Proof =
  /** A file that its author's own wallet has put on chain. */
  | { kind: 'file'; ref: string; type: string; name: string }
  /** For a file that stays with its owner. The hash has 64 hex digits. */
  | { kind: 'fingerprint'; sha256: string; name: string }

export interface Reason {
  body: string
  proofs: readonly Proof[]
  anon: boolean
}

/** The claimant is side 0 of a challenge, the contender side 1. */
export type Side = 0 | 1

/** The field for the proofs, if there are any. */
export const withProofs = (proofs: readonly Proof[]) => (proofs.length > 0 ? { proofs } : {})

/** Writes why somebody backs or crushes a claim, or votes for a side; `on` is the claim's or the challenge's txid. */
export function writeReason(
  on: string,
  kind: 'back' | 'crush' | 'vote',
  side: Side,
  { body, proofs, anon }: Reason,
): Promise<string> {
  const declare = { on, kind, ...(kind === 'vote' && { side }), ...withProofs(proofs) }
  const post = { b: body, reply: on, declare }
  return anon ? zez.postAnonymous(post) : zez.postSponsored('post', { p: 'morvik-post', ...post })
}

/** Casts a vote in a challenge; returns its txid. */
export const castVote = (challenge: string, side: Side): Promise<string> =>
  zez.postSponsored('like', { p: 'morvik-vote', poll: challenge, choice: side })

/**
 * Backs or crushes a claim, or votes in a challenge, in the user's name. Returns the txid of the vote, or else of the reason. Check the
 * reason before you call this: a vote is cast before its reason is sent.
 */
export async function zezSay(
  kind: 'back' | 'crush' | 'vote',
  on: string,
  choice: Side,
  reason: Reason,
): Promise<string> {
  if (kind !== 'vote') return writeReason(on, kind, choice, reason)
  const vote = await castVote(on, choice)
  await writeReason(on, kind, choice, reason)
  return vote
}
