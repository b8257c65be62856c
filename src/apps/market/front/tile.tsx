/*
 * Draws one listing as a button with its picture, price tag, title, category and seller, and hands
 * the whole listing to `open` when pressed. For an auction, the tag is made from a copy of the
 * listing with a raised reserve, so the listing itself stays unchanged: with a reserve of 1,000
 * and a known bid of 1,500, the tag works from 1,500. Because of `memo`, a redrawn parent redraws
 * a tile only if `listing` or `open` is a new value, so `open` should stay the same function.
 */
import { memo } from 'react'
import { gradeText, isCardListing } from '#people/market/cards.ts'
import type { MarketListing } from '#people/market/listing.ts'
import { highBidOn } from '#people/market/reading.ts'
import { tagText } from '#people/market/texts.ts'
import { marketPictureUrl } from '#people/pictures/references.ts'
import { startOf } from '#ui/lists/start-of.ts'
import { PriceTag } from '#ui/money/price-tag.tsx'
import { NameOf } from '#ui/people/name-of.ts'
import styles from '../market.module.css'
import { MarketPicture, signOf } from '../picture.tsx'

interface TileProps {
  listing: MarketListing
  open: (listing: MarketListing) => void
}

/** One thing on the stall, with its paper price tag. */
export const Tile = memo(({ listing, open }: TileProps) => {
  const { title, kind, imgs, auction, category, seller_addr } = listing
  /** What the price tag shows for an auction: its reserve, or the highest known bid if that is more. */
  const asked = auction && { reserve: Math.max(auction.reserve, highBidOn(listing.txid)) }
  // An empty text means no grade chip, and without an auction the wrapper around the chips is left
  // out, too.
  const grade = isCardListing(listing) ? gradeText(listing.card) : ''
  return (
    <button type="button" className={styles.tile} onClick={() => open(listing)}>
      <span className={styles.art}>
        <MarketPicture src={marketPictureUrl(imgs[0])} fallback={signOf(kind)} />
        {(grade || auction) && (
          <span className={styles.chips}>
            {grade && <span>{grade}</span>}
            {auction && <span>auction</span>}
          </span>
        )}
        <PriceTag className={styles.tag}>{tagText({ ...listing, auction: asked })}</PriceTag>
      </span>
      <b>{startOf(title)}</b>
      <small>
        {startOf(category)}
        {category && seller_addr && ' · '}
        {seller_addr && <NameOf address={seller_addr} />}
      </small>
    </button>
  )
})
