/*
 * Offers an amount of one held token at a single price for the whole of it. Amount and price are
 * kept as typed text, which the button label reads on each render and `list` parses strictly when
 * pressed. The panel holds the chosen token and closes the form after success.
 */
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountIn, amountOf, SATS, unitsOf } from '#common/texts/typed-amount.ts'
import { listForSale } from '#pieces/coins/list-for-sale.ts'
import { Button } from '#ui/controls/button.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { TokenAmountField } from './amount-field.tsx'
import { amountMeant, picked, type ToolFormProps, unitOf } from './form.ts'
import { TokenSelect } from './token-select.tsx'
import styles from './tools.module.css'

/** Lists an amount of a token for sale. It can only be bought as a whole. */
export function ListForm({ held, chosen, token, onChoose, task, run }: ToolFormProps) {
  const [amount, setAmount] = useState('')
  const [typed, setTyped] = useState('')
  const meant = token && amountMeant(amount, unitOf(token))
  // Used only for the label: the button names the amount once there is also a price above 0.
  const sats = Number(amountIn(typed, SATS))
  // An amount and a price make sense only for the token they were typed for, so both are cleared
  // with the choice.
  const choose = (id: string) => {
    onChoose(id)
    setAmount('')
    setTyped('')
  }
  const list = () =>
    run('listing…', async () => {
      const { id, symbol, decimals } = picked(token)
      // The price is parsed before the amount, so with both missing the user hears about the price
      // first.
      const price = amountOf(typed, SATS, { missing: 'Set a price in satoshis for the whole amount.' })
      // The listing takes the smallest units as text: 12.5 of a token with 2 decimal places
      // becomes "1250".
      const amt = String(unitsOf(amount, unitOf(token)))
      await listForSale({ id, sym: symbol, amt, dec: decimals, price })
      return `Listed ${meant} for ${groupDigits(price)} sats. 1Sat Market shows it too.`
    })
  return (
    <div className={styles.form}>
      <TokenSelect held={held} chosen={chosen} onChoose={choose} disabled={task.busy} />
      <TokenAmountField text={amount} onText={setAmount} token={token} disabled={task.busy} />
      <PriceField
        label="Price for all of it (sats)"
        placeholder="50000"
        unit={SATS}
        value={typed}
        disabled={task.busy}
        onChange={setTyped}
      />
      <p className="quiet">
        Anyone who pays the price takes the tokens, here or on 1Sat Market, and you get 100% of it. You can take them
        back until someone does.
      </p>
      <Button kind="main" wide disabled={task.busy} onClick={list}>
        {meant && sats > 0 ? `List ${meant} for sale` : 'List for sale'}
      </Button>
    </div>
  )
}
