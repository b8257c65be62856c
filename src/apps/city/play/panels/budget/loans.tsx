/*
 * Lists the loans that are running and lets the player take another in two steps. Picking an
 * amount only stores it in `wanted`, which swaps the amount buttons for the terms; the `loan`
 * action is sent through `act` once Borrow is pressed. Without `city` the list still shows, but
 * nothing can be borrowed.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { LOAN_AMOUNTS, loanTerms, MAX_LOANS } from '../../../sim/rules/money.ts'
import { countNoun, formatCityMoney } from '../../../words.ts'
import type { CityGame } from '../../game.ts'
import styles from './budget.module.css'

export function Loans({ game: { sim, city, act } }: { game: CityGame }) {
  // Null means that no amount is picked yet. Borrow clears it only if `act` returns something
  // truthy; otherwise the terms stay open.
  const [wanted, setWanted] = useState<number | null>(null)
  const { loans, era } = sim
  return (
    <>
      {loans.length === 0 && <p>No loans.</p>}
      {loans.map(({ amount, rate, pay, left }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two loans may be alike, and they are paid back in order.
        <p key={at}>
          <b>{formatCityMoney(amount)}</b> at {rate}%: {formatCityMoney(pay)} a month, {countNoun(left, 'month')} to go
        </p>
      ))}
      {city && loans.length >= MAX_LOANS && <p className="quiet">The bank lends on {MAX_LOANS} loans at most.</p>}
      {city && loans.length < MAX_LOANS && wanted === null && (
        <div className={styles.three}>
          {LOAN_AMOUNTS.map((amount) => (
            <Button key={amount} onClick={() => setWanted(amount)}>
              Borrow {formatCityMoney(amount)}
            </Button>
          ))}
        </div>
      )}
      {city && loans.length < MAX_LOANS && wanted !== null && (
        <div className={styles.confirm}>
          <p>{termsText(wanted, era)}</p>
          <Button kind="main" onClick={() => act({ k: 'loan', amount: wanted }) && setWanted(null)}>
            Borrow
          </Button>
          <Button onClick={() => setWanted(null)}>Cancel</Button>
        </div>
      )}
    </>
  )
}

function termsText(amount: number, era: 0 | 1 | 2 | 3): string {
  // Rate and payment follow the era at the time of rendering. The 10 years are plain text here and
  // don't come from `loanTerms`.
  const { rate, pay } = loanTerms(amount, era)
  return `Borrow ${formatCityMoney(amount)} at ${rate}%, paid back over 10 years: ${formatCityMoney(pay)} a month.`
}
