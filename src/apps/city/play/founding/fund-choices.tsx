/*
 * Draws a set of radio buttons for whole dollar amounts, each with its price in sats and what
 * those are worth, and leaves the chosen value to the parent.
 */
import { useId } from 'react'
import { Worth } from '#ui/money/price.tsx'
import { FUNDS_LIMITS } from '../../saves/funds.ts'
import { formatCityCount, formatCityMoney } from '../../words.ts'
import styles from './founding.module.css'

/**
 * Also the least that `shortOfMoney` aims for: a city lacking $3,000 is offered $20,000 if its
 * yearly limit allows that.
 */
export const DEFAULT_FUND = 20_000

export const FUNDS_NOTE =
  '$1 in your city is 1 sat. The sats go to Quenrix (#1, #2 and the house), and the network takes its small fee on top.'

interface FundChoicesProps {
  /**
   * If this is not among `choices`, no radio button is checked.
   */
  value: number
  onPick: (dollars: number) => void
  disabled?: boolean
  choices?: readonly number[]
}

/** Lets the player choose how much money a city gets. */
export function FundChoices({ value, onPick, disabled, choices = FUNDS_LIMITS.choices }: FundChoicesProps) {
  // Radio buttons with the same name form one group, so a generated name keeps two sets on one
  // page from unchecking each other.
  const name = useId()
  return (
    <fieldset className={styles.funds} aria-label="How much" disabled={disabled}>
      {choices.map((dollars) => (
        <label key={dollars}>
          <input type="radio" name={name} checked={dollars === value} onChange={() => onPick(dollars)} />
          <b>{formatCityMoney(dollars)}</b>
          <small>{formatCityCount(dollars)} sats</small>
          <small>
            <Worth sats={dollars} />
          </small>
        </label>
      ))}
    </fieldset>
  )
}
