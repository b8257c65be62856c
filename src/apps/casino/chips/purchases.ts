// Chips that are paid for with real money. A payment is noted here from its signature on, until it is known to have gone out: then
// its chips are given, in one step with the note's end, and only once.
import { now, timeSince } from '#common/clock.ts'
import { count, listOf, maybe, readAs, record, TXID, text, words } from '#common/shape.ts'
import { noRoomFor, readStored } from '#common/storage/storage.ts'
import { toChipUnits } from '../rules/money.ts'
import { addBought, addChips } from './chips.ts'
import { keyOf, readKept, readKeptJson, together, writeKeptJson } from './kept.ts'

export interface Purchase {
  /** Whose chips they are. */
  readonly who: string
  readonly dollars: number
  readonly txid: string
  /** The partner's order that brought the money. */
  readonly order?: string
  readonly at: number
}

/**
 * Kept beside the chips, not with the orders of other apps: those are noted on a full device, too, where there is no room for chips. Keys
 * with this beginning lie sealed at the network: a lost phone does not take the only note of a payment along.
 */
const OPEN = 'quenrix.paid.casino.v1'
const CREDITED = 'casino.credited.v1'
const UNTOLD = 'casino.pot.untold.v1'
const MOST_CREDITED = 200
const MOST_UNTOLD = 50
/** What nobody has seen by then was never sent: after a day the wallet does not send it again either. */
const OLD_MS = 2 * 86_400_000

const Purchases = listOf(record({ who: words, dollars: count, txid: TXID, order: maybe(words), at: count }))
const Texts = listOf(text)
const textsIn = (key: string): string[] => readAs(Texts, readKeptJson(key)) ?? []

const allOpen = (): Purchase[] => readAs(Purchases, readKeptJson(OPEN)) ?? []

/** Payments of which nobody knows yet whether they went out. */
export const openPurchases = (who: string): Purchase[] => allOpen().filter((one) => one.who === who)

/** What a payment was noted for, while it is open. */
export const notedPurchase = (txid: string): Purchase | undefined => allOpen().find((one) => one.txid === txid)

/** Writes a signed payment down; throws when the device has no room for it, and then it must not leave. */
export function notePurchase(purchase: Omit<Purchase, 'at'>): void {
  if (notedPurchase(purchase.txid)) return
  writeKeptJson(OPEN, [...allOpen(), { ...purchase, at: now() }])
  if (readStored(OPEN)?.includes(purchase.txid)) return
  forgetPurchase(purchase.txid)
  throw noRoomFor('your purchase')
}

/** The payment never left. */
export const forgetPurchase = (txid: string): void =>
  together(() => {
    const left = allOpen().filter((one) => one.txid !== txid)
    if (left.length < allOpen().length) writeKeptJson(OPEN, left)
  })

/** Whether the chips of a payment, or of an order, were given already. */
export const isCredited = (id: string): boolean => textsIn(CREDITED).includes(id)

/** Notes what another device has given: its chips are in the copy that was brought back. */
export const markCredited = (ids: readonly string[]): void =>
  together(() => {
    const before = textsIn(CREDITED)
    const more = ids.filter((id) => !before.includes(id))
    if (more.length) writeKeptJson(CREDITED, [...more, ...before].slice(0, MOST_CREDITED))
    for (const id of ids) forgetPurchase(id)
  })

/** For the copy that a new phone brings back. */
export const creditedIds = (): readonly string[] => textsIn(CREDITED).slice(0, MOST_UNTOLD)

/** Gives the chips of a payment that went out, and notes that the network is to hear of it. False when they were given before. */
export const creditPurchase = ({ who, dollars, txid, order }: Omit<Purchase, 'at'>, rawTx?: string): boolean =>
  together(() => {
    if (isCredited(txid)) {
      // Its note may have come back from another phone.
      forgetPurchase(txid)
      return false
    }
    markCredited(order ? [txid, order] : [txid])
    addChips(who, toChipUnits(dollars))
    addBought(who, dollars)
    writeKeptJson(UNTOLD, [...textsIn(UNTOLD), rawTx ?? `txid:${txid}`].slice(-MOST_UNTOLD))
    return true
  })

/** Chips on the house: nothing was paid. */
export const creditFree = (who: string, dollars: number, order?: string): void =>
  together(() => {
    if (order && isCredited(order)) return
    if (order) markCredited([order])
    addChips(who, toChipUnits(dollars))
  })

/** Payments that the network has not taken note of: the transaction, or "txid:" and its id. */
export const untoldPayments = (): readonly string[] => textsIn(UNTOLD)

export const dropUntold = (payment: string): void =>
  together(() =>
    writeKeptJson(
      UNTOLD,
      textsIn(UNTOLD).filter((one) => one !== payment),
    ),
  )

/**
 * Asks about each payment that is open, and gives the chips of those that went out; answers them. `find` answers the transaction,
 * or null when nobody has it. What nobody can say waits.
 */
export async function settlePurchases(
  who: string,
  find: (txid: string) => Promise<string | null>,
): Promise<readonly Purchase[]> {
  // The copy of a lost phone's chips says which of its notes are through. Until it is read they would count twice.
  if (readKept(keyOf('unread', who)) !== null) return []
  const settled: Purchase[] = []
  for (const purchase of openPurchases(who)) {
    const raw = await find(purchase.txid).catch(() => undefined)
    if (raw && creditPurchase(purchase, raw)) settled.push(purchase)
    else if (raw === null && timeSince(purchase.at) > OLD_MS) forgetPurchase(purchase.txid)
  }
  return settled
}
