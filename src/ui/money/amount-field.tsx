import type { ComponentProps } from 'react'
import { type AmountUnit, amountText, readAmount } from '#common/texts/typed-amount.ts'
import { Field } from '../controls/field.tsx'

interface AmountFieldProps extends Omit<ComponentProps<typeof Field>, 'inputMode' | 'type' | 'value'> {
  value: string
  unit: AmountUnit
  /** Returns what to say about the typed amount, such as its worth. Called with the amount in the smallest units. */
  means?: (amount: bigint) => string | false | null | undefined
}

/**
 * A field for amounts. The line below it says how the text was understood, or why it is not an amount. To get the
 * amount itself, read the text with `amountOf`. On a screen for payments, use `AmountEntry`, which has larger digits,
 * and for a swap, `SwapAmount`.
 */
export function AmountField({ unit, value, means, hint, error, after, ...rest }: AmountFieldProps) {
  const read = readAmount(value, unit)
  const why = read && 'why' in read ? read.why : null
  const understood = read && 'amount' in read ? [amountText(read.amount, unit), means?.(read.amount)] : []
  return (
    <Field
      {...rest}
      inputMode={unit.decimals === 0 ? 'numeric' : 'decimal'}
      autoComplete="off"
      value={value}
      after={after ?? unit.sign ?? unit.name}
      error={why ?? error ?? null}
      hint={understood.length > 0 ? understood.filter(Boolean).join(' · ') : hint}
    />
  )
}
