// Payments to paymails whose service was not told yet. From before the money is spent they are kept here: a service may know its
// payment by nothing else.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { noRoomFor, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { endedElsewhere, isInVain } from '../begun-before.ts'
import type { PaymailDestination } from './destination.ts'
import type { PaymailMetadata } from './hand-over.ts'

export interface UntoldPaymail {
  /** The payer's identity key. */
  payer: string
  /** What was asked for. */
  wish: string
  destination: PaymailDestination
  metadata: PaymailMetadata
  txid: string
  at: number
  /** The payer heard that it is paid: asked for again, it is a payment of its own. */
  heard?: true
  /** When the service was told after all, while the payer still knows nothing of it. */
  toldAt?: number
  /** Since when the chain is asked for it, or its service told, in vain. */
  triedSince?: number
}

const isUntold = (entry: unknown): entry is UntoldPaymail =>
  ['payer', 'wish', 'txid'].every((name) => typeof pick(entry, name) === 'string') &&
  typeof pick(entry, 'destination', 'reference') === 'string'

const untold = storedList('quenrix.paymail.untold.v1', isUntold, writeNote)
/** The last version noted only that a service was told, not when. */
const toldAtOf = (entry: UntoldPaymail): number | undefined =>
  entry.toldAt ?? (pick(entry, 'told') === true ? entry.at : undefined)

/** Payments that are being made: nobody else is to finish them. */
const underWay = new Set<string>()

const isSame = (one: UntoldPaymail, other: UntoldPaymail): boolean =>
  one.txid === other.txid && one.destination.reference === other.destination.reference

export const forgetUntold = (payment: UntoldPaymail): void => untold.drop((entry) => isSame(entry, payment))

/** To be called once it is paid: the next payment made of an earlier try would have its outputs, which a service takes once. */
export const forgetTries = (payment: UntoldPaymail): void =>
  untold.drop((entry) => entry.txid !== payment.txid && isSameOrder(entry, payment))

/** `instead` of what was kept of it before. */
export function keepUntold(payment: UntoldPaymail, instead: UntoldPaymail = payment): void {
  untold.add(payment)
  untold.drop((entry) => entry !== payment && isSame(entry, instead))
}

/** Payments that this run of the app answers by itself to whoever asks again; the next one knows them by their notes. */
const answered = new Set<string>()

/** Who locked the wallet meanwhile knows nothing of the payment, and may ask for it again when the app was closed since. */
export function keepUnheard(payment: UntoldPaymail): void {
  answered.add(payment.destination.reference)
  keepUntold(payment)
}

/** Refuses before anything is paid when the device could not keep what the payee's service must be told. */
export function requireRoomFor(payment: UntoldPaymail): void {
  const isKept = untold.add(payment)
  forgetUntold(payment)
  if (!isKept) throw noRoomFor('your payment')
}

const leftOf = (payer: string): UntoldPaymail[] =>
  untold.all().filter((entry) => entry.payer === payer && !underWay.has(entry.destination.reference))

/** What earlier runs of the app left to be told. */
export function leftUntold(payer: string): UntoldPaymail[] {
  untold.drop((entry) => {
    const toldAt = toldAtOf(entry)
    return toldAt !== undefined && isPastWish(toldAt)
  })
  return leftOf(payer).filter((entry) => toldAtOf(entry) === undefined)
}

/** For a payment that the chain does not know, and for one whose service did not take the word of it. */
export function noteTried(payment: UntoldPaymail): void {
  const { triedSince = now() } = payment
  if (isInVain(triedSince)) forgetUntold(payment)
  else untold.replace((entry) => isSame(entry, payment), { ...payment, triedSince })
}

/** The same payment, when it was left in the middle and its payer never heard what came of it. */
export function begunPaymail(payer: string, wish: string): UntoldPaymail | undefined {
  const begun = leftOf(payer).find(
    (entry) => !entry.heard && !answered.has(entry.destination.reference) && isSameWish(entry.wish, wish),
  )
  return (begun && endOf(begun)) ?? begun
}

/** Whether one phone of the user has ended what another one began, and may keep as open for days. */
const isEndOf = (entry: UntoldPaymail, begun: UntoldPaymail): boolean =>
  entry.heard === true && entry.toldAt !== undefined && !isPastWish(entry.toldAt) && isSameOrder(entry, begun)

const endOf = (begun: UntoldPaymail): UntoldPaymail | undefined => untold.all().find((entry) => isEndOf(entry, begun))

/** A service takes each of its references once. */
const isSameOrder = ({ destination: one }: UntoldPaymail, { destination: other }: UntoldPaymail): boolean =>
  one.reference === other.reference && one.paymail === other.paymail

/**
 * For one that was begun before, once its payer has heard how it ended. The phone that began it, or one that took it up again, would pay
 * it anew with the same outputs, which the service takes once.
 */
export const noteHeard = (payment: UntoldPaymail): void => keepUntold({ ...payment, heard: true, toldAt: now() })

/** To be called before a payment leaves: the word of its end may have come from another phone meanwhile. */
export function requireOpen(payment: UntoldPaymail): void {
  if (!endOf(payment)) return
  untold.drop((entry) => isSameOrder(entry, payment))
  throw endedElsewhere()
}

/** Whether another phone of the user, which keeps `left`, began or ended what this one is paying with a transaction. */
export function isBegunElsewhere(txid: string, left: readonly unknown[]): boolean {
  const own = untold.all().find((entry) => entry.txid === txid)
  if (!own) return false
  // Taken up from there, it has the same reference: the service takes one only.
  const isOpen = (entry: UntoldPaymail) =>
    !entry.heard &&
    entry.payer === own.payer &&
    isSameWish(entry.wish, own.wish) &&
    entry.destination.reference !== own.destination.reference &&
    !isPastWish(entry.at) &&
    !endOf(entry)
  return left.filter(isUntold).some((entry) => isEndOf(entry, own) || isOpen(entry))
}

function isSameWish(one: string, other: string): boolean {
  const [sats, to] = one.split(' ')
  const [otherSats, otherTo] = other.split(' ')
  return to === otherTo && isSameMoney(Number(sats), Number(otherSats))
}

/** Keeps the payment for the one who makes it. */
export async function whileMaking<Result>(
  { reference }: PaymailDestination,
  make: () => Promise<Result>,
): Promise<Result> {
  underWay.add(reference)
  try {
    return await make()
  } finally {
    underWay.delete(reference)
  }
}
