// Elections that are signed but not all on the network yet, with their invitations: nobody else has the codes.
import { allOf, listOf, maybe, number, orNull, type Read, readAs, record, type Shape, text } from '#common/shape.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage.ts'
import type { SignedRecord } from '#common/types/facade.ts'

const signed: Shape<SignedRecord> = (value) => value as SignedRecord

const Unfinished = record({
  codes: orNull(allOf(text)),
  question: text,
  org: maybe(text),
  at: number,
  /** The signed poll: sent again, it is the same poll. */
  poll: orNull(signed),
  /** The trustees' keys, until they are tied to the poll. */
  ceremony: maybe(text),
  /** Once the poll is written. */
  txid: maybe(text),
})
export type Unfinished = Read<typeof Unfinished>

const Invitations = record({ codes: allOf(text), question: text, org: maybe(text), at: number })
export type Invitations = Read<typeof Invitations>

const PENDING = 'quenrix.vote.invites.pending'
const keyOf = (txid: string) => `quenrix.vote.invites.${txid}`

const all = (): Unfinished[] => readAs(listOf(Unfinished), readStoredJson(PENDING)) ?? []

/** Those that wait to be finished. What was never signed is worth nothing. */
export const unfinishedElections = (): Unfinished[] =>
  all().filter(({ poll, txid, ceremony }) => poll && (!txid || ceremony))

/** Puts the entry in the place of an older one of the same moment; answers whether it is kept. */
export const keepUnfinished = (entry: Unfinished): boolean =>
  writeStoredJson(PENDING, [...all().filter(({ at, poll }) => at !== entry.at && poll), entry])

export function dropUnfinished({ at }: Unfinished): void {
  const rest = all().filter((entry) => entry.at !== at)
  if (rest.length > 0) writeStoredJson(PENDING, rest)
  else writeStored(PENDING, null)
}

/** Moves the codes to their poll's own place; a full device leaves them where they are. */
export function keepInvitations(txid: string, { codes, question, org, at }: Unfinished): boolean {
  return codes === null || writeStoredJson(keyOf(txid), { codes, question, ...(org && { org }), at })
}

/** The invitations of a poll that were made on this device. */
export const invitationsOf = (txid: string): Invitations | null =>
  readAs(Invitations, readStoredJson(keyOf(txid))) ??
  readAs(
    Invitations,
    all().find((entry) => entry.txid === txid),
  )
