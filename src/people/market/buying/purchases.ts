// Stores purchases until the reader lists their order, or until it is certain that they were not paid. If a stored
// payment is sent again unchanged, it is still only paid once.
import { unixHere } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { requestSum } from '#common/paying/noted-sum.ts'
import { SAME_WISH_S } from '#common/paying/same-wish.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { PURCHASES_KEY } from '../kept.ts'

export interface Purchase {
  /** The signature of the order. */
  id: string
  /** The address of the buyer's identity. */
  me: string
  listing: string
  title: string
  seller: string | null
  /** The satoshis that the buyer pays, without the miners' fee. */
  total: number
  toSeller: number
  inEscrow: boolean
  /** The time of the order in Unix seconds, by the clock of the phone that signed it. */
  at: number
  request: SendRequest
  /**
   * The shipping address, encrypted for this wallet. Not set if nothing is shipped, or once the app no longer has to
   * send it.
   */
  shipTo?: string
  /** The payment's txid. Only set when it is certain that the payment went out. */
  txid?: string
  /** The payment's txid, stored when the payment was signed. The payment may never have gone out. */
  signed?: string
  /** Set if the buyer knows that this is paid. Until then, pressing "Buy" again never buys a second one. */
  heard?: true
}

const isPurchase = (value: unknown): value is Purchase =>
  ['id', 'me', 'listing', 'title'].every((name) => typeof pick(value, name) === 'string') &&
  typeof pick(value, 'at') === 'number' &&
  typeof pick(value, 'request', 'to') === 'string' &&
  requestSum(pick(value, 'request')) === pick(value, 'total')

const purchases = storedList(PURCHASES_KEY, isPurchase, writeNote)

export const subscribePurchases = purchases.subscribe
export const allPurchases = purchases.all

/**
 * Stores a purchase before it is paid. Throws if the device is full: the purchase would be forgotten if the app is
 * closed.
 */
export const keepPurchase = (purchase: Purchase): void => purchases.mustAdd(purchase, 'your order')

export const forgetPurchase = ({ id }: Pick<Purchase, 'id'>): void => purchases.drop((entry) => entry.id === id)

function put(changed: Purchase): Purchase {
  const isSame = ({ id }: Purchase) => id === changed.id
  // Keep `heard`: in the meantime, the buyer may have been told that this is paid.
  const heard = purchases.all().find(isSame)?.heard
  const next = heard ? { ...changed, heard } : changed
  purchases.replace(isSame, next)
  return next
}

/**
 * The id of the purchase that was last found to be paid, for each buyer and listing. Forgotten when the app is closed.
 */
const lastPaidIds = new Map<string, string>()

export const lastPaid = (me: string, listing: string): string | undefined => lastPaidIds.get(`${me} ${listing}`)

export function notePaid(purchase: Purchase, txid: string): Purchase {
  if (!purchase.txid) lastPaidIds.set(`${purchase.me} ${purchase.listing}`, purchase.id)
  return put({ ...purchase, txid })
}

export const noteSigned = (purchase: Purchase, signed: string): Purchase => put({ ...purchase, signed })

export const noteAddress = (purchase: Purchase, shipTo: string): Purchase => put({ ...purchase, shipTo })

/** Removes the shipping address, because the seller knows it, or because the buyer was told to send it in the chat. */
export const noteTold = ({ shipTo: _, ...purchase }: Purchase): Purchase => put(purchase)

export const noteHeard = (purchase: Purchase): Purchase => put({ ...purchase, heard: true })

/** Returns a purchase of this listing that is paid, but whose buyer does not know that yet. */
export const unheardPurchase = (me: string, listing: string): Purchase | null =>
  purchases.all().find((entry) => entry.me === me && entry.listing === listing && entry.txid && !entry.heard) ?? null

/** Returns a purchase of this listing that may or may not have been paid. */
export const openPurchase = (me: string, listing: string): Purchase | null =>
  purchases.all().find((entry) => entry.me === me && entry.listing === listing && !entry.txid) ?? null

/** For how long a purchase can safely be paid again. The wallet recognises a repeated payment for twice this time. */
const KNOWN_AGAIN_S = SAME_WISH_S / 2

export const isOld = ({ at }: Purchase): boolean => unixHere() - at > KNOWN_AGAIN_S
