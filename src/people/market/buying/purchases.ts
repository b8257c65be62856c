// Purchases under way. The payment's request is kept until the outcome is known: sent again unchanged, it is paid only once.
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
  /** Unix seconds, by this device's clock. */
  at: number
  request: SendRequest
  /** Where to ship it, sealed for this wallet alone. Missing once the seller needs to be told nothing more. */
  shipTo?: string
  /** The txid of the payment, once it is known to have gone out. */
  txid?: string
  /** The txid of the payment, noted when it is signed. It may not have gone out. */
  signed?: string
  /** The buyer knows that it is paid. If they don't, and press Buy again, they mean this purchase. */
  heard?: true
}

const isPurchase = (value: unknown): value is Purchase =>
  ['id', 'me', 'listing', 'title'].every((name) => typeof pick(value, name) === 'string') &&
  ['total', 'at'].every((name) => typeof pick(value, name) === 'number') &&
  typeof pick(value, 'request', 'to') === 'string'

const purchases = storedList(PURCHASES_KEY, isPurchase, writeNote)

export const subscribePurchases = purchases.subscribe
export const allPurchases = purchases.all

/**
 * Stores a purchase before it is paid. Throws if the device has no room for that, since after a crash nobody would know of the purchase.
 */
export const keepPurchase = (purchase: Purchase): void => purchases.mustAdd(purchase, 'your order')

export const forgetPurchase = ({ id }: Pick<Purchase, 'id'>): void => purchases.drop((entry) => entry.id === id)

function put(changed: Purchase): Purchase {
  const isSame = ({ id }: Purchase) => id === changed.id
  // The buyer may have heard that it is paid since the caller read this purchase.
  const heard = purchases.all().find(isSame)?.heard
  const next = heard ? { ...changed, heard } : changed
  purchases.replace(isSame, next)
  return next
}

/** The id of the purchase last found to be paid since the app started, by buyer and listing. */
const paidLast = new Map<string, string>()

export const lastPaid = (me: string, listing: string): string | undefined => paidLast.get(`${me} ${listing}`)

export function notePaid(purchase: Purchase, txid: string): Purchase {
  if (!purchase.txid) paidLast.set(`${purchase.me} ${purchase.listing}`, purchase.id)
  return put({ ...purchase, txid })
}

export const noteSigned = (purchase: Purchase, signed: string): Purchase => put({ ...purchase, signed })

export const noteAddress = (purchase: Purchase, shipTo: string): Purchase => put({ ...purchase, shipTo })

/** Drops the shipping address. Call this when the seller knows it, or when the buyer was told to send it to them in Chat. */
export const noteTold = ({ shipTo: _, ...purchase }: Purchase): Purchase => put(purchase)

export const noteHeard = (purchase: Purchase): Purchase => put({ ...purchase, heard: true })

/** A purchase of the listing that is paid, although the buyer never heard so, for example because the app was closed. */
export const unheardPurchase = (me: string, listing: string): Purchase | null =>
  purchases.all().find((entry) => entry.me === me && entry.listing === listing && entry.txid && !entry.heard) ?? null

/** A purchase of the listing that was noted for payment, but is not known to be paid yet. */
export const openPurchase = (me: string, listing: string): Purchase | null =>
  purchases.all().find((entry) => entry.me === me && entry.listing === listing && !entry.txid) ?? null

/**
 * Half of the time for which the wallet recognises a payment. A purchase that is sent again within this time is certainly not paid twice.
 */
const KNOWN_AGAIN_S = SAME_WISH_S / 2

export const isOld = ({ at }: Purchase): boolean => unixHere() - at > KNOWN_AGAIN_S
