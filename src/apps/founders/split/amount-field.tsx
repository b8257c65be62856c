/*
 * Edits an amount as typed text together with its unit; the parent holds the value, and nothing is
 * parsed or checked here.
 */
import { Choices } from '#ui/controls/choices.tsx'
import { Field } from '#ui/controls/field.tsx'
import type { Typed, Unit } from '../amounts.ts'

const UNITS: Readonly<Record<Unit, string>> = { usd: 'dollars', sats: 'sats (BSV)' }

interface AmountFieldProps {
  label: string
  value: Typed
  /**
   * Gets the whole value with one part replaced. Changing the unit keeps the text, so "58" in
   * dollars becomes "58" in sats without conversion.
   */
  onChange: (value: Typed) => void
  hint?: string | undefined
  disabled?: boolean
}

/** How much, in dollars or in satoshis. */
export const AmountField = ({ label, value, onChange, hint, disabled }: AmountFieldProps) => (
  <>
    <Field
      label={label}
      inputMode="decimal"
      autoComplete="off"
      placeholder={value.unit === 'usd' ? '58.00' : '1000000'}
      hint={hint}
      disabled={disabled}
      value={value.text}
      onChange={(text) => onChange({ ...value, text })}
    />
    <Choices
      label={`${label} In`}
      options={UNITS}
      value={value.unit}
      disabled={disabled ?? false}
      onChange={(unit) => onChange({ ...value, unit })}
    />
  </>
)
