/*
 * Offers a plot for sale in two stages: a button first, then a form for the price in its place.
 * The market store and not this component remembers which parcel's form is open. The typed text
 * goes to market.list as it is, and nothing here checks that it is a valid price.
 */
import { useState } from 'react'
import { SATS } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { useLand, useStore } from '../use-land.ts'
import styles from './market.module.css'

/** The warning before a sale. Users pay satoshis for the money in a city's treasury. */
export const CITY_GOES = 'When a plot sells, you lose its city and the money in its treasury.'

/** Asks for a price, and puts the plot up for sale. */
export function SellControl({ parcel }: { parcel: string }) {
  const { market } = useLand()
  const { busy, selling } = useStore(market)
  // `selling` holds one parcel or null, so opening the form for one plot closes it for another.
  // Cancelling sets it back to null.
  if (selling !== parcel)
    return (
      <Button disabled={busy !== null} onClick={() => market.openForm(parcel)}>
        {busy === parcel ? 'Listing…' : 'Sell'}
      </Button>
    )
  return <SellForm parcel={parcel} />
}

/**
 * A component of its own, so that it is mounted only while the form is open. The typed price is
 * therefore gone after Cancel.
 */
function SellForm({ parcel }: { parcel: string }) {
  const { market } = useLand()
  const { busy } = useStore(market)
  const [typed, setTyped] = useState('')
  return (
    <form
      className={styles.sell}
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and reload the page.
        event.preventDefault()
        void market.list(parcel, typed)
      }}
    >
      <small>You get 100% of the price. {CITY_GOES}</small>
      <PriceField
        hideLabel
        focused
        label={`Price for plot ${parcel} in sats`}
        placeholder="price in sats"
        unit={SATS}
        value={typed}
        onChange={setTyped}
      />
      <Button kind="main" type="submit" disabled={busy !== null || typed.trim() === ''}>
        {busy === parcel ? 'Listing…' : 'List it'}
      </Button>
      <Button kind="quiet" onClick={() => market.openForm(null)}>
        Cancel
      </Button>
    </form>
  )
}
