import { formatBsv, SATS_PER_BSV } from '#common/texts/money.ts'
import { BSV } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS, type MoneyUnit, typedIn } from '#common/texts/typed-money.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { PillSelect } from '#ui/controls/pill-select.tsx'
import { AmountEntry } from '#ui/money/amount-entry.tsx'
import { UNIT_NAMES, worthText } from './amount.ts'
import styles from './send.module.css'

/** The amount that the user typed, with its unit. */
export interface TypedAmount {
  text: string
  unit: MoneyUnit
  /** Whether to send the whole balance. `text` does not count then. */
  everything: boolean
}

interface AmountPartProps {
  typed: TypedAmount
  satoshis: number
  spendable: number
  usdPerBsv: number | undefined
  /** Why this amount cannot be sent. */
  error: string | null
  help: string | null
  disabled: boolean
  /** Whether the payment failed. The error needs space, so the unit and "Max" are hidden. */
  failed: boolean
  onChange: (typed: TypedAmount) => void
}

/** The field for the amount. Also shows what the amount is worth in another currency. */
export function AmountPart({
  typed,
  satoshis,
  spendable,
  usdPerBsv,
  disabled,
  failed,
  onChange,
  ...said
}: AmountPartProps) {
  const { text, unit, everything } = typed
  const satsPerUsd = usdPerBsv ? SATS_PER_BSV / usdPerBsv : 0
  return (
    <div className={styles.amount}>
      <AmountEntry
        label="Amount"
        placeholder={everything ? formatBsv(spendable) : unit === 'sats' ? '0' : '0.00'}
        unit={everything ? BSV : MONEY_UNITS[unit]}
        everything={everything}
        value={everything ? '' : text}
        onChange={(next) => onChange({ ...typed, text: next })}
        disabled={everything || disabled}
        other={satoshis > 0 ? otherText(satoshis, everything ? 'bsv' : unit, usdPerBsv) : null}
        {...said}
      >
        {!failed && (
          <>
            <PillSelect
              label="Unit"
              options={UNIT_NAMES.filter(([id]) => id !== 'usd' || usdPerBsv || unit === 'usd')}
              value={unit}
              disabled={everything || disabled}
              // Convert the typed amount to the new unit.
              onChange={(next) => onChange({ ...typed, text: typedIn(text, [unit, next], satsPerUsd), unit: next })}
            />
            <Pill
              title="Everything this wallet can spend, less the fee"
              pressed={everything}
              disabled={disabled || spendable === 0}
              onClick={() => onChange({ ...typed, everything: !everything })}
            >
              Max
            </Pill>
          </>
        )}
      </AmountEntry>
    </div>
  )
}

/** The amount in BSV if it was typed in dollars, otherwise in dollars; undefined if the price is unknown. */
function otherText(satoshis: number, unit: MoneyUnit, usdPerBsv: number | undefined): string | undefined {
  if (unit === 'usd') return `${formatBsv(satoshis)} BSV`
  return usdPerBsv === undefined ? undefined : worthText(satoshis, usdPerBsv)
}
