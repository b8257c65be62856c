// One thing for sale: its pictures, its seller, and at the bottom what can be done with it.
import { useEffect, useEffectEvent } from 'react'
import { later, unixNow } from '#common/clock.ts'
import { cardLine, gradeText, isCardListing } from '#people/market/cards.ts'
import { isSoldOut, type MarketListing } from '#people/market/listing.ts'
import { readListing, readReviews, readShopListings } from '#people/market/reading.ts'
import { priceText, shortPerson, tagText } from '#people/market/texts.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Worth } from '#ui/money/price.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { useRead } from '#ui/use-read.ts'
import type { News, Work } from '#ui/use-work.ts'
import { CardStage } from '../cards/card-stage.tsx'
import market from '../market.module.css'
import { signOf } from '../picture.tsx'
import { AuctionBox } from './auction-box.tsx'
import { AUCTION_SOLD, ownAuctionText } from './auction-texts.ts'
import { BuyBox } from './buy-box.tsx'
import styles from './listing.module.css'
import { Offers } from './offers.tsx'
import { Pictures } from './pictures.tsx'

/** How long the network takes to list a new record. */
const SHOWN_MS = 5000
/**
 * How many other things of the shop are shown at most.
 */
const MORE_OF_SHOP = 12
/**
 * Counted in characters, not words. The shop's description and its policies are each cut at this
 * length, even in the middle of a word.
 */
const SHOP_WORDS = 280

/**
 * An auction that has more seconds left than this gets no timer: browsers can't wait for months, and the page reads the
 * auction again every 15 seconds anyway.
 */
const WAITED_FOR_S = 86_400

/** Reads an auction again just after it ends, so that nobody bids on what is over. */
function useWhenOver(end: number | undefined, again: () => void): void {
  // Lets the timer call the newest `again` without being a dependency, so a new function on each
  // render does not restart the wait.
  const look = useEffectEvent(again)
  useEffect(() => {
    // No end, or one that has passed, gives 0 or less and sets no timer. With 90 seconds left the
    // wait is 91 seconds: the extra second makes sure that the end has passed when the auction is
    // read again. If `end` changes, React runs the cleanup that `later` returned and a new wait
    // begins.
    const left = end === undefined ? 0 : end - unixNow()
    return left > 0 && left < WAITED_FOR_S ? later((left + 1) * 1000, look) : undefined
  }, [end])
}

/**
 * `listing` is what the caller already has, so that the page can be drawn at once. What changes
 * while it is open, such as bids and offers, is read by the page itself.
 */
interface ListingPageProps {
  listing: MarketListing
  /** The user's identity address, once it is known. */
  me: string | null
  work: Work
  tell: (news: News) => void
  open: (listing: MarketListing) => void
  onBack: () => void
  onEdit: () => void
  onTakeDown: () => void
  onBought: (news: News) => void
}

/** How often to read the listing again, because others bid and make offers, too. */
const EVERY_MS = 15_000

const OWN =
  'This is your listing. Taken down, it stops showing in the market; the record stays on the chain, as everything here does.'

/**
 * Other kinds have no entry here and are described as shipped by the seller.
 */
const HOW = { ordinal: 'an ordinal, sent by the seller', digital: 'a digital file' } as const

/**
 * Draws the listing from its props and adds the details as they are read. The foot depends on who
 * is looking. The seller can edit the listing or take it down. During or after an auction, others
 * get `AuctionBox`, unless they won or the seller accepted their offer. Those two, and everybody
 * where there is no auction, get `BuyBox`.
 */
export function ListingPage({ listing, me, work, tell, open, ...on }: ListingPageProps) {
  const { txid, title, kind, category, body, currency, seller_addr: seller, imgs } = listing
  const details = useRead(txid, readListing, { every: EVERY_MS })
  // Until the first reading arrives there are no offers, no auction state and no shop, and the
  // page has to work with that.
  const { offers = [], auction: state = null, shop = null } = details.data ?? {}
  // Prefers the terms just read, so that a changed reserve or end is used; the caller's listing
  // serves until then.
  const auction = details.data?.listing?.auction ?? listing.auction
  /**
   * Whether the thing was up for auction and is sold. That can happen before the auction ends, because the seller can
   * accept an offer while others are still bidding.
   */
  const isAuctionSold = auction !== undefined && isSoldOut(details.data?.listing ?? listing)
  useWhenOver(auction?.end, details.again)
  const more = useRead(shop?.txid, readShopListings)
  const reviews = useRead(seller, readReviews)
  // Both boxes and the offers call this after a record was written. The news shows at once, but
  // the details are read again only after a delay, because an earlier reading could still lack the
  // new record.
  const written = (text: string) => {
    tell({ tone: 'good', text })
    later(SHOWN_MS, details.again)
  }
  const person = usePerson(seller)
  // Uses `||` so that an empty name is passed over, too: first the shop's name, then the person's,
  // then the short form of the address.
  const name = shop?.name || person?.name || shortPerson(seller)
  // While the user's address is unknown, nobody counts as the seller, and the foot for buyers is
  // shown.
  const isOwn = me !== null && seller === me
  // The amount to pay, set only if the auction has ended and this user is its winner. Null means
  // no win, and `BuyBox` tests for exactly that: a win at 1,500 sats turns its button into "You
  // won: pay" with that amount.
  const won = auction && me !== null && state?.ended && state.winner?.bidder === me ? state.winner.amount : null
  // An accepted offer leads to `BuyBox` even while the auction runs, because only there can the
  // user pay the agreed amount.
  const isTaken = offers.some(({ buyer, status }) => buyer === me && status === 'accepted')
  const how = kind === 'ordinal' || kind === 'digital' ? HOW[kind] : 'shipped by the seller'
  // The listing on the page is taken out before the cut, so a shop with 13 listings including this
  // one still shows 12 others.
  const others = more.data?.filter((other) => other.txid !== txid).slice(0, MORE_OF_SHOP) ?? []
  // The stars are drawn only if there is at least one review, so this 0 is never shown as a
  // rating. A mean of 4.4 gives four full stars and one empty one, beside the text "4.4". The mean
  // has to stay within 0 to 5, because `repeat` throws on a negative count.
  const mean = reviews.data?.mean ?? 0
  // Once there is a bid, the highest one replaces the tag as the price: with a reserve of 1,000
  // and a bid of 1,500, the heading shows 1,500. The worth beside it follows the same bid, and
  // without one uses the reserve, then the plain price.
  return (
    <>
      <Page label={title}>
        <div className={styles.listing}>
          {isCardListing(listing) ? (
            <CardStage listing={listing} onBack={on.onBack} />
          ) : (
            <Pictures key={txid} imgs={imgs} fallback={signOf(kind)} onBack={on.onBack} />
          )}
          <div className={styles.words}>
            <header>
              <h2 className={styles.title}>{title}</h2>
              <p className={styles.price}>
                {state?.high ? priceText({ price: state.high.amount, currency }) : tagText(listing)}{' '}
                {currency === 'BSV' && (
                  <small>
                    <Worth sats={state?.high?.amount ?? listing.auction?.reserve ?? listing.price} />
                  </small>
                )}
              </p>
              {isCardListing(listing) && listing.card && (
                <p className={styles.card}>
                  <Badge>{gradeText(listing.card)}</Badge> {cardLine(listing.card)}
                </p>
              )}
            </header>
            <Rows label="Seller">
              <Row
                picture={<KnownFace address={seller} name={name} size={44} />}
                title={name}
                line={shop?.ships_from && `ships from ${shop.ships_from}`}
                side={
                  reviews.data && reviews.data.count > 0 ? (
                    <>
                      <span className={styles.stars} aria-hidden="true">
                        {'★'.repeat(Math.round(mean)) + '☆'.repeat(5 - Math.round(mean))}
                      </span>
                      <small>
                        {mean.toFixed(1)} from {reviews.data.count} {reviews.data.count === 1 ? 'review' : 'reviews'}
                      </small>
                    </>
                  ) : undefined
                }
              />
            </Rows>
            <p className="quiet">
              {[how, category, `seller ${shortPerson(seller)}`].filter(Boolean).join(' · ')}
              {reviews.data?.count === 0 && (
                <>
                  <br />
                  No reviews yet. Nobody has bought from them here.
                </>
              )}
            </p>
            {body && <p className={market.said}>{body}</p>}
            {shop && (shop.about || shop.policies || others.length > 0) && (
              <Details name={shop.name || 'The shop'}>
                <p className={market.said}>{shop.about.slice(0, SHOP_WORDS)}</p>
                {shop.policies && <p className={market.said}>Policies: {shop.policies.slice(0, SHOP_WORDS)}</p>}
                {others.length > 0 && (
                  <Rows label="More from this shop:">
                    {others.map((other) => (
                      <Row key={other.txid} title={other.title} side={tagText(other)} onPress={() => open(other)} />
                    ))}
                  </Rows>
                )}
              </Details>
            )}
            {/* Tell the user if the details could not be read: without them, the price of an auction or of an accepted
                offer is not known. */}
            <ErrorLine text={details.error} />
            {isOwn && (
              <Offers
                listing={listing}
                offers={offers}
                isWon={Boolean(state?.winner) && !isAuctionSold}
                written={written}
              />
            )}
          </div>
        </div>
      </Page>
      {isOwn ? (
        <Foot
          help={auction ? `${isAuctionSold ? AUCTION_SOLD : ownAuctionText(auction, state, currency)} ${OWN}` : OWN}
        >
          <Buttons>
            <Button wide onClick={on.onTakeDown}>
              Take it down
            </Button>
            <Button wide onClick={on.onEdit}>
              Edit
            </Button>
          </Buttons>
        </Foot>
      ) : auction && won === null && !isTaken ? (
        <AuctionBox
          listing={listing}
          auction={auction}
          state={state}
          isSold={isAuctionSold}
          work={work}
          written={written}
        />
      ) : (
        <BuyBox
          listing={listing}
          me={me}
          offers={offers}
          work={work}
          written={written}
          shop={shop}
          won={won}
          isAuction={auction !== undefined}
          isAuctionSold={isAuctionSold}
          onBought={on.onBought}
        />
      )}
    </>
  )
}
