/*
 * Offers a video for sale, from reading the offer to paying for it. Nothing is drawn unless an
 * open listing is found for the video's origin. Buying goes through a question first, and its
 * outcome decides whether the card changes to the bought state or the dialog stays with the error.
 */
import { useState } from 'react'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { buyNamed } from '#people/market/ordinals.ts'
import { ownListings } from '#pieces/listings/own-listings.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './ploove.module.css'
import { readOffer, type Video } from './videos.ts'

/** Shows the price of a video that is for sale and, if somebody else is selling it, a button to buy it. */
export function SaleCard({ video: { origin, title } }: { video: Video }) {
  const offer = useRead(origin, readOffer)
  const price = useBsvPrice()
  const [asks, setAsks] = useState(false)
  const [isBought, setBought] = useState(false)
  const listing = offer.data
  // The two setters run only if the purchase succeeds. If it throws, the dialog stays open and
  // shows `buy.error`.
  const buy = useAction(async () => {
    if (!listing) return
    await buyNamed(listing, `“${title}”`, origin)
    setBought(true)
    setAsks(false)
  })
  // Covers both an offer that is still being read and a video that is not for sale. It stands
  // after the hooks, which must run on every draw.
  if (!listing) return null
  const bsv = `${formatBsv(listing.price)} BSV`
  // A price of 48,000,000 sats is 0.48 BSV; at 50 dollars each that makes 24 dollars. Without a
  // known rate, the card shows BSV alone.
  const usd = price && formatUsd((listing.price / SATS_PER_BSV) * price.usd)
  // The user's own listing is recognised by its outpoint, and then there is no button to buy it.
  const isOwn = ownListings.all().some(({ lock }) => lock === listing.outpoint)
  return (
    <section className={styles.card}>
      <p role="status">
        <b>{isBought ? 'It is yours now' : (usd ?? bsv)}</b>
        <small>
          {isBought
            ? 'it will be in your Library in a moment'
            : isOwn
              ? 'you have it for sale'
              : 'for sale: there is only one'}
        </small>
      </p>
      {!isBought && !isOwn && (
        <Button kind="main" onClick={() => setAsks(true)}>
          Buy
        </Button>
      )}
      {asks && (
        <Ask
          question={`Buy “${title}”?`}
          line="The piece itself comes into your wallet. Everybody can still watch it."
          facts={{ 'You pay': usd ? `${usd} · ${bsv}` : bsv }}
          yes="Buy"
          busy={buy.busy}
          error={buy.error}
          onYes={buy.run}
          onClose={() => {
            // After a plain cancel nothing more is needed. After a failure the offer is read
            // again, and the card disappears if the listing is gone.
            setAsks(false)
            if (!buy.error) return
            buy.clearError()
            // Somebody else may have bought it.
            offer.again()
          }}
        />
      )}
    </section>
  )
}
