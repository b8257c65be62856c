import { type ReactNode, useEffect, useId, useRef } from 'react'
import styles from './amount-entry.module.css'

interface AmountEntryProps {
  label: string
  value: string
  onChange: (text: string) => void
  placeholder: string
  /** Stands before the digits: "$". */
  sign?: string | undefined
  /** Stands behind them: "BSV". */
  unit?: string | undefined
  /** The same money in the other currency, as large: "$12.50", "0.5 BSV". */
  other?: string | null | undefined
  /** What there is, or what the amount means. */
  help?: ReactNode
  /** Shown with the help, in the colour of a warning: the amount may not be what was meant. */
  warning?: string | null
  /** Shown in place of the help. */
  error?: string | null
  disabled?: boolean | undefined
  focused?: boolean
  /** Unit, "Max". */
  children?: ReactNode
}

/** The amount that is about to move: typed large, with what it is in the other currency. */
export function AmountEntry({
  label,
  value,
  onChange,
  placeholder,
  sign,
  unit,
  other,
  help,
  warning,
  error,
  disabled,
  focused,
  children,
}: AmountEntryProps) {
  const id = useId()
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (focused) input.current?.focus()
  }, [focused])
  const shown = value || placeholder
  const letters = Math.max(shown.length, 4) + (sign ? 0.6 : 0) + (unit ? 0.6 * unit.length + 0.4 : 0)
  const note = error || warning || help
  const about = [(sign || unit) && `${id}-unit`, other && `${id}-other`, note && id].filter(Boolean).join(' ')
  return (
    <div className={styles.entry} style={{ '--letters': letters } as object}>
      <label className={styles.typed}>
        {sign && (
          <i id={`${id}-unit`} aria-hidden="true">
            {sign}
          </i>
        )}
        <span className={styles.digits}>
          {/* As wide as the text, so that the sign stays beside it. */}
          <span aria-hidden="true">{shown}</span>
          <input
            ref={input}
            aria-label={label}
            aria-invalid={error ? true : undefined}
            aria-describedby={about || undefined}
            size={1}
            inputMode="decimal"
            autoComplete="off"
            placeholder={placeholder}
            disabled={disabled}
            value={value}
            onChange={({ target }) => onChange(target.value)}
          />
        </span>
        {unit && (
          <i id={sign ? undefined : `${id}-unit`} aria-hidden="true" className={styles.unit}>
            {unit}
          </i>
        )}
      </label>
      {other && (
        <p id={`${id}-other`} className={styles.other}>
          {withSmallUnit(other)}
        </p>
      )}
      <div id={id} className={styles.notes}>
        {error ? (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        ) : (
          <>
            {warning && (
              <p role="alert" className={styles.warning}>
                {warning}
              </p>
            )}
            {help && <p>{help}</p>}
          </>
        )}
      </div>
      {children && <div className={styles.ways}>{children}</div>}
    </div>
  )
}

/** The sign or the unit stands back, as beside the typed digits. */
function withSmallUnit(text: string): ReactNode {
  const [digits = text, unit] = text.split(' ')
  if (unit)
    return (
      <>
        {digits} <i className={styles.unit}>{unit}</i>
      </>
    )
  if (!text.startsWith('$')) return text
  return (
    <>
      <i>$</i>
      {text.slice(1)}
    </>
  )
}
