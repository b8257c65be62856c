import { parseAmountSats } from '#common/texts/money.ts'
import { Field } from '#ui/controls/field.tsx'
import { type AmountUnit, commaNote, UNIT_NAMES, worthText } from './amount.ts'
import styles from './send.module.css'

interface AmountFieldProps {
  text: string
  onText: (text: string) => void
  unit: AmountUnit
  onUnit: (unit: AmountUnit) => void
  disabled?: boolean
  /** Missing while no price is known. */
  usdPerBsv: number | undefined
  error?: string | null
}

/** An amount of BSV or satoshis, with what it is worth under it. */
export function AmountField({ text, onText, unit, onUnit, disabled, usdPerBsv, error = null }: AmountFieldProps) {
  const satoshis = parseAmountSats(text, unit)
  const worth = usdPerBsv === undefined ? null : `≈ ${worthText(satoshis, usdPerBsv)}`
  const comma = commaNote(text, unit)
  return (
    <Field
      label="Amount"
      placeholder={unit === 'bsv' ? '0.00' : '0'}
      inputMode="decimal"
      autoComplete="off"
      className={styles.amount}
      disabled={disabled}
      value={text}
      onChange={(event) => onText(event.target.value)}
      error={error && [comma, error].filter(Boolean).join(' ')}
      hint={comma ?? worth ?? 'What it is worth is not known just now.'}
      after={
        <select
          aria-label="Unit"
          className={styles.unit}
          value={unit}
          disabled={disabled}
          onChange={(event) => onUnit(event.target.value === 'sats' ? 'sats' : 'bsv')}
        >
          {Object.entries(UNIT_NAMES).map(([id, name]) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      }
    />
  )
}
