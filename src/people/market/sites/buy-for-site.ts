// Lets a site buy, make an offer, bid, or accept an offer for its user.
import { Failure } from '#common/errors.ts'
import { ownBidText, placeBid, shortText } from '../bidding.ts'
import { buyListing, dealFor, SHARE_MAX } from '../buying/buy.ts'
import { isTxid, type MarketListing } from '../listing.ts'
import { marketSite, writeRecord } from '../records.ts'
import { bsvText, moneyText, quotedBelow, satsText, shortPerson } from '../texts.ts'
import { type Answering, listingCalled, myAddress, numberIn, requireYes, textIn, titled } from './asking.ts'

/**
 * A request for more than this is refused, not cut down.
 */
const QUANTITY_MAX = 100
/**
 * A longer message is cut to this length before the question is built, so the question and the
 * record start from the same text.
 */
const MESSAGE_MAX = 400

/**
 * Throws if fewer than `qty` are left. A listing without a count passes, and so does a service,
 * whatever its count. With 3 left and a `qty` of 5, the message is "Only 3 are left."; a count of
 * 0 or less reads "None are left."
 */
function checkLeft({ left, kind }: MarketListing, qty: number): void {
  if (left === undefined || kind === 'service' || qty <= left) return
  throw new Failure('refused', left <= 0 ? 'None are left.' : left === 1 ? 'Only 1 is left.' : `Only ${left} are left.`)
}

/**
 * Runs its checks first, then works out the deal, asks, and pays. The deal that the question
 * describes is the same object that `buyListing` gets, so it must not be worked out again after
 * the user has agreed.
 */
export const buyForSite: Answering = async (args, ask) => {
  const { listing, offers, auction } = await listingCalled(textIn(args, 'listing'))
  const me = await myAddress()
  if (listing.seller_addr === me) throw new Failure('refused', 'That is your own listing.')
  const named = textIn(args, 'offer')
  // Null means that the request holds no valid txid, and the purchase goes on without an offer.
  // Undefined means that a txid was named, but no accepted offer of this user on this listing has
  // it; only that is refused.
  const offer = isTxid(named)
    ? offers.find(({ txid, buyer, status }) => txid === named && buyer === me && status === 'accepted')
    : null
  if (offer === undefined) throw new Failure('refused', 'That is not an offer of yours the seller took.')
  // A missing quantity is 1, and 2.9 becomes 2. Null or unreadable text gives NaN, which the
  // negated range check below refuses; `qty < 1 || qty > QUANTITY_MAX` would let it through.
  const qty = args.qty === undefined ? 1 : Math.trunc(numberIn(args, 'qty'))
  if (!(qty >= 1 && qty <= QUANTITY_MAX)) throw new Failure('invalid', 'Buy one to a hundred.')
  checkLeft(listing, qty)
  const shipTo = textIn(args, 'shipTo')
  if (listing.kind === 'good' && !shipTo.trim()) throw new Failure('invalid', 'Say where to ship it.')

  // An accepted offer goes before a won auction: with an offer of 500 and a winning bid of 700,
  // the price passed on is 500. With neither it is undefined, and `dealFor` gets no price from
  // here.
  const won = auction?.winner?.bidder === me ? auction.winner.amount : undefined
  const deal = await dealFor(listing, { qty, offer: offer?.txid, price: offer?.amount ?? won, shipTo })
  const { currency, title } = listing
  // `requireYes` takes the text up to the first blank line as the question, so the line with the
  // total has to stay first. The last argument marks the question as dangerous.
  await requireYes(
    ask,
    [
      `Buy ${qty > 1 ? `${qty} of ` : ''}${titled(title)}` +
        `${offer ? ` at your accepted offer of ${moneyText(offer.amount, currency)}` : ''} for ${bsvText(deal.total)}?`,
      `${satsText(deal.toSeller)} to the seller${deal.inEscrow ? ' (held in escrow until you say it arrived)' : ''}` +
        ", the rest the network's fee, from your wallet in one transaction with your order.",
      ...(deal.shipTo
        ? [
            `Ship to:\n${deal.shipTo}`,
            'Your shipping address goes to the seller alone, sealed in a message; it is never written on chain.',
          ]
        : []),
    ].join('\n\n'),
    true,
  )
  return buyListing(deal)
}

export const offerForSite: Answering = async (args, ask) => {
  const { listing } = await listingCalled(textIn(args, 'listing'))
  const amount = Math.round(numberIn(args, 'amount'))
  // Checked after rounding, so 0.4 has become 0 and is refused, as is NaN.
  if (!(amount > 0)) throw new Failure('invalid', 'Name your offer.')
  const message = textIn(args, 'message').slice(0, MESSAGE_MAX)
  await requireYes(
    ask,
    `Offer ${moneyText(amount, listing.currency)} for ${titled(listing.title)}?${quotedBelow(message)}\n\n` +
      'Signed by your identity. If the seller takes it, you can buy at that price.',
  )
  return { txid: await writeRecord({ p: 'morvik-offer', listing: listing.txid, amount, message }, marketSite) }
}

export const acceptForSite: Answering = async (args, ask) => {
  const named = textIn(args, 'offer')
  if (!isTxid(named)) throw new Failure('invalid', 'That is not an offer.')
  const { listing, offers } = await listingCalled(textIn(args, 'listing'))
  if (listing.seller_addr !== (await myAddress())) throw new Failure('refused', 'Only its seller takes an offer.')
  // Searched only among the offers on the listing whose seller was just checked, so the txid of an
  // offer on another listing ends in "not-found".
  const offer = offers.find(({ txid }) => txid === named)
  if (!offer) throw new Failure('not-found', 'The network does not know that offer on this listing.')
  if (offer.status === 'accepted') throw new Failure('refused', 'You took that offer already.')
  await requireYes(
    ask,
    `Take the offer of ${moneyText(offer.amount, listing.currency)} for ${titled(listing.title)} from ` +
      `${shortPerson(offer.buyer)}?${quotedBelow(offer.message)}\n\n` +
      `They can then buy at that price, and the network keeps ${SHARE_MAX * 100}% of it at most. Signed by your identity.`,
  )
  return { txid: await writeRecord({ p: 'morvik-accept', offer: offer.txid }, marketSite) }
}

export const bidForSite: Answering = async (args, ask) => {
  const { listing, auction } = await listingCalled(textIn(args, 'listing'))
  if (!listing.auction) throw new Failure('refused', 'That is not an auction.')
  const amount = Math.round(numberIn(args, 'amount'))
  if (!(amount > 0)) throw new Failure('invalid', 'Name your bid.')
  const own = ownBidText(listing, auction)
  // Shown only if there is both a text about the user's own bid and a highest bid. It brings its
  // own blank line, so that no gap is left in the question when it is empty.
  const highest =
    own && auction?.high ? `The highest bid is ${moneyText(auction.high.amount, listing.currency)}. ${own}\n\n` : ''
  // `shortText` may have nothing to say; the filter below then drops its paragraph.
  const short = await shortText(amount, listing.currency)
  await requireYes(
    ask,
    `Bid ${moneyText(amount, listing.currency)} on ${titled(listing.title)}?\n\n${highest}` +
      ['If you are highest when it ends, you pay it then. Signed by your identity.', short]
        .filter(Boolean)
        .join('\n\n'),
  )
  return { txid: await placeBid(listing.txid, amount, marketSite) }
}
