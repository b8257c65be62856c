import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { onlyDigits, picked, type ToolFormProps } from './form.ts'
import { INDEXING_SATS } from './launch-form.tsx'
import { TokenSelect } from './token-select.tsx'
import styles from './tools.module.css'

/** Pays the indexer to follow a token. */
export function FundForm({ held, chosen, token, onChoose, task, run }: ToolFormProps) {
  const [sats, setSats] = useState(INDEXING_SATS)
  const pay = () =>
    run('paying…', async () => {
      const { id, symbol } = picked(token)
      const { fundAddress } = await window.quenrix.wallet.fundToken({ id, sats: Number(sats) })
      return `Paid ${groupDigits(Number(sats))} sats for ${symbol}'s indexing (to ${fundAddress}).`
    })
  return (
    <div className={styles.form}>
      <TokenSelect {...{ held, chosen, onChoose }} disabled={task.busy} />
      <Field
        label="Sats"
        inputMode="numeric"
        autoComplete="off"
        value={sats}
        disabled={task.busy}
        onChange={(value) => setSats(onlyDigits(value))}
      />
      <Button kind="main" wide disabled={task.busy} onClick={pay}>
        Pay for indexing
      </Button>
    </div>
  )
}
