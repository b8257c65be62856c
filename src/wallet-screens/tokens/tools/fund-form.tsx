/*
 * Sends sats to the fund of a token the wallet already holds. The amount starts at the same
 * default as in the launch form, which makes this the way to pay later or to retry a payment that
 * failed there. The panel owns the chosen token, and its `run` closes the form on success.
 */
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountOf, SATS } from '#common/texts/typed-amount.ts'
import { alreadyPaid } from '#people/paying/pay-once.ts'
import { Button } from '#ui/controls/button.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useWorthText } from '#ui/money/price.tsx'
import { picked, type ToolFormProps } from './form.ts'
import { INDEXING_SATS } from './launch-form.tsx'
import { TokenSelect } from './token-select.tsx'
import styles from './tools.module.css'

/** Pays for a token's indexing, so that other wallets can see the token. */
export function FundForm({ held, chosen, token, onChoose, task, run }: ToolFormProps) {
  const [sats, setSats] = useState(INDEXING_SATS)
  const worth = useWorthText()
  const pay = () =>
    run('paying…', async () => {
      const { id, symbol } = picked(token)
      // Throws for a bad amount before the wallet is called, so nothing is paid.
      const paid = amountOf(sats, SATS)
      const { fundAddress, before } = await window.quenrix.wallet.fundToken({ id, sats: paid })
      const what = `${groupDigits(paid)} sats for ${symbol}'s indexing`
      // An answer with `before` gets the already-paid text, so that the user does not think a
      // second payment went out.
      return before === undefined ? `Paid ${what} (to ${fundAddress}).` : alreadyPaid(`Your ${what}`)
    })
  return (
    <div className={styles.form}>
      <TokenSelect held={held} chosen={chosen} onChoose={onChoose} disabled={task.busy} />
      <AmountField
        label="Sats"
        unit={SATS}
        value={sats}
        disabled={task.busy}
        onChange={setSats}
        means={(paid) => worth(Number(paid))}
      />
      <Button kind="main" wide disabled={task.busy} onClick={pay}>
        Pay for indexing
      </Button>
    </div>
  )
}
