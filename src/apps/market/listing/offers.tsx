/*
 * Lists the offers for something the user sells and lets them accept one after a question.
 * Pressing a row's button puts that offer into state, which opens the dialog; confirming writes an
 * acceptance record, remembers the offer's txid, tells the parent and closes the dialog. A row
 * counts as taken if its status says so or if its txid is remembered here, so the button goes away
 * without waiting for a new list.
 */
import { useState } from 'react'
import { SHARE_MAX } from '#people/market/buying/buy.ts'
import type { MarketListing } from '#people/market/listing.ts'
import type { MarketOffer } from '#people/market/reading.ts'
import { writeRecord } from '#people/market/records.ts'
import { amountText, oneLine, tagText } from '#people/market/texts.ts'
import { Button } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { Price } from '#ui/money/price.tsx'
import { NameOf } from '#ui/people/name-of.ts'
import { useAction } from '#ui/use-action.ts'
import styles from './listing.module.css'

interface OffersProps {
  listing: MarketListing
  offers: readonly MarketOffer[]
  /** Whether somebody has won the auction, and not paid yet. */
  isWon: boolean
  written: (text: string) => void
}

/** What others offer for something that the user sells. */
export function Offers({ listing, offers, isWon, written }: OffersProps) {
  // The offer that the open question is about, or null while no question is open.
  const [asked, ask] = useState<MarketOffer | null>(null)
  /** Offers that the user has just taken. The network shows them as taken a moment later. */
  const [taken, setTaken] = useState<readonly string[]>([])
  // The currency comes from the listing, as the offer is read for its amount alone. With USD, an
  // amount of 500 becomes $5.00.
  const said = ({ amount }: MarketOffer) => amountText(amount, listing.currency)
  // All offers share one action, so its error is cleared on closing. Otherwise, the question about
  // the next offer would open with the failure of the last one. The function names take before its
  // declaration, which works because it is called only after the render.
  const close = () => {
    ask(null)
    take.clearError()
  }
  const take = useAction(async (offer: MarketOffer) => {
    await writeRecord({ p: 'morvik-accept', offer: offer.txid })
    // This runs only once the record is written, so a failed attempt leaves the button in place
    // and the question open with its error. Adding to the previous list keeps offers that were
    // taken earlier.
    setTaken((before) => [...before, offer.txid])
    written(`You took the offer of ${said(offer)}. The buyer can now buy at that price.`)
    close()
  })
  // This return has to stay below the hooks. The number of offers can change between renders, and
  // React needs the same hooks to run each time.
  if (offers.length === 0) return null
  return (
    <section aria-label="Offers">
      <h3>Offers</h3>
      <LongRows label="Offers" items={offers} className={styles.offers}>
        {(offer) => (
          <li key={offer.txid}>
            <p>
              <b>{said(offer)}</b> from <NameOf address={offer.buyer} />
              {offer.message && ` · ${startOf(offer.message)}`}
            </p>
            {offer.status === 'accepted' || taken.includes(offer.txid) ? (
              <Badge tone="good">taken</Badge>
            ) : (
              <Button aria-label={`Take it: ${said(offer)}`} onClick={() => ask(offer)}>
                Take it
              </Button>
            )}
          </li>
        )}
      </LongRows>
      {asked && (
        <Ask
          question={`Take ${said(asked)} for ${oneLine(listing.title)}?`}
          line={`They can then buy at that price, and you cannot take it back.${isWon ? ' Somebody has won the auction, too: whoever pays first gets it.' : ''}`}
          facts={{
            // Offers are written in satoshis, while the price tag may say BSV. This makes the two comparable.
            ...(listing.currency === 'BSV' && { 'They pay': <Price sats={asked.amount} /> }),
            'The network keeps': `${SHARE_MAX * 100}% of it at most`,
            'You ask': tagText(listing),
            From: <NameOf address={asked.buyer} />,
          }}
          yes={`Take ${said(asked)}`}
          busy={take.busy}
          error={take.error}
          onYes={() => take.run(asked)}
          onClose={close}
        />
      )}
    </section>
  )
}
