/*
 * Draws one panel straight from the bank it is given and keeps no state of its own. The button
 * appears only while `toSign` names a seat, and pressing it calls the bank's `release`. Without a
 * pot nothing is drawn, and without a plan the amounts to be paid are left out.
 */
import { dateFormat } from '#common/texts/date-format.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import type { Bank } from './bank.ts'
import styles from './cage.module.css'

const day = dateFormat({ dateStyle: 'medium' })

/** For the holders of #1 and #2: shows what is in the pot, and lets them sign its release. */
export function ThePot({ bank: { pot, toSign, isBusy, release } }: { bank: Bank }) {
  if (!pot) return null
  const { total, waiting, plan, released } = pot
  const [one, two] = plan?.outputs ?? []
  // The first entry is shown as the latest release, so the list has to be newest first.
  const [last] = released
  // The plan counts seats from zero, so [0, 1] becomes "1 and #2". An empty list gives an empty
  // string, which leaves the sentence out.
  const signed = plan?.signed.map((seat) => seat + 1).join(' and #')
  return (
    <section className={styles.part} aria-label="The casino's pot">
      <h3>The casino's pot</h3>
      <p>
        {groupDigits(total)} sats in it{waiting > 0 && `, and ${groupDigits(waiting)} more on the way`}. It opens only
        when #1 and #2 both sign, and pays half to each.
      </p>
      {plan && (
        <p>
          Releasing now pays {groupDigits(plan.pay)} sats: {groupDigits(one?.sats ?? 0)} to #1 and{' '}
          {groupDigits(two?.sats ?? 0)} to #2, after a network fee of {plan.fee} sats.
          {signed && ` Signed by #${signed}.`}
        </p>
      )}
      {toSign.length > 0 && (
        <Button wide busy={isBusy} onClick={() => void release()}>
          {isBusy ? 'Signing…' : `Sign the release as #${toSign.join(' and #')}`}
        </Button>
      )}
      {last && (
        <p>
          Last released {day.format(1000 * last.ts)}:{' '}
          {groupDigits(last.outputs.reduce((sum, { sats }) => sum + sats, 0))} sats.
        </p>
      )}
    </section>
  )
}
