import { useState } from 'react'
import { Failure } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { parseTokenAmount } from '#common/texts/token-amount.ts'
import { listForSale } from '#pieces/coins/list-for-sale.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { AmountField } from './amount-field.tsx'
import { amountMeant, onlyDigits, picked, type ToolFormProps } from './form.ts'
import { TokenSelect } from './token-select.tsx'
import styles from './tools.module.css'

/** Puts an amount of a token up for sale, as one piece. */
export function ListForm({ held, chosen, token, onChoose, task, run }: ToolFormProps) {
  const [amount, setAmount] = useState('')
  const [price, setPrice] = useState('')
  const meant = token && amountMeant(amount, token.decimals, token.symbol)
  const sats = Number(price)
  const list = () =>
    run('listing…', async () => {
      const { id, symbol, decimals } = picked(token)
      if (sats <= 0) throw new Failure('invalid', 'Set a price in satoshis for the whole amount.')
      const amt = parseTokenAmount(amount, decimals)
      await listForSale({ id, sym: symbol, amt, dec: decimals, price: sats })
      return `Listed ${amountMeant(amount, decimals, symbol)} for ${groupDigits(sats)} sats. 1Sat Market shows it too.`
    })
  return (
    <div className={styles.form}>
      <TokenSelect {...{ held, chosen, onChoose }} disabled={task.busy} />
      <AmountField text={amount} onText={setAmount} token={token} disabled={task.busy} />
      <Field
        label="Price for all of it (sats)"
        placeholder="50000"
        inputMode="numeric"
        autoComplete="off"
        value={price}
        disabled={task.busy}
        onChange={(value) => setPrice(onlyDigits(value))}
      />
      <p className="quiet">
        Anyone who pays the price takes the tokens, here or on 1Sat Market. You can take them back until someone does.
      </p>
      <Button kind="main" wide disabled={task.busy} onClick={list}>
        {meant && sats > 0 ? `List ${meant} for sale` : 'List for sale'}
      </Button>
    </div>
  )
}
