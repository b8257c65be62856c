import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { useLand, useStore } from '../use-land.ts'
import styles from './market.module.css'

/** Asks for a plot's price and puts it up for sale. */
export function SellControl({ parcel }: { parcel: string }) {
  const { market } = useLand()
  const { busy, selling } = useStore(market)
  if (selling !== parcel)
    return (
      <Button disabled={busy !== null} onClick={() => market.openForm(parcel)}>
        {busy === parcel ? 'Listing…' : 'Sell'}
      </Button>
    )
  return <SellForm parcel={parcel} />
}

function SellForm({ parcel }: { parcel: string }) {
  const { market } = useLand()
  const { busy } = useStore(market)
  const [typed, setTyped] = useState('')
  return (
    <form
      className={styles.sell}
      onSubmit={(event) => {
        event.preventDefault()
        void market.list(parcel, typed)
      }}
    >
      <Field
        hideLabel
        focused
        label={`Price for plot ${parcel} in sats`}
        placeholder="price in sats"
        inputMode="numeric"
        autoComplete="off"
        value={typed}
        onChange={(value) => setTyped(value.replace(/\D/g, ''))}
      />
      <Button kind="main" type="submit" disabled={busy !== null || !(Number(typed) > 0)}>
        {busy === parcel ? 'Listing…' : 'List it'}
      </Button>
      <Button kind="quiet" onClick={() => market.openForm(null)}>
        Cancel
      </Button>
    </form>
  )
}
