// Buys a thing: one payment that carries the signed order. It is never paid twice, whatever is lost or ends in the middle.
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

/** Every purchase pays this address a satoshi, so that anybody finds the market's payments on the chain. */
function marketAddress(): string {
  marker ??= addressOf(publicKeyOf(sha256(utf8(MARKER))))
  return marker
}

/** What a purchase comes to, before anybody agrees to it. */
export interface Deal {
  me: string
  listing: MarketListing
  /** All that leaves the wallet, but for the miners' fee. */
  total: number
  /** The part that the seller gets. */
  toSeller: number
  inEscrow: boolean
  /** "" for what is not shipped. */
  shipTo: string
  /** New, or sent before without an answer. */
  pay: { quote: MarketQuote; isSafe: boolean } | { before: Purchase }
  wish: Wish
  /** The user's purchase of the same that was paid last by then. */
  paidBefore: string | undefined
}

interface DealWish extends Wish {
  shipTo?: string
  /** What one costs where it is not the listing's price: of an accepted offer, of a won auction. */
  price?: number
}

/** Asks what a listing costs now, and refuses a sum that is not its price. */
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
  // Anybody can list anybody's piece: only a sale lock hands one over with the payment.
  if (listing.kind === 'ordinal' && !inEscrow)
    throw new Failure(
      'refused',
      'You would pay before you get this piece, with no escrow to hold the money until then. Nothing was paid. Pieces that come with the payment are under "ordinals for sale".',
    )
  const isSafe = await checkPayees(quote, listing, wish.price === undefined)
  const toSeller = sellerPart(quote.outputs)
  return { me, listing, total, toSeller, inEscrow, shipTo, pay: { quote, isSafe }, wish, paidBefore }
}

/** The network keeps 2 percent: one that wants much more is not the network. Sellers are told that it is no more than this. */
export const SHARE_MAX = 0.1

/**
 * Refuses a quote that pays somebody else than who signed the listing, or asks more than they do. Answers whether the escrow's
 * lock is surely one that needs buyer or seller.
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

/** A network may name its escrow's keys in a way of its own: until one was seen, nobody here can say who opens it. */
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

/** Thrown in place of a second payment. No bad news: what was wanted is bought. */
export class BoughtBefore extends Failure {
  constructor() {
    super('refused', 'Your earlier payment went out after all: the order is under "My orders". Nothing was paid now.')
  }
}

/** The purchase of before whose answer was lost, when it still may have to be sent. `shipTo`: as its buyer typed it now. */
async function settleEarlier(me: string, listing: string, shipTo = ''): Promise<Purchase | null> {
  const unheard = unheardPurchase(me, listing)
  if (unheard) {
    noteHeard(unheard)
    throw new BoughtBefore()
  }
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
  /** Of the payment: the order's id. */
  txid: string
  total: number
  /** "sent", "none", or why the seller was not told where to ship it. */
  shipped: string
}

const underWay = new Map<string, Promise<Bought>>()

/** Pays. A second call for the same listing while the first runs is the same purchase. */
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
  // An earlier press was paid while the question stood open.
  if (lastPaid(me, listing.txid) !== deal.paidBefore) throw new BoughtBefore()
  // The question may have stood open for an hour: the network refuses a price for what is gone or has changed.
  if ('quote' in pay && !openPurchase(me, listing.txid)) await quoteFor(listing.txid, deal.wish)
  return settle(openPurchase(me, listing.txid) ?? ('before' in pay ? pay.before : await order(deal, pay)))
}

async function settle(purchase: Purchase): Promise<Bought> {
  // The order and its escrow name the buyer: nobody else can sign for what arrives.
  await checkStillInFront(purchase.me)
  const isHeard = hearing()
  const txid = await sendPayment(purchase)
  return { txid, total: purchase.total, shipped: await finish(purchase, txid, isHeard) }
}

/** Sends a purchase whose answer was lost once more: the very same payment. */
export const payAgain = ({ me, listing }: Purchase): Promise<Bought> =>
  once(me, listing, async () => {
    const before = await settleEarlier(me, listing)
    if (!before) throw new Failure('refused', 'It was never paid. Buy it again from its listing.')
    return settle(before)
  })

/** Signs the order, and writes down what will be sent. */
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

/** Sends the payment, for the first time or again; gives its txid. */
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
 * Tells the seller where to ship it: "sent", "none" when there is nothing to ship, or why it could not be. Whoever reads the orders
 * meanwhile tells it no second time.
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
 * Notes that it is paid, and tells the seller where to ship it; what could not be told is told when the orders are read. Its buyer
 * hears of it next, unless they locked the wallet.
 */
async function finish(purchase: Purchase, txid: string, isHeard: () => boolean): Promise<string> {
  const paid = notePaid(purchase, txid)
  const shipped = await tellSeller(paid)
  const told = isTold(shipped) ? noteTold(paid) : paid
  if (isHeard()) noteHeard(told)
  return shipped
}

const isTold = (shipped: string): boolean => shipped === 'none' || shipped === 'sent'

/** How `shipped` of a purchase is told; "" when there was nothing to ship. */
export function shippedText(shipped: string): string {
  if (shipped === 'none') return ''
  if (shipped === 'sent') return ' Your shipping address went to the seller alone, sealed.'
  return ` Your shipping address could not be sent (${shipped}): send it to the seller in Chat.`
}

const scriptOf = ({ request }: Purchase): string => {
  const last = request.extraOutputs?.at(-1)
  return last && 'lockingScriptHex' in last ? last.lockingScriptHex : ''
}

/** The order that a purchase became: the one whose payment carries its record. Undefined while nobody can say. */
async function orderOf(
  purchase: Purchase,
  { buying }: MarketOrders,
): Promise<Pick<MarketOrder, 'txid'> | null | undefined> {
  const script = scriptOf(purchase)
  const at = purchase.at + unixNow() - unixHere()
  let isOpen = false
  for (const bought of buying) {
    // A clock may be wrong by a while.
    if (bought.ts < at - 86_400) continue
    const raw = await rawTransaction(bought.txid).catch(() => undefined)
    if (raw?.includes(script)) return bought
    isOpen ||= raw === undefined
  }
  if (isOpen) return undefined
  // A network that lists no order says nothing of its payment: the chain does.
  const { signed } = purchase
  if (!signed) return null
  return rawTransaction(signed).then(
    (raw) => (raw ? { txid: signed } : null),
    () => undefined,
  )
}

/**
 * Looks what became of purchases, now that the reader has told of the orders; gives what the buyer should know. An address that a
 * seller does not get is given up after a while, but only when the buyer hears of it.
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
      // After so long without an order it never went out.
      if (order === null && isOld(purchase)) forgetPurchase(purchase)
      continue
    }
    // The app ended before the seller was told.
    const paid = notePaid(purchase, txid)
    const shipped = await tellSeller(paid)
    if (!isTold(shipped)) {
      news.push(`${purchase.title}:${shippedText(shipped)}`)
      if (!isHeard || !isOld(purchase)) continue
    }
    noteTold(paid)
    // Until the reader lists it, nobody but this device knows the order; and its buyer may not know of it yet.
    const isKnown = isHeard || purchase.heard || isOld(purchase)
    if (isKnown && orders.buying.some((order) => order.txid === txid)) forgetPurchase(purchase)
  }
  return news
}
