// Elections that are signed but not all on the network yet, with their invitations: nobody else has the codes.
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

const INVITES = 'quenrix.vote.invites.'
const PENDING = `${INVITES}pending`
const keyOf = (txid: string) => INVITES + txid

async function all(): Promise<Unfinished[]> {
  const found = readAs(listOf(Unfinished), (await readSealed(PENDING)).entries) ?? []
  // Two devices may have told each other of the same one.
  return found.filter(({ at }, place) => found.findIndex((one) => one.at === at) === place)
}

/** Those that wait to be finished. What was never signed is worth nothing. */
export const unfinishedElections = async (): Promise<Unfinished[]> =>
  (await all()).filter(({ poll, txid, ceremony }) => poll && (!txid || ceremony))

const others = (entries: unknown[], { at }: Unfinished) => entries.filter((entry) => pick(entry, 'at') !== at)

/** Puts the entry in the place of an older one of the same moment; answers whether it is kept. */
export const keepUnfinished = (entry: Unfinished): Promise<boolean> =>
  changeSealed(PENDING, (entries) => [...others(entries, entry).filter((one) => pick(one, 'poll')), entry])

export const dropUnfinished = (entry: Unfinished): Promise<boolean> =>
  changeSealed(PENDING, (entries) => others(entries, entry))

/** Moves the codes to their poll's own place; a full device leaves them where they are. */
export async function keepInvitations(txid: string, { codes, question, org, at }: Unfinished): Promise<boolean> {
  return codes === null || changeSealed(keyOf(txid), () => [{ codes, question, ...(org && { org }), at }])
}

/** The invitations of a poll that were made on this device. */
export async function invitationsOf(txid: string): Promise<Invitations | null> {
  const [own] = (await readSealed(keyOf(txid))).entries
  const pending = async () => (await all()).find((entry) => entry.txid === txid)
  return readAs(Invitations, own) ?? readAs(Invitations, await pending())
}

/** Seals what lies here from before codes were sealed. */
export const sealInvitations = (): Promise<void> => sealOldLists(INVITES)
