// Buys a listing with one payment, which also carries the signed order. The order is never paid twice, even if an answer is lost or the app
// is closed in the middle.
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
import { payKept } from '../../paying/pay-kept.ts'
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

/** A purchase that pays the network no share pays one satoshi to this address, so that anyone can find it on the chain. */
function marketAddress(): string {
  marker ??= addressOf(publicKeyOf(sha256(utf8(MARKER))))
  return marker
}

/** What a purchase would cost and whom it would pay, for the question to the buyer. */
export interface Deal {
  me: string
  listing: MarketListing
  /** Everything that leaves the wallet, without the miners' fee. */
  total: number
  /** The part that the seller gets. */
  toSeller: number
  inEscrow: boolean
  /** "" if nothing is shipped. */
  shipTo: string
  /** A new quote, or an earlier purchase whose outcome is still unknown. */
  pay: { quote: MarketQuote; isSafe: boolean } | { before: Purchase }
  wish: Wish
  /**
   * The id of the purchase of this listing that was last found to be paid. If another one is found before the buyer agrees, they have
   * already bought it.
   */
  paidBefore: string | undefined
}

interface DealWish extends Wish {
  shipTo?: string
  /** What one item costs if not the listing's price: the amount of an accepted offer or of the winning bid. */
  price?: number
}

/**
 * Finds out what a purchase would cost, for the question to the buyer. Throws if the network's total does not match the price. If an
 * earlier purchase of this listing is still open, finds out first what became of it.
 */
export async function dealFor(listing: MarketListing, wish: DealWish = {}): Promise<Deal> {
  const { qty = 1, price = listing.price } = wish
  const shipTo = listing.kind === 'good' ? shippingText(wish.shipTo ?? '') : ''
  const { address: me } = await window.quenrix.wallet.identityAddress()
  const paidBefore = lastPaid(me, listing.txid)
  const before = await settleEarlier(me, listing.txid, shipTo)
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
  // Anyone can list a piece that is not theirs. Without a sale lock, which hands the piece over with the payment, only an escrow protects
  // the buyer.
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
 * The largest part of what the buyer pays that the network may keep; it usually keeps 2 percent. Up to 1,000 satoshis are accepted in any
 * case.
 */
export const SHARE_MAX = 0.1

/**
 * Throws if the quote would pay anybody but the person who signed the listing and, with its share, the network. Also throws if the listing
 * shows another currency than they signed or, with `isAtPrice`, another price. Returns whether it is certain that nobody can open the
 * escrow's lock without the buyer or the seller.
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
 * Asks the user before paying into a lock that could not be checked. A network may name its escrow's keys in its own way, and the wallet
 * only learns that way when it signs for a first escrow.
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

/** Thrown instead of paying a second time. It is not bad news: the user has already bought what they wanted. */
export class BoughtBefore extends Failure {
  constructor() {
    super('refused', 'Your earlier payment went out after all: the order is under "My orders". Nothing was paid now.')
  }
}

/**
 * Returns the error that tells buyers they have already bought this. Also notes that they know now, so their next press buys another one.
 */
function boughtBefore(me: string, listing: string): BoughtBefore {
  const unheard = unheardPurchase(me, listing)
  if (unheard) noteHeard(unheard)
  return new BoughtBefore()
}

/**
 * Finds out what became of an earlier purchase of this listing. Throws `BoughtBefore` if it was paid and the buyer never heard so. Returns
 * the purchase if it has to be sent again, and null if there is nothing to send. `shipTo` is the address that the buyer has typed now; it
 * replaces the earlier one.
 */
async function settleEarlier(me: string, listing: string, shipTo = ''): Promise<Purchase | null> {
  if (unheardPurchase(me, listing)) throw boughtBefore(me, listing)
  const open = openPurchase(me, listing)
  if (!open) return null
  const isHeard = hearing()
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
  /** "sent", "none", or why the seller was not told where to ship it. */
  shipped: string
}

const underWay = new Map<string, Promise<Bought>>()

/** Pays for a deal. A second call for the same listing while the first one runs counts as the same purchase. */
export const buyListing = (deal: Deal): Promise<Bought> => once(deal.me, deal.listing.txid, () => pay(deal))

function once(me: string, listing: string, work: () => Promise<Bought>): Promise<Bought> {
  const key = `${me} ${listing}`
  const running = underWay.get(key) ?? work().finally(() => underWay.delete(key))
  underWay.set(key, running)
  return running
}

async function pay(deal: Deal): Promise<Bought> {
  const { me, listing, pay } = deal
  await checkStillInFront(me)
  // While the question was open, an earlier purchase was found to be paid.
  if (lastPaid(me, listing.txid) !== deal.paidBefore) throw boughtBefore(me, listing.txid)
  // The question may have been open for an hour. Ask for another quote, which the network refuses if the listing is gone or has changed.
  if ('quote' in pay && !openPurchase(me, listing.txid)) await quoteFor(listing.txid, deal.wish)
  return settle(openPurchase(me, listing.txid) ?? ('before' in pay ? pay.before : await order(deal, pay)))
}

async function settle(purchase: Purchase): Promise<Bought> {
  // The order and its escrow name the buyer, so no other wallet could sign for the money later.
  await checkStillInFront(purchase.me)
  const isHeard = hearing()
  const txid = await sendPayment(purchase)
  return { txid, total: purchase.total, shipped: await finish(purchase, txid, isHeard) }
}

/** Sends the very same payment again for a purchase whose answer was lost. */
export const payAgain = ({ me, listing }: Purchase): Promise<Bought> =>
  once(me, listing, async () => {
    const before = await settleEarlier(me, listing)
    if (!before) throw new Failure('refused', 'It was never paid. Buy it again from its listing.')
    return settle(before)
  })

/** Signs the order and writes down what will be sent, after the user's yes to an unknown lock or a new address of the network. */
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

/** Sends the payment, for the first time or again; returns its txid. */
async function sendPayment(purchase: Purchase): Promise<string> {
  try {
    return (
      await payKept({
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
 * Tells the seller where to ship a purchase. Returns "sent", "none" if there is nothing to ship, or why it failed. If the orders are read
 * at the same time, the seller is still told only once.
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
 * Notes that a purchase is paid, and tells the seller where to ship it. If the seller can't be told now, that is tried again when the
 * orders are read. Unless the wallet was locked in the meantime, the buyer counts as having heard of the payment.
 */
async function finish(purchase: Purchase, txid: string, isHeard: () => boolean): Promise<string> {
  const paid = notePaid(purchase, txid)
  const shipped = await tellSeller(paid)
  const told = isTold(shipped) ? noteTold(paid) : paid
  if (isHeard()) noteHeard(told)
  return shipped
}

const isTold = (shipped: string): boolean => shipped === 'none' || shipped === 'sent'

/** What to tell the buyer for `Bought.shipped`; "" if there was nothing to ship. */
export function shippedText(shipped: string): string {
  if (shipped === 'none') return ''
  if (shipped === 'sent') return ' Your shipping address went to the seller alone, sealed.'
  return ` Your shipping address could not be sent (${shipped}): send it to the seller in Chat.`
}

const scriptOf = ({ request }: Purchase): string => {
  const last = request.extraOutputs?.at(-1)
  return last && 'lockingScriptHex' in last ? last.lockingScriptHex : ''
}

/** The order whose payment carries this purchase's record; null if there is none, undefined while nobody can say. */
async function orderOf(
  purchase: Purchase,
  { buying }: MarketOrders,
): Promise<Pick<MarketOrder, 'txid'> | null | undefined> {
  const script = scriptOf(purchase)
  const at = purchase.at + unixNow() - unixHere()
  let isOpen = false
  for (const bought of buying) {
    // Allow for clocks that are wrong by up to a day.
    if (bought.ts < at - 86_400) continue
    const raw = await rawTransaction(bought.txid).catch(() => undefined)
    if (raw?.includes(script)) return bought
    isOpen ||= raw === undefined
  }
  if (isOpen) return undefined
  // The payment may have gone out although the network lists no such order, so ask the chain.
  const { signed } = purchase
  if (!signed) return null
  return rawTransaction(signed).then(
    (raw) => (raw ? { txid: signed } : null),
    () => undefined,
  )
}

/**
 * Finds out what became of purchases, from the orders that were just read; returns what the buyer should know. If an address can't be sent
 * to the seller, the wallet gives up after half a day, but only when the buyer gets to read that (`isHeard`).
 */
export async function settlePurchases(
  purchases: readonly Purchase[],
  orders: MarketOrders,
  isHeard: boolean,
): Promise<string[]> {
  const news: string[] = []
  for (const purchase of purchases) {
    const order = purchase.txid ? null : await orderOf(purchase, orders)
    const txid = purchase.txid ?? order?.txid
    if (!txid) {
      // Half a day has passed without an order or a payment on chain, so the payment never went out.
      if (order === null && isOld(purchase)) forgetPurchase(purchase)
      continue
    }
    // The seller may not have been told yet, because the app was closed or the chat did not answer.
    const paid = notePaid(purchase, txid)
    const shipped = await tellSeller(paid)
    if (!isTold(shipped)) {
      news.push(`${purchase.title}:${shippedText(shipped)}`)
      if (!isHeard || !isOld(purchase)) continue
    }
    noteTold(paid)
    // Keep the purchase until the reader lists the order, which would not be shown otherwise, and until the buyer knows that it is paid.
    const isKnown = isHeard || purchase.heard || isOld(purchase)
    if (isKnown && orders.buying.some((order) => order.txid === txid)) forgetPurchase(purchase)
  }
  return news
}
