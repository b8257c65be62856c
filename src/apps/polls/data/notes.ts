// What this device remembers of its users' votes. Every voter has their own notes, because two people may share a
// phone.
import { Token } from '#chain/ballots/token.ts'
import { Failure } from '#common/errors.ts'
import { allOf, count, MISFIT, maybe, number, or, type Read, readAs, record, type Shape, text } from '#common/shape.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { currentSigner } from '#people/signer.ts'

const SealedVote = record({ choice: maybe(count), choices: maybe(allOf(count)), salt: text })
export type SealedVote = Read<typeof SealedVote>

const Blinding = record({ tokenMsg: text, Rp: text, alpha: text, challenge: text })
const isObject: Shape<object> = (value) => (typeof value === 'object' && value !== null ? value : MISFIT)

const NOTES = {
  /** The sealed votes that may have been sent, newest last. The poll's ledger shows which one the network accepted. */
  sealed: record({ votes: allOf(SealedVote) }),
  cast: record({ choices: allOf(count), at: number }),
  /**
   * The request for a token. It must not be lost: the registrar gives each voter only one token, and may have given it
   * for this request.
   */
  asked: record({ blinded: Blinding, body: isObject }),
  /** A token for one ballot. `sent` has the fingerprints of ballots that were sent with it and may have arrived. */
  token: record({ tokenMsg: text, token: Token, sent: or(allOf(text), []) }),
  receipt: record({ tokenMsg: text, txid: text, at: number, cts: maybe(text) }),
}
type Notes = { [Name in keyof typeof NOTES]: Read<(typeof NOTES)[Name]> }

/**
 * The key of a note: "vote.receipt.<poll>", or "vote.<poll>" for sealed votes. Notes now add ".<voter>" to it; older
 * notes don't.
 */
const keyOf = (name: keyof Notes, poll: string) => (name === 'sealed' ? `vote.${poll}` : `vote.${name}.${poll}`)

/** The address that the user votes with. */
export async function voterAddress(): Promise<string> {
  const signer = await currentSigner()
  if (!signer) throw new Failure('locked', 'Open your wallet first, then vote.')
  return signer.address
}

export function readNote<Name extends keyof Notes>(name: Name, poll: string, voter: string): Notes[Name] | null {
  const key = keyOf(name, poll)
  const note = readStoredJson(`${key}.${voter}`) ?? readStoredJson(key)
  const older = name === 'sealed' && readAs(SealedVote, note)
  return readAs(NOTES[name] as Shape<Notes[Name]>, older ? { votes: [older] } : note)
}

/** Returns whether the note was stored. */
export const writeNote = <Name extends keyof Notes>(
  name: Name,
  poll: string,
  voter: string,
  note: Notes[Name],
): boolean => writeStoredJson(`${keyOf(name, poll)}.${voter}`, note)

export function dropNote(name: keyof Notes, poll: string, voter: string): void {
  writeStored(`${keyOf(name, poll)}.${voter}`, null)
  writeStored(keyOf(name, poll), null)
}

/** Throws if a note could not be stored. Call this before sending anything that is worthless without the note. */
export function mustKeep(kept: boolean): void {
  if (!kept)
    throw new Failure('invalid', 'This device has no room left to keep your vote safe. Free some space, then vote.')
}
