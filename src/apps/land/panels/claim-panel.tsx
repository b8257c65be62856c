/*
 * Asks for a number of plots and a starting district, then passes both to founding.claimFree. The
 * sheet closes on submit and the claim goes on without it, so progress and results have to be
 * shown elsewhere. While a run is under way, the button is disabled.
 */
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { LandSheet } from '../card/land-sheet.tsx'
import { useLand, useStore } from '../use-land.ts'
import styles from './panels.module.css'

/**
 * Drops everything but the digits 0 to 9, so pasted text such as "2 180" becomes "2180". Signs and
 * decimal points go too, which means that the fields can hold only whole numbers from 0 up, or
 * nothing.
 */
const digits = (text: string): string => text.replace(/\D/g, '')

/** Founds many free plots at once, for users with a founders' seat. */
export function ClaimPanel({ onClose }: { onClose: () => void }) {
  const { founding } = useLand()
  const { run } = useStore(founding)
  // Kept as text so that the field can be empty while the user types. An empty field counts as 0,
  // and the button needs more than 0.
  const [count, setCount] = useState('2180')
  // An empty field counts as 0 here as well, so the claim then starts from district 0.
  const [from, setFrom] = useState('0')
  return (
    <LandSheet title="Claim free plots" note="for the founders' seats" onClose={onClose}>
      <form
        className={styles.claim}
        onSubmit={(event) => {
          event.preventDefault()
          onClose()
          void founding.claimFree(Number(count), Number(from))
        }}
      >
        <Field label="How many plots" inputMode="numeric" value={count} onChange={(value) => setCount(digits(value))} />
        <Field label="From district" inputMode="numeric" value={from} onChange={(value) => setFrom(digits(value))} />
        <Button wide kind="main" type="submit" disabled={run?.running || !(Number(count) > 0)}>
          Claim {groupDigits(Number(count))} plots
        </Button>
      </form>
      <p className="quiet">
        The earliest free plots from that district on, free for the founders' seats: a thousand founded to a
        transaction, then each deed's card inscribed, fifty to a transaction, all sent at once. The cards cost only the
        network's fee, about 450 sats each. They go to the wallet you are in now; switch wallets to claim for another
        number.
      </p>
    </LandSheet>
  )
}
