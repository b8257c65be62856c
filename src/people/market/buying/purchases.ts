// Purchases on their way. What was sent to be paid is kept until its outcome is known: sent again as it is, it pays once.
import { unixHere } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { SAME_WISH_S } from '#common/paying/same-wish.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { PURCHASES_KEY } from '../kept.ts'

export interface Purchase {
  /** The signature of its order. */
  id: string
  /** The identity that buys. */
  me: string
  listing: string
  title: string
  seller: string | null
  /** Satoshis, without the miners' fee. */
  total: number
  toSeller: number
  inEscrow: boolean
  /** Unix seconds, by this device. */
  at: number
  request: SendRequest
  /** Where to ship it, sealed for this wallet alone, until the seller has been told. */
  shipTo?: string
  /** Once it is paid. */
  txid?: string
  /** Its payment, of which nobody said yet whether it went out. */
  signed?: string
  /** Its buyer knows that it is paid. Whoever does not, and presses Buy again, means this one. */
  heard?: true
}

const isPurchase = (value: unknown): value is Purchase =>
  ['id', 'me', 'listing', 'title'].every((name) => typeof pick(value, name) === 'string') &&
  ['total', 'at'].every((name) => typeof pick(value, name) === 'number') &&
  typeof pick(value, 'request', 'to') === 'string'

const purchases = storedList(PURCHASES_KEY, isPurchase, writeNote)

export const subscribePurchases = purchases.subscribe
export const allPurchases = purchases.all

/** Fails when the device cannot keep it: nobody would know of it after a crash. */
export const keepPurchase = (purchase: Purchase): void => purchases.mustAdd(purchase, 'your order')

export const forgetPurchase = ({ id }: Pick<Purchase, 'id'>): void => purchases.drop((entry) => entry.id === id)

function put(changed: Purchase): Purchase {
  const isSame = ({ id }: Purchase) => id === changed.id
  // The buyer may have heard of it while somebody else looked after it.
  const heard = purchases.all().find(isSame)?.heard
  const next = heard ? { ...changed, heard } : changed
  purchases.replace(isSame, next)
  return next
}

/** By buyer and listing, the purchase that was paid last since the app began. */
const paidLast = new Map<string, string>()

export const lastPaid = (me: string, listing: string): string | undefined => paidLast.get(`${me} ${listing}`)

export function notePaid(purchase: Purchase, txid: string): Purchase {
  if (!purchase.txid) paidLast.set(`${purchase.me} ${purchase.listing}`, purchase.id)
  return put({ ...purchase, txid })
}

export const noteSigned = (purchase: Purchase, signed: string): Purchase => put({ ...purchase, signed })

export const noteAddress = (purchase: Purchase, shipTo: string): Purchase => put({ ...purchase, shipTo })

/** The seller knows where to ship it, or the buyer was told to say it in the chat. */
export const noteTold = ({ shipTo: _, ...purchase }: Purchase): Purchase => put(purchase)

export const noteHeard = (purchase: Purchase): Purchase => put({ ...purchase, heard: true })

/** The purchase of a listing that is paid, while its buyer never heard so: the app ended in between. */
export const unheardPurchase = (me: string, listing: string): Purchase | null =>
  purchases.all().find((entry) => entry.me === me && entry.listing === listing && entry.txid && !entry.heard) ?? null

/** The purchase of a listing that was sent, and of which nobody knows whether it is paid. */
export const openPurchase = (me: string, listing: string): Purchase | null =>
  purchases.all().find((entry) => entry.me === me && entry.listing === listing && !entry.txid) ?? null

/** Half as long as the wallet knows a payment again: what is sent once more by then is surely the same one. */
const KNOWN_AGAIN_S = SAME_WISH_S / 2

export const isOld = ({ at }: Purchase): boolean => unixHere() - at > KNOWN_AGAIN_S
