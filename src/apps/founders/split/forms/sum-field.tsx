/*
 * Edits one `Typed` value with a text box and a unit switch, and keeps no state of its own: each
 * change goes to `onChange` as a copy with one part replaced. Switching the unit converts nothing,
 * so "5" dollars becomes "5" sats.
 */
import { Choices } from '#ui/controls/choices.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { type Typed, UNITS, type Unit } from '../../amounts.ts'

const NAMES: Readonly<Record<Unit, string>> = { usd: 'dollars', sats: 'sats (BSV)' }

interface SumFieldProps {
  label: string
  value: Typed
  onChange: (value: Typed) => void
  hint?: string
  /** The same amount in the other unit. */
  means?: string
}

/** How much, in dollars or in satoshis. */
export const SumField = ({ label, value, onChange, hint, means }: SumFieldProps) => (
  <>
    <AmountField
      label={label}
      unit={UNITS[value.unit]}
      placeholder={value.unit === 'usd' ? '58.00' : '1000000'}
      hint={hint}
      means={() => means}
      value={value.text}
      onChange={(text) => onChange({ ...value, text })}
    />
    <Choices
      label={`${label} In`}
      options={NAMES}
      value={value.unit}
      onChange={(unit) => onChange({ ...value, unit })}
    />
  </>
)
