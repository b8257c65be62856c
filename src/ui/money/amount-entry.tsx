import { type ReactNode, useEffect, useId, useRef } from 'react'
import { type AmountUnit, readingNote, whyNot } from '#common/texts/typed-amount.ts'
import styles from './amount-entry.module.css'

interface AmountEntryProps {
  label: string
  value: string
  onChange: (text: string) => void
  placeholder: string
  unit: AmountUnit
  /**
   * Whether the whole balance will be sent. The placeholder then looks like a typed amount, and nothing has to be
   * typed.
   */
  everything?: boolean
  /** The same money in the other currency, shown just as large: "$12.50", "0.5 BSV". */
  other?: string | null
  /** How much there is to spend, or what the amount means. */
  help?: ReactNode
  /** Why the amount can't be paid. Shown in place of the help. */
  error?: string | null
  disabled?: boolean
  focused?: boolean
  /** Small buttons below: the unit, "Max". */
  children?: ReactNode
}

/**
 * Where the user types how much to pay, in large digits. It also shows the amount in the other currency and, if the
 * text could be read in two ways, how it was understood.
 */
export function AmountEntry({
  label,
  value,
  onChange,
  placeholder,
  unit,
  everything,
  other,
  help,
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
  const { sign, name } = unit
  const why = whyNot(value, unit) ?? error
  const meant = readingNote(value, unit)
  const shown = value || placeholder
  const letters = Math.max(shown.length, 4) + (sign ? 0.6 : 0.6 * name.length + 0.4)
  const about = [`${id}-unit`, other && `${id}-other`, (why || meant || help) && id].filter(Boolean).join(' ')
  return (
    <div className={styles.entry} style={{ '--letters': letters } as object}>
      <label className={styles.typed}>
        {sign && (
          <i id={`${id}-unit`} aria-hidden="true">
            {sign}
          </i>
        )}
        <span className={styles.digits}>
          {/* Makes the field as wide as its text, so that the unit stands right beside it. */}
          <span aria-hidden="true">{shown}</span>
          <input
            ref={input}
            aria-label={label}
            aria-invalid={why ? true : undefined}
            aria-describedby={about}
            size={1}
            inputMode="decimal"
            autoComplete="off"
            placeholder={placeholder}
            className={everything ? styles.everything : undefined}
            disabled={disabled}
            value={value}
            onChange={({ target }) => onChange(target.value)}
          />
        </span>
        {!sign && (
          <i id={`${id}-unit`} aria-hidden="true" className={styles.unit}>
            {name}
          </i>
        )}
      </label>
      {other && (
        <p id={`${id}-other`} className={styles.other}>
          {withSmallUnit(other)}
        </p>
      )}
      <div id={id} className={styles.notes}>
        {why ? (
          <p role="alert" className={styles.error}>
            {meant} {why}
          </p>
        ) : (
          <>
            {meant && (
              <p role="alert" className={styles.warning}>
                {meant}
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

/** Makes the "$", the unit or the word "under" smaller than the digits. */
function withSmallUnit(text: string): ReactNode {
  const [digits = text, unit] = text.split(' ')
  if (digits === 'under')
    return (
      <>
        <i className={styles.unit}>under</i> {unit}
      </>
    )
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
