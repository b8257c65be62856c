// Elections that are not complete on the network yet, and the invitation codes of those that were published from this
// device. Nobody else has these codes.
import { pick } from '#common/json.ts'
import { allOf, listOf, maybe, number, orNull, type Read, readAs, record, type Shape, text } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { changeSealed, readSealed, sealOldLists } from '#people/sealed-list.ts'

const signed: Shape<SignedRecord> = (value) => value as SignedRecord

const Unfinished = record({
  codes: orNull(allOf(text)),
  question: text,
  org: maybe(text),
  at: number,
  /** The signed poll; null until it is signed. Sending it again does not make a second poll. */
  poll: orNull(signed),
  /** The network's id for the trustees' keys, until they are tied to the poll. */
  ceremony: maybe(text),
  /** Set once the poll is written. */
  txid: maybe(text),
})
export type Unfinished = Read<typeof Unfinished>

const Invitations = record({ codes: allOf(text), question: text, org: maybe(text), at: number })
export type Invitations = Read<typeof Invitations>

const INVITES = 'quenrix.vote.invites.'
const PENDING = `${INVITES}pending`
const keyOf = (txid: string) => INVITES + txid

async function all(): Promise<Unfinished[]> {
  const found = readAs(listOf(Unfinished), (await readSealed(PENDING)).entries) ?? []
  // A wallet file may have brought back an entry that was here already.
  return found.filter(({ at }, place) => found.findIndex((one) => one.at === at) === place)
}

/** Elections that wait to be finished. One that was never signed does not count. */
export const unfinishedElections = async (): Promise<Unfinished[]> =>
  (await all()).filter(({ poll, txid, ceremony }) => poll && (!txid || ceremony))

const others = (entries: unknown[], { at }: Unfinished) => entries.filter((entry) => pick(entry, 'at') !== at)

/**
 * Stores an entry, and removes the earlier one with the same time. Also removes other entries that were never signed.
 * Returns whether the entry was stored.
 */
export const keepUnfinished = (entry: Unfinished): Promise<boolean> =>
  changeSealed(PENDING, (entries) => [...others(entries, entry).filter((one) => pick(one, 'poll')), entry])

export const dropUnfinished = (entry: Unfinished): Promise<boolean> =>
  changeSealed(PENDING, (entries) => others(entries, entry))

/** Copies the codes to where the invitations of a poll are kept. Returns false if the device has no room for them. */
export async function keepInvitations(txid: string, { codes, question, org, at }: Unfinished): Promise<boolean> {
  return codes === null || changeSealed(keyOf(txid), () => [{ codes, question, ...(org && { org }), at }])
}

/** The invitations of a poll; null if they are not on this device, or if another identity stored them. */
export async function invitationsOf(txid: string): Promise<Invitations | null> {
  const [own] = (await readSealed(keyOf(txid))).entries
  const pending = async () => (await all()).find((entry) => entry.txid === txid)
  return readAs(Invitations, own) ?? readAs(Invitations, await pending())
}

/** Seals the invitations that an older version stored unsealed. */
export const sealInvitations = (): Promise<void> => sealOldLists(INVITES)
