/*
 * Shows a plot for sale with its price and seller, and beside them the one action that fits the
 * user: taking the plot back if it is theirs, or else buying it. Taking back starts at once, while
 * buying asks for confirmation first. Both go through the market store, whose `busy` value
 * disables the buttons while it is not null.
 */
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { calledAt } from '#people/called-at.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Price } from '#ui/money/price.tsx'
import type { Listing } from '../data/facts.ts'
import { useLand, useStore } from '../use-land.ts'
import styles from './market.module.css'

interface SaleRowProps {
  readonly listing: Listing
  /** Shows the plot's district on the map. */
  readonly onGo?: () => void
}

/** One plot for sale. */
export function SaleRow({ listing, onGo }: SaleRowProps) {
  const { market } = useLand()
  const { parcel, seller, price } = listing
  return (
    <li className={styles.sale}>
      <span>
        <b>Plot {parcel}</b>
        <span className={styles.price}>{groupDigits(price)} sats</span>
        <small>{market.isOwn(parcel, seller) ? 'yours' : `from ${calledAt(seller) ?? `${seller.slice(0, 6)}…`}`}</small>
      </span>
      {onGo && <Pill onClick={onGo}>Show</Pill>}
      <BuyOrTakeBack listing={listing} />
    </li>
  )
}

/** A button to take a plot off the market if it is the user's, or else to buy it. */
export function BuyOrTakeBack({ listing, priced }: { listing: Listing; priced?: boolean }) {
  const { market, own } = useLand()
  const { busy } = useStore(market)
  // Buying needs an address, so the button stays disabled without one. Taking back does not check
  // it here.
  const { address } = useStore(own)
  const [asking, setAsking] = useState(false)
  const { parcel, seller, price } = listing
  // `busy` can name another parcel, or be 'many' for work on several plots. Every button is then
  // disabled, but only the one whose own parcel is named changes its label.
  const isBusy = busy === parcel
  // This return has to stay below all the hooks: React needs the same hooks in the same order on
  // each render, even if the plot changes hands in between.
  if (market.isOwn(parcel, seller))
    return (
      <Button disabled={busy !== null} onClick={() => void market.takeBack(listing)}>
        {isBusy ? 'Taking back…' : 'Take back'}
      </Button>
    )
  const words = `${groupDigits(price)} sats`
  const buy = () => {
    // Closes the question before the purchase starts, so that the progress shows on the button and
    // not behind an open dialog.
    setAsking(false)
    void market.buy(listing)
  }
  return (
    <>
      <Button kind="main" disabled={busy !== null || !address} onClick={() => setAsking(true)}>
        {isBusy ? 'Buying…' : `Buy${priced ? ` · ${words}` : ''}`}
      </Button>
      {asking && (
        <Ask
          question={`Buy plot ${parcel} for ${words}?`}
          line="The deed comes to your wallet in the same transaction as your payment."
          facts={{ 'You pay': <Price sats={price} /> }}
          yes="Buy"
          onYes={buy}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}
