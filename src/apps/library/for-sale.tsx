/*
 * Shows this device's own listings and lets the user take one back or forget it. The listings come
 * from a shared store, and useSalesOver tells which sales have ended; the two are matched by the
 * listing's lock. Taking back runs through work, which also carries the message for the user, and
 * the button is disabled while work is doing something. Forgetting only removes the entry here, so
 * it asks first unless the end of the sale is already mined.
 */
import { useState, useSyncExternalStore } from 'react'
import { codeOf, Failure, isUnpaid, messageOf, plainErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { type ListingCacheEntry, ownListings } from '#pieces/listings/own-listings.ts'
import { forgetListing, takeBackListing } from '#pieces/listings/sell.ts'
import { END_TEXTS, useSalesOver } from '#pieces/listings/use-sales-over.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Worth } from '#ui/money/price.tsx'
import { PriceTag } from '#ui/money/price-tag.tsx'
import type { Doing } from './data/news.ts'
import styles from './library.module.css'

/** Lists the pieces for sale that this device knows of, and those whose sale has ended. */
export function ForSale({ work, onDone }: { work: Doing; onDone: () => void }) {
  const listings = useSyncExternalStore(ownListings.subscribe, ownListings.all)
  const sales = useSalesOver(listings)
  // The listing that the question below is about; null when no question is open.
  const [forgotten, setForgotten] = useState<ListingCacheEntry | null>(null)
  // This return has to stay below the hooks, because React needs the same hooks to run at each
  // drawing, with or without listings.
  if (listings.length === 0) return null
  // Failures are thrown on to work.run and not handled here, so the lines after the try run only
  // when the listing was really taken back.
  const takeBack = (listing: ListingCacheEntry) =>
    work.run('takeback', async () => {
      try {
        await takeBackListing(listing)
      } catch (error) {
        // Pass the error on if the listing may have been taken back after all, or if the message already says how the
        // sale ended.
        if (!isUnpaid(error) || codeOf(error) === 'taken') throw error
        // Only an error that isUnpaid accepts, with a code other than 'taken', gets here. The hint
        // is added because a sale is another reason why taking back can fail.
        throw new Failure('refused', `${plainErrorText(messageOf(error))} (if someone bought it, forget the listing)`)
      }
      work.tell({ tone: 'good', text: `${listing.name} is back in your wallet.` })
      onDone()
    })
  return (
    <section className={styles.sales} aria-labelledby="library-sales">
      <h2 id="library-sales">For sale</h2>
      <ul>
        {listings.map((listing) => {
          // Nothing is found while the sale is still running: the price and both buttons are
          // shown. A sold listing keeps its price and gains a good badge, but cannot be taken
          // back. With any other end, only the badge and the forget button remain.
          const over = sales.overAt(listing.lock)
          return (
            <li key={listing.lock}>
              <span>
                <b>{listing.name}</b>
                {over && <Badge tone={over.end === 'sold' ? 'good' : undefined}>{END_TEXTS[over.end]}</Badge>}{' '}
                {(!over || over.end === 'sold') && (
                  <>
                    <PriceTag>{groupDigits(listing.price)} sats</PriceTag>{' '}
                    <small className="quiet">
                      <Worth sats={listing.price} />
                    </small>
                  </>
                )}
              </span>
              {!over && (
                <Pill disabled={work.doing !== null} onClick={() => takeBack(listing)}>
                  Take it back
                </Pill>
              )}
              <Pill
                title="forget this listing here (if it sold)"
                onClick={() => (over?.isMined ? forgetListing(over) : setForgotten(listing))}
              >
                forget
              </Pill>
            </li>
          )
        })}
      </ul>
      {forgotten && (
        <Ask
          danger
          question={`Forget the sale of ${forgotten.name}?`}
          line="Only do this if it was sold. If not, it stays for sale, and your wallet may not find it again."
          yes="Forget it"
          onYes={() => {
            // The lock identifies the entry, as names and prices may repeat. Clearing the message
            // afterwards removes what an earlier attempt to take it back may have said.
            ownListings.drop(({ lock }) => lock === forgotten.lock)
            setForgotten(null)
            work.tell(null)
          }}
          onClose={() => setForgotten(null)}
        />
      )}
    </section>
  )
}
