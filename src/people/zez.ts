// What people do on ZEZ, where anybody can claim to be the best at something: they support a claim, reject it, or vote
// if it is challenged. They always give a reason.
import { communityClient } from './reader/community.ts'

export const zez = communityClient({
  tag: 'declare',
  tooLong: 'A reason goes up to 2,000 characters.',
  proven: true,
})

export type Proof =
  /** A file that the author has put on chain. */
  | { kind: 'file'; ref: string; type: string; name: string }
  /** Only the hash of a file, in 64 hex digits. The file itself stays with its owner. */
  | { kind: 'fingerprint'; sha256: string; name: string }

export interface Reason {
  body: string
  proofs: readonly Proof[]
  anon: boolean
}

/** The side in a challenge: 0 for the person who made the claim, 1 for the person who is said to be better. */
export type Side = 0 | 1

/** Returns an object with the proofs, or an empty one if there are none. */
export const withProofs = (proofs: readonly Proof[]) => (proofs.length > 0 ? { proofs } : {})

/** Posts a reason for or against a claim, or for a vote. `on` is the txid of the claim or of the challenge. */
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
 * Supports a claim ("back"), rejects it ("crush"), or votes in a challenge. Returns the txid of the vote or of the
 * reason. Check the reason before you call this, since a vote is cast before its reason is sent.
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
