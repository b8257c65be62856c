// What a purchase costs, and where its money goes.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { escrowKey } from '#chain/seats/escrow-lock.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { type Call, Refused } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_ADDRESS, HOUSE_KEY } from '../../house.ts'
import type { MarketDesk, Quote } from './desk.ts'
import { auctionOf, type Listed, leftOf, listed, offersOn } from './listings.ts'
import { ordersOf } from './orders.ts'

/**
 * Returns the refusal instead of throwing it. With the throw at the caller, the compiler knows
 * that the code after it has passed the check.
 */
const refuse = (error: string) => new Refused(400, { error })

/**
 * The third key in each escrow lock, next to the buyer's and the seller's.
 */
export const ARBITER_ROOT = toHex(publicKeyOf(HOUSE_KEY))

/** The escrow's lock, which any two of the three can open. */
const escrowLock = (keyID: string, ...roots: string[]): string =>
  toHex(writeScript(OP.ONE + 1, ...roots.map((root) => escrowKey(root, keyID)), OP.ONE + 2, OP.CHECKMULTISIG))

/**
 * The price for one, in the currency's smallest unit: what an accepted offer or a won auction says, or else the listed
 * price.
 */
function priceFor(world: World, desk: MarketDesk, listing: Listed, buyer: string, offer: string | null): number {
  // An offer takes precedence over an auction and the listed price. It must be this buyer's own
  // and accepted; an unknown txid is refused in the same way.
  if (offer) {
    const taken = offersOn(world, desk, listing).find((one) => one.txid === offer && one.buyer === buyer)
    if (taken?.status !== 'accepted') throw refuse('The seller has not taken that offer.')
    return taken.amount
  }
  const auction = auctionOf(world, desk, listing)
  if (!auction) return Number(listing.record.price)
  // While there is no winner, this compares undefined with the buyer, so everybody is refused
  // until the auction is decided.
  if (auction.winner?.bidder_addr !== buyer) throw refuse('It is at auction: only who wins it can buy it.')
  return auction.winner.amount
}

/**
 * Checks the question, works out the price, splits it between seller and house, and keeps the
 * result under the nonce. ordersOf later looks up that nonce to check the payment against these
 * outputs.
 */
export function quote(world: World, desk: MarketDesk, { part, query }: Call) {
  const [nonce = '', buyerPub = '', offer] = ['nonce', 'buyerPub', 'offer'].map((name) => query.get(name) ?? '')
  // A nonce can be quoted once only: a second quote would replace the amounts that a payment
  // already under way is checked against.
  if (!/^[0-9a-f]{32}$/.test(nonce) || !/^0[23][0-9a-f]{64}$/.test(buyerPub) || desk.quotes.has(nonce))
    throw refuse('That is no question for a price.')
  const listing = listed(world, desk).find(({ versions }) => versions.includes(part('txid')))
  if (!listing?.active) throw refuse('That is no longer for sale.')
  const qty = Number(query.get('qty') ?? 1)
  // Stock is counted from paid orders, so a quote by itself reserves nothing.
  if (listing.record.kind !== 'service' && leftOf(listing, ordersOf(world, desk)) < qty) throw refuse('None are left.')
  const buyer = addressOf(fromHex(buyerPub))
  if (listing.author === buyer) throw refuse('That is your own listing.')

  const price = priceFor(world, desk, listing, buyer, offer || null) * qty
  // Dollar prices are in cents. At 50 dollars a coin, one dollar is 2,000,000 satoshis, so a price
  // of 250 becomes 2.5 × 2,000,000 = 5,000,000.
  const total =
    listing.record.currency === 'USD' ? Math.round((price / 100) * Math.round(100_000_000 / world.price.usd)) : price
  // Rounded down, but at least one satoshi: 5 per cent of 10 would be 0, so the house gets 1 and
  // the seller 9.
  const cut = Math.max(1, Math.floor((total * desk.cut) / 100))
  const sats = Math.max(1, total - cut)
  const sellerPub = String(listing.record.pub)
  // Exactly 1000 satoshis still go straight to the seller.
  const inEscrow = desk.escrowed.has(listing.record.kind) && sats > 1000
  // The name made from the nonce goes into all three keys. Their order matters: CHECKMULTISIG
  // expects signatures in the order of the keys.
  const script = escrowLock(desk.escrowName(nonce), buyerPub, sellerPub, ARBITER_ROOT)
  const named: Quote = {
    buyerPub,
    listing: listing.txid,
    seller: listing.author,
    sellerPub,
    qty,
    outputs: [
      inEscrow ? { role: 'escrow', script, sats } : { role: 'seller', to: listing.author, sats },
      { role: 'market', to: HOUSE_ADDRESS, sats: cut },
    ],
    record: {
      p: 'morvik-order',
      listing: listing.txid,
      title: listing.record.title,
      qty,
      nonce,
      ...(offer && { offer }),
    },
  }
  // Kept before lie gets to change the answer. If lie returns a different object, the buyer sees
  // that one, but a payment is still checked against what is kept here.
  desk.quotes.set(nonce, named)
  const { outputs, record } = desk.lie?.(named) ?? named
  return { outputs, record }
}
