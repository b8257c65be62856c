// Chips that are paid for with real money. A payment is noted here when it is signed. Once it is known to have gone
// out, one step gives its chips and removes the note, so that the chips are given only once.
import { now, timeSince } from '#common/clock.ts'
import { count, listOf, maybe, readAs, record, TXID, text, words } from '#common/shape.ts'
import { noRoomFor, readStored } from '#common/storage/storage.ts'
import { toChipUnits } from '../rules/money.ts'
import { addBought, addChips } from './chips.ts'
import { keyOf, readKept, readKeptJson, together, writeKeptJson } from './kept.ts'

export interface Purchase {
  /** The identity that gets the chips. */
  readonly who: string
  readonly dollars: number
  readonly txid: string
  /** If the player paid with another coin: the order that turned it into BSV. */
  readonly order?: string
  readonly at: number
}

/**
 * The notes of open payments. They are stored like the chips, so that one step can give the chips and remove the note.
 */
const OPEN = 'quenrix.paid.casino.v1'
const CREDITED = 'casino.credited.v1'
const UNTOLD = 'casino.pot.untold.v1'
const MOST_CREDITED = 200
const MOST_UNTOLD = 50
/**
 * How long to look for a payment that no service knows. After that, it counts as never sent. This has to be longer than
 * the one day during which the wallet may send the same payment again instead of a new one.
 */
const OLD_MS = 2 * 86_400_000

const Purchases = listOf(record({ who: words, dollars: count, txid: TXID, order: maybe(words), at: count }))
const Texts = listOf(text)
const textsIn = (key: string): string[] => readAs(Texts, readKeptJson(key)) ?? []

const allOpen = (): Purchase[] => readAs(Purchases, readKeptJson(OPEN)) ?? []

/** Payments that may or may not have gone out. */
export const openPurchases = (who: string): Purchase[] => allOpen().filter((one) => one.who === who)

/** The note of a payment; undefined if there is none. */
export const notedPurchase = (txid: string): Purchase | undefined => allOpen().find((one) => one.txid === txid)

/** Notes a signed payment. Throws if the device has no room for the note. Don't send the payment then. */
export function notePurchase(purchase: Omit<Purchase, 'at'>): void {
  if (notedPurchase(purchase.txid)) return
  writeKeptJson(OPEN, [...allOpen(), { ...purchase, at: now() }])
  if (readStored(OPEN)?.includes(purchase.txid)) return
  forgetPurchase(purchase.txid)
  throw noRoomFor('your purchase')
}

/** Removes the note of a payment that never went out, or whose chips were given. */
export const forgetPurchase = (txid: string): void =>
  together(() => {
    const left = allOpen().filter((one) => one.txid !== txid)
    if (left.length < allOpen().length) writeKeptJson(OPEN, left)
  })

/** Whether the chips of a payment, or of an order, were given already. Only the 200 that were noted last are known. */
export const isCredited = (id: string): boolean => textsIn(CREDITED).includes(id)

/** Notes payments and orders whose chips were given, here or on another device. */
export const markCredited = (ids: readonly string[]): void =>
  together(() => {
    const before = textsIn(CREDITED)
    const more = ids.filter((id) => !before.includes(id))
    if (more.length) writeKeptJson(CREDITED, [...more, ...before].slice(0, MOST_CREDITED))
    for (const id of ids) forgetPurchase(id)
  })

/**
 * The payments and orders that `isCredited` knows. They are part of the network's copy, so that notes from a wallet
 * file don't give their chips again.
 */
export const creditedIds = (): readonly string[] => textsIn(CREDITED)

/**
 * Gives the chips of a payment that went out, and notes that the network has to be told. Returns false if the chips
 * were given before.
 */
export const creditPurchase = ({ who, dollars, txid, order }: Omit<Purchase, 'at'>, rawTx?: string): boolean =>
  together(() => {
    if (isCredited(txid)) {
      // A wallet file may have brought the note back.
      forgetPurchase(txid)
      return false
    }
    markCredited(order ? [txid, order] : [txid])
    addChips(who, toChipUnits(dollars))
    addBought(who, dollars)
    writeKeptJson(UNTOLD, [...textsIn(UNTOLD), rawTx ?? `txid:${txid}`].slice(-MOST_UNTOLD))
    return true
  })

/** Gives chips on the house. An order gets them only once. */
export const creditFree = (who: string, dollars: number, order?: string): void =>
  together(() => {
    if (order && isCredited(order)) return
    if (order) markCredited([order])
    addChips(who, toChipUnits(dollars))
  })

/**
 * Payments that the network still has to be told about. Each is a whole transaction, or "txid:" and the transaction's
 * id.
 */
export const untoldPayments = (): readonly string[] => textsIn(UNTOLD)

export const dropUntold = (payment: string): void =>
  together(() =>
    writeKeptJson(
      UNTOLD,
      textsIn(UNTOLD).filter((one) => one !== payment),
    ),
  )

/**
 * Looks for each open payment, and gives the chips of those that went out. Returns the payments whose chips it gave.
 * `find` returns the transaction, or null if nobody has it. If `find` throws, the payment stays open until the next
 * time.
 */
export async function settlePurchases(
  who: string,
  find: (txid: string) => Promise<string | null>,
): Promise<readonly Purchase[]> {
  // Notes that came with a wallet file may be out of date. Only the network's copy says which payments have had their
  // chips. Until that copy is read, chips could be given twice.
  if (readKept(keyOf('unread', who)) !== null) return []
  const settled: Purchase[] = []
  for (const purchase of openPurchases(who)) {
    const raw = await find(purchase.txid).catch(() => undefined)
    if (raw && creditPurchase(purchase, raw)) settled.push(purchase)
    else if (raw === null && timeSince(purchase.at) > OLD_MS) forgetPurchase(purchase.txid)
  }
  return settled
}
