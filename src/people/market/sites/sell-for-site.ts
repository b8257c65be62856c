// Lets a site publish, change and remove the user's listings, or open a shop.
import { fromBase64 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import { quoted } from '#common/texts/quoted.ts'
import { SHARE_MAX } from '../buying/buy.ts'
import {
  type Auction,
  BODY_MAX,
  isTxid,
  listingRecord,
  type MarketListing,
  QUANTITY_MAX,
  TITLE_MAX,
} from '../listing.ts'
import { marketSite, writeRecord } from '../records.ts'
import { checkCurrency, SHOP_MAX } from '../selling/publish.ts'
import { stepOf } from '../selling/sell-form.ts'
import { uploadPicture, writeListing } from '../selling/write-listing.ts'
import { type Currency, moneyText, quotedBelow } from '../texts.ts'
import {
  type Answering,
  type Args,
  listingCalled,
  myAddress,
  numberIn,
  recordIn,
  requireYes,
  textIn,
  titled,
} from './asking.ts'

/**
 * Limits the pictures that a site sends as bytes; `REFERENCES_MAX` limits those that it names by
 * reference.
 */
const PICTURES_MAX = 8
const REFERENCES_MAX = 12
const CATEGORY_MAX = 40
/** The longest time that an auction may run: 31 days. */
const AUCTION_MAX_S = 2_678_400
const PICTURE = /^(?:b:\/\/)?[0-9a-f]{64}(?:[_.]\d+)?$/i
/** These fields of the listing are taken from the site without changes. */
const AS_GIVEN = ['condition', 'tags', 'card', 'ship', 'escrow', 'shop'] as const

/**
 * False for NaN, infinities and fractions too, so callers can pass what `numberIn` returns without
 * checking it first.
 */
const isWhole = (n: number, least: number): boolean => Number.isSafeInteger(n) && n >= least

function auctionIn(given: Args, currency: Currency): Auction {
  // The three results are always there, so the defaults of 0 only satisfy the types. A missing
  // field arrives as NaN: that refuses the auction for `reserve` and `end`, but for `min_inc` it
  // leads to the usual step of the currency.
  const [reserve = 0, end = 0, least = 0] = ['reserve', 'end', 'min_inc'].map((name) =>
    Math.round(numberIn(given, name)),
  )
  if (!isWhole(reserve, 0)) throw new Failure('invalid', 'An auction needs its reserve.')
  const left = end - unixNow()
  // `end` is in Unix seconds. An end that has just passed is refused, and one exactly 31 days away
  // is still allowed.
  if (!isWhole(end, 0) || left <= 0 || left > AUCTION_MAX_S)
    throw new Failure('invalid', 'An auction ends within a month.')
  return { reserve, end, min_inc: isWhole(least, 1) ? least : stepOf(currency) }
}

/** Reads a picture that a site has sent. */
function pictureBlob(given: unknown): Blob {
  const picture = recordIn(given)
  const type = textIn(picture, 'type')
  try {
    const bytes = fromBase64(textIn(picture, 'base64'))
    // Any type that isn't a plain image type is replaced: `text/html` becomes `image/png`, so the
    // site can't choose another kind of content for the upload.
    return new Blob([bytes], { type: /^image\/[\w.+-]+$/.test(type) ? type : 'image/png' })
  } catch {
    throw new Failure('invalid', 'One of the pictures cannot be read.')
  }
}

/**
 * Words the price for the question. A price with a quantity of 3 reads "for … each (3 of them)";
 * at auction, neither the price nor the quantity is mentioned.
 */
const terms = (price: number, qty: number, currency: Currency, auction: Auction | null): string => {
  if (auction) {
    const { reserve, end, min_inc } = auction
    // With a very large step, nobody could outbid the first bidder. The seller has to see that before they agree.
    const step = min_inc > stepOf(currency) ? `, each at least ${moneyText(min_inc, currency)} above the last` : ''
    // `Date` counts in milliseconds, the listing in seconds. The end is shown in the user's own
    // time zone.
    return `at auction: bids from ${moneyText(reserve, currency)}${step}, ending ${new Date(end * 1000).toLocaleString()}`
  }
  return `for ${moneyText(price, currency)}${qty > 1 ? ` each (${qty} of them)` : ''}`
}

/**
 * Returns the listing, so that the check can stand inside an expression. `otherwise` is the
 * message of the refusal.
 */
function ownListing(listing: MarketListing, me: string, otherwise: string): MarketListing {
  if (listing.seller_addr !== me) throw new Failure('refused', otherwise)
  return listing
}

export const sellForSite: Answering = async (args, ask) => {
  // `writeListing` asks this at the end: if the seller can no longer see the outcome, it remembers
  // the attempt for their next try.
  const isHeard = hearing()
  const given = recordIn(args.listing)
  const replaces = textIn(given, 'replaces')
  const me = await myAddress()
  // Without a valid txid in `replaces`, this is a new listing, and the field is left out of the
  // record.
  const old = isTxid(replaces)
    ? ownListing((await listingCalled(replaces)).listing, me, 'Only its seller changes a listing.')
    : null
  const title = textIn(given, 'title').trim().slice(0, TITLE_MAX)
  if (!title) throw new Failure('invalid', 'Give it a title.')
  const isAuction = typeof given.auction === 'object' && given.auction !== null
  // `numberIn` reads an empty text as 0, so a blank price would pass as free. A price of "0" that
  // was really given is accepted.
  const hasPrice = textIn(given, 'price').trim() !== ''
  const price = hasPrice ? Math.round(numberIn(given, 'price')) : 0
  // Only an auction needs no price.
  if (!isWhole(price, 0) || !(hasPrice || isAuction)) throw new Failure('invalid', 'Name its price.')
  const currency = given.currency === 'USD' ? 'USD' : 'BSV'
  if (old) await checkCurrency(old, currency)
  const kind = given.kind === 'digital' || given.kind === 'service' ? given.kind : 'good'
  // Never refused, only brought into range: 2.9 becomes 2, while 0, -3 and unreadable text become
  // 1.
  const qty = Math.min(QUANTITY_MAX, Math.max(1, Math.trunc(numberIn(given, 'qty')) || 1))
  const auction = isAuction ? auctionIn(recordIn(given.auction), currency) : null
  // Decoded before the question, so an unreadable picture fails before the user has agreed to
  // anything. Those beyond the limit are dropped.
  const pictures = (Array.isArray(args.pictures) ? args.pictures : []).slice(0, PICTURES_MAX).map(pictureBlob)
  const body = textIn(given, 'body').slice(0, BODY_MAX)

  const offered = `${titled(title)} ${terms(price, qty, currency, auction)}?`
  const carried = pictures.length === 1 ? ' 1 picture goes' : ` ${pictures.length} pictures go`
  await requireYes(
    ask,
    `${old ? `Change your listing to ${offered}` : `List ${offered}`}${quotedBelow(body, 160)}\n\n` +
      'It is signed by your identity, so anyone can see it is yours, and written to the chain by the network, which pays for it.' +
      `${pictures.length > 0 ? `${carried} on chain with it.` : ''} A buyer pays you directly. The network keeps ${SHARE_MAX * 100}% of the price at most.`,
  )

  // Uploads start only after the user's yes, and run one after another in the site's order.
  // `uploadPicture` gives a picture the same reference on a retry, which `writeListing` needs to
  // recognise the listing.
  const uploaded: string[] = []
  for (const picture of pictures) uploaded.push(await uploadPicture(picture))
  // Null if the site sent no list, and the old listing's pictures stay. An empty list is
  // different: it removes them. Uploaded pictures win over both.
  const named = Array.isArray(given.imgs)
    ? given.imgs.filter((one) => typeof one === 'string' && PICTURE.test(one)).slice(0, REFERENCES_MAX)
    : null
  // A changed listing keeps the old fields that aren't set below. The old auction is taken out,
  // because otherwise a change to a fixed price would still carry it.
  const { auction: _, ...kept } = old ? listingRecord(old) : {}
  // Fields that are missing or null are left out, so they don't overwrite what `kept` brings from
  // the old listing.
  const asGiven = AS_GIVEN.flatMap((name) =>
    given[name] === undefined || given[name] === null ? [] : [[name, given[name]]],
  )
  // Later entries win, so `kept` has to stay first.
  const record = {
    ...kept,
    p: 'morvik-listing',
    kind,
    title,
    body,
    price,
    currency,
    qty,
    category: textIn(given, 'category').slice(0, CATEGORY_MAX) || 'other',
    imgs: uploaded.length > 0 ? uploaded : (named ?? old?.imgs ?? []),
    ...Object.fromEntries(asGiven),
    ...(auction && { auction }),
    ...(old && { replaces }),
  }
  return { txid: await writeListing(record, isHeard, marketSite), record }
}

export const delistForSite: Answering = async (args, ask) => {
  const { listing } = await listingCalled(textIn(args, 'listing'))
  ownListing(listing, await myAddress(), 'Only its seller takes a listing down.')
  await requireYes(
    ask,
    `Take ${titled(listing.title)} down?\n\nIt stops showing in the market; the record stays on the chain, as everything there does.`,
  )
  return { txid: await writeRecord({ p: 'morvik-delist', listing: listing.txid }, marketSite) }
}

export const shopForSite: Answering = async (args, ask) => {
  const name = textIn(args, 'name').trim().slice(0, SHOP_MAX.name)
  if (!name) throw new Failure('invalid', 'A shop needs a name.')
  // A missing field becomes an empty text, and a long one is cut to the limit for that field.
  const cut = (field: 'about' | 'policies' | 'ships_from') => textIn(args, field).slice(0, SHOP_MAX[field])
  const about = cut('about')
  await requireYes(
    ask,
    `Open your shop, ${quoted(name)}?${quotedBelow(about, 160)}\n\nA record on the chain, signed by your identity.`,
  )
  const shop = { p: 'morvik-shop', name, about, policies: cut('policies'), ships_from: cut('ships_from') }
  return { txid: await writeRecord(shop, marketSite) }
}
