// Buys a listing. One transaction pays for it and carries the signed order. Nobody pays twice, even if an answer gets
// lost or the app is closed in the middle.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { agreeToPayees } from '#chain/payments/known-payees.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { utf8 } from '#common/bytes.ts'
import { unixHere, unixNow } from '#common/clock.ts'
import { Failure, isCalledOff, messageOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import type { ExtraOutput } from '#common/types/payments.ts'
import { phone } from '#phone/phone.ts'
import { payOnce } from '../../paying/pay-once.ts'
import { checkStillInFront } from '../../signer.ts'
import { isGuarded } from '../escrow/key-names.ts'
import type { MarketListing } from '../listing.ts'
import { isOfOneCurrency, sellerOf } from '../on-chain.ts'
import { type MarketOrder, type MarketOrders, readOrders } from '../reading.ts'
import { market } from '../records.ts'
import { bsvText } from '../texts.ts'
import {
  forgetPurchase,
  isOld,
  keepPurchase,
  lastPaid,
  noteAddress,
  noteHeard,
  notePaid,
  noteSigned,
  noteTold,
  openPurchase,
  type Purchase,
  unheardPurchase,
} from './purchases.ts'
import { checkTotal, type MarketQuote, quoteFor, sellerPart, sumOf, type Wish } from './quote.ts'
import { sendShipping, shippingText } from './shipping.ts'

const MARKER = 'the market'
let marker: string | null = null

/**
 * The market's address. A purchase that pays nothing to the network sends one satoshi to this address, so that the
 * purchase can be found on the chain.
 */
function marketAddress(): string {
  marker ??= addressOf(publicKeyOf(sha256(utf8(MARKER))))
  return marker
}

/** A purchase that the buyer has not confirmed yet: what it costs, and who gets the money. */
export interface Deal {
  me: string
  listing: MarketListing
  /** The satoshis that the buyer pays, without the miners' fee. */
  total: number
  /** The satoshis for the seller, including those that go into the escrow first. */
  toSeller: number
  inEscrow: boolean
  /** The address to ship the order to; empty if nothing is shipped. */
  shipTo: string
  /** A new quote, or an earlier purchase that may or may not have been paid. */
  pay: { quote: MarketQuote; isSafe: boolean } | { before: Purchase }
  wish: Wish
  /**
   * The id of the purchase of this listing that was last found to be paid. If this has changed when the buyer confirms,
   * they have already bought the listing.
   */
  paidBefore: string | undefined
}

interface DealWish extends Wish {
  shipTo?: string
  /** The price of one item, if it is not the listing's price. Set for an accepted offer or a won auction. */
  price?: number
}

/**
 * Prepares a purchase, so that the buyer can confirm it. Throws if the network's total does not match the price. First
 * finds out what came of an earlier try to buy this listing.
 */
export async function dealFor(listing: MarketListing, wish: DealWish = {}): Promise<Deal> {
  const isHeard = hearing()
  const { qty = 1, price = listing.price } = wish
  const shipTo = listing.kind === 'good' ? shippingText(wish.shipTo ?? '') : ''
  const { address: me } = await window.quenrix.wallet.identityAddress()
  const paidBefore = lastPaid(me, listing.txid)
  const before = await settleEarlier(me, listing.txid, isHeard, shipTo)
  if (before) {
    const { total, toSeller, inEscrow } = before
    const told = bsvText(total)
    await checkTotal(total, price * qty, listing.currency).catch(() => {
      throw new Failure(
        'refused',
        `You tried to buy this for ${told} before and got no answer. Finish that under "My orders" first.`,
      )
    })
    return { me, listing, total, toSeller, inEscrow, shipTo, pay: { before }, wish, paidBefore }
  }
  const quote = withMarker(await quoteFor(listing.txid, wish))
  const total = sumOf(quote.outputs)
  await checkTotal(total, price * qty, listing.currency)
  const inEscrow = quote.outputs.some(({ role }) => role === 'escrow')
  // Only an escrow protects the buyer here: anybody can list a piece that belongs to somebody else.
  if (listing.kind === 'ordinal' && !inEscrow)
    throw new Failure(
      'refused',
      'You would pay before you get this piece, with no escrow to hold the money until then. Nothing was paid. Pieces that come with the payment are under "ordinals for sale".',
    )
  const isSafe = await checkPayees(quote, listing, wish.price === undefined)
  const toSeller = sellerPart(quote.outputs)
  return { me, listing, total, toSeller, inEscrow, shipTo, pay: { quote, isSafe }, wish, paidBefore }
}

/**
 * The largest share of the total that the network may keep. It usually keeps 2 percent. Up to 1,000 satoshis are
 * accepted in any case.
 */
export const SHARE_MAX = 0.1

/**
 * Throws if the quote pays anybody except the seller, an escrow and, up to `SHARE_MAX`, the network. Also throws if the
 * seller did not sign the price and currency that the listing shows. For an accepted offer or a won auction,
 * `isAtPrice` is false: then only the currency counts, and it must be the same in all older versions of the listing.
 * Returns whether every escrow in the quote is certainly safe (see `isGuarded`).
 */
async function checkPayees({ outputs, nonce, record }: MarketQuote, listing: MarketListing, isAtPrice: boolean) {
  const seller = await sellerOf(listing.txid)
  const isAsked = seller.asks?.price === listing.price && seller.asks.currency === listing.currency
  if (isAtPrice && !isAsked)
    throw new Failure(
      'refused',
      'The network shows a different price from the one its seller asks, so nothing was paid.',
    )
  if (!isAtPrice && (seller.asks?.currency !== listing.currency || !(await isOfOneCurrency(seller))))
    throw new Failure(
      'refused',
      'This was for sale in another currency before, so your offer may have been in that one. Nothing was paid.',
    )
  const isForSeller = outputs.every(({ role, ...output }) => {
    if (role === 'escrow') return 'script' in output
    return role !== 'seller' || ('to' in output && output.to === seller.address)
  })
  const isNamed = !listing.seller_addr || listing.seller_addr === seller.address
  if (!isForSeller || !isNamed || sumOf(outputs) - sellerPart(outputs) > Math.max(1_000, sumOf(outputs) * SHARE_MAX))
    throw new Failure('refused', 'The network would pay somebody other than the seller, so nothing was paid.')
  const sides = { buyer: await window.quenrix.wallet.identityPub(), seller: seller.pub }
  const order = { listing: listing.txid, ...record, nonce }
  return outputs.every((output) => !('script' in output) || isGuarded(output.script, order, sides))
}

/**
 * Asks the user before they pay into an escrow that could not be checked. The network may build the escrow's keys in a
 * way that the wallet does not know yet.
 */
async function agreeToLock(total: number): Promise<void> {
  const yes = await phone.dialogs.confirm({
    title: 'Pay into an unknown lock?',
    message:
      'The network says that the money waits in escrow. Quenrix could not check that you and the seller guard it, so you could lose it at once.',
    yes: `Pay ${bsvText(total)}`,
    no: 'Cancel',
  })
  if (!yes) throw new Failure('declined', 'Nothing was paid.')
}

function withMarker(quote: MarketQuote): MarketQuote {
  if (quote.outputs.some(({ role }) => role === 'market')) return quote
  return { ...quote, outputs: [...quote.outputs, { role: 'market', to: marketAddress(), sats: 1 }] }
}

/** Thrown instead of paying a second time. The user has already bought what they wanted. */
export class BoughtBefore extends Failure {
  constructor() {
    super('refused', 'Your earlier payment went out after all: the order is under "My orders". Nothing was paid now.')
  }
}

/**
 * Returns the error that tells buyers they have already bought this. After that, a new `Deal` buys another one, unless
 * the wallet was locked before they could see the error.
 */
function boughtBefore(me: string, listing: string, isHeard: () => boolean): BoughtBefore {
  const unheard = unheardPurchase(me, listing)
  if (unheard && isHeard()) noteHeard(unheard)
  return new BoughtBefore()
}

/**
 * Finds out what came of an earlier try to buy this listing. Throws `BoughtBefore` if it was paid and the buyer does
 * not know that yet. Throws another error if the try is old, and nobody can say whether it was paid. Returns the
 * purchase if its payment has to be sent again, otherwise null. `shipTo` replaces the earlier address.
 */
async function settleEarlier(
  me: string,
  listing: string,
  isHeard: () => boolean,
  shipTo = '',
): Promise<Purchase | null> {
  if (unheardPurchase(me, listing)) throw boughtBefore(me, listing, isHeard)
  const open = openPurchase(me, listing)
  if (!open) return null
  const before = shipTo ? noteAddress(open, await window.quenrix.wallet.varnokKept('seal', shipTo)) : open
  const orders = await readOrders(me).catch(() => null)
  const paid = orders ? await orderOf(before, orders) : undefined
  if (paid) {
    await finish(before, paid.txid, isHeard)
    throw new BoughtBefore()
  }
  if (!isOld(before)) return before
  if (paid === undefined)
    throw new Failure(
      'busy',
      'You tried to buy this before, and that payment may have gone out. Nothing was paid now. Try again later.',
    )
  forgetPurchase(before)
  return null
}

interface Bought {
  /** The txid of the payment, which is also the order's id. */
  txid: string
  total: number
  /**
   * Whether the seller was told the shipping address: "sent", "none" if there is nothing to ship, or the reason why
   * not.
   */
  shipped: string
}

const underWay = new Map<string, Promise<Bought>>()
/** Tells whether the buyer can still see the outcome of their latest press, by buyer and listing. */
const latestPress = new Map<string, () => boolean>()

/** Pays for a purchase. If another payment for the same listing is still running, returns its result instead. */
export const buyListing = (deal: Deal): Promise<Bought> =>
  once(deal.me, deal.listing.txid, (isHeard) => pay(deal, isHeard))

function once(me: string, listing: string, work: (isHeard: () => boolean) => Promise<Bought>): Promise<Bought> {
  const key = `${me} ${listing}`
  latestPress.set(key, hearing())
  const isHeard = () => latestPress.get(key)?.() === true
  const running = underWay.get(key) ?? work(isHeard).finally(() => underWay.delete(key))
  underWay.set(key, running)
  return running
}

async function pay(deal: Deal, isHeard: () => boolean): Promise<Bought> {
  const { me, listing, pay } = deal
  await checkStillInFront(me)
  // If this has changed, an earlier purchase was found to be paid while the buyer was deciding.
  if (lastPaid(me, listing.txid) !== deal.paidBefore) throw boughtBefore(me, listing.txid, isHeard)
  // The buyer may have taken long to decide. This second quote fails if the listing is gone or has changed.
  if ('quote' in pay && !openPurchase(me, listing.txid)) await quoteFor(listing.txid, deal.wish)
  const purchase = openPurchase(me, listing.txid) ?? ('before' in pay ? pay.before : await order(deal, pay))
  return payAndFinish(purchase, isHeard)
}

async function payAndFinish(purchase: Purchase, isHeard: () => boolean): Promise<Bought> {
  // Only the wallet that signed the order can later sign for its escrow, so the same wallet has to pay.
  await checkStillInFront(purchase.me)
  const txid = await sendPayment(purchase)
  return { txid, total: purchase.total, shipped: await finish(purchase, txid, isHeard) }
}

/** Tries to pay for an earlier purchase again, if nobody knows whether it was paid. Sends exactly the same payment. */
export const payAgain = ({ me, listing }: Purchase): Promise<Bought> =>
  once(me, listing, async (isHeard) => {
    const before = await settleEarlier(me, listing, isHeard)
    if (!before) throw new Failure('refused', 'It was never paid. Buy it again from its listing.')
    return payAndFinish(before, isHeard)
  })

/**
 * Signs the order and stores the purchase, before anything is paid. Asks the user first if the escrow can't be checked,
 * or if the network wants its share at a new address.
 */
async function order(
  { me, listing, total, toSeller, inEscrow, shipTo }: Deal,
  { quote, isSafe }: { quote: MarketQuote; isSafe: boolean },
): Promise<Purchase> {
  const main = quote.outputs.find((output) => 'to' in output)
  if (!main || !('to' in main)) throw new Failure('refused', 'the quote has nowhere to pay')
  if (!isSafe) await agreeToLock(total)
  const toNetwork = quote.outputs.filter((output) => output.role === 'market' && 'to' in output && output.sats > 1)
  await agreeToPayees({
    name: 'house market',
    keys: toNetwork.flatMap((output) => ('to' in output ? output.to : [])),
    satoshis: total,
    title: 'Pay the network at a new address?',
    message: 'It wants its share of the price at a different address than last time. The seller still gets theirs.',
  })
  await checkStillInFront(me)
  const { ship_to: _, ...record } = quote.record
  const signed = await market.sign(record as typeof quote.record)
  const others = quote.outputs
    .filter((output) => output !== main)
    .map(
      (output): ExtraOutput =>
        'to' in output
          ? { to: output.to, satoshis: output.sats }
          : { lockingScriptHex: output.script, satoshis: output.sats },
    )
  const purchase: Purchase = {
    id: signed.sig,
    me,
    listing: listing.txid,
    title: listing.title,
    seller: listing.seller_addr,
    total,
    toSeller,
    inEscrow,
    at: unixHere(),
    request: {
      to: main.to,
      satoshis: main.sats,
      extraOutputs: [...others, { lockingScriptHex: recordScript('morvik-order', signed), satoshis: 0 }],
    },
    ...(shipTo && { shipTo: await window.quenrix.wallet.varnokKept('seal', shipTo) }),
  }
  keepPurchase(purchase)
  return purchase
}

/** Sends the payment of a purchase, and returns its txid. Sending it again is safe. */
async function sendPayment(purchase: Purchase): Promise<string> {
  try {
    return (
      await payOnce({
        ...purchase.request,
        called: purchase.title,
        onSigned: ({ txid }) => void noteSigned(purchase, txid),
      })
    ).txid
  } catch (error) {
    if (isCalledOff(error)) forgetPurchase(purchase)
    throw error
  }
}

/**
 * Tells the seller where to ship a purchase. Returns "sent", "none" if there is no address to send, or why it failed.
 * Several calls at the same time send only one message.
 */
const tellSeller = joined(tellAddress, { wishOf: ([{ id }]) => id })

async function tellAddress({ txid, seller, shipTo }: Purchase): Promise<string> {
  if (!shipTo) return 'none'
  if (!seller) return 'nobody knows who sells it'
  try {
    await sendShipping(txid ?? '', seller, await window.quenrix.wallet.varnokKept('open', shipTo))
    return 'sent'
  } catch (error) {
    return messageOf(error)
  }
}

/**
 * Stores that a purchase is paid, and sends the shipping address to the seller. If sending fails, it is tried again
 * when the orders are read. Unless the wallet was locked in the meantime, also stores that the buyer knows of the
 * payment.
 */
async function finish(purchase: Purchase, txid: string, isHeard: () => boolean): Promise<string> {
  const paid = notePaid(purchase, txid)
  const shipped = await tellSeller(paid)
  const told = isTold(shipped) ? noteTold(paid) : paid
  if (isHeard()) noteHeard(told)
  return shipped
}

const isTold = (shipped: string): boolean => shipped === 'none' || shipped === 'sent'

/** A sentence for the buyer about `Bought.shipped`. Empty if there was nothing to ship. */
export function shippedText(shipped: string): string {
  if (shipped === 'none') return ''
  if (shipped === 'sent') return ' Your shipping address went to the seller alone, sealed.'
  return ` Your shipping address could not be sent (${shipped}): send it to the seller in Chat.`
}

const scriptOf = ({ request }: Purchase): string => {
  const last = request.extraOutputs?.at(-1)
  return last && 'lockingScriptHex' in last ? last.lockingScriptHex : ''
}

/** Returns the order that came of this purchase; null if there is none, undefined if that is unknown. */
async function orderOf(
  purchase: Purchase,
  { buying }: MarketOrders,
): Promise<Pick<MarketOrder, 'txid'> | null | undefined> {
  const script = scriptOf(purchase)
  const at = purchase.at + unixNow() - unixHere()
  let isOpen = false
  for (const bought of buying) {
    // The clocks may differ by up to a day.
    if (bought.ts < at - 86_400) continue
    const raw = await rawTransaction(bought.txid).catch(() => undefined)
    if (raw?.includes(script)) return bought
    isOpen ||= raw === undefined
  }
  if (isOpen) return undefined
  // The network lists no such order, but the payment may still be on the chain.
  const { signed } = purchase
  if (!signed) return null
  return rawTransaction(signed).then(
    (raw) => (raw ? { txid: signed } : null),
    () => undefined,
  )
}

/**
 * Finishes purchases that were interrupted. If a shipping address could not be sent to the seller, returns a text that
 * says so. After half a day, the app gives up on that address, but only if the buyer sees the text (`isHeard`).
 */
export async function settlePurchases(
  purchases: readonly Purchase[],
  orders: MarketOrders,
  isHeard: () => boolean,
): Promise<string[]> {
  const news: string[] = []
  for (const purchase of purchases) {
    const order = purchase.txid ? null : await orderOf(purchase, orders)
    const txid = purchase.txid ?? order?.txid
    if (!txid) {
      // If there is neither an order nor a payment after half a day, nothing was paid.
      if (order === null && isOld(purchase)) forgetPurchase(purchase)
      continue
    }
    // The seller may still need the shipping address, if the app was closed or the chat did not answer.
    const paid = notePaid(purchase, txid)
    const shipped = await tellSeller(paid)
    if (!isTold(shipped)) {
      news.push(`${purchase.title}:${shippedText(shipped)}`)
      if (!isHeard() || !isOld(purchase)) continue
    }
    noteTold(paid)
    // Keep the purchase until the reader lists the order. Also keep it until the buyer knows of the payment, but only
    // for half a day.
    const isKnown = isHeard() || purchase.heard || isOld(purchase)
    if (isKnown && orders.buying.some((order) => order.txid === txid)) forgetPurchase(purchase)
  }
  return news
}
