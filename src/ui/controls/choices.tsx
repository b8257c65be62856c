import { useId } from 'react'
import styles from './choices.module.css'

interface ChoicesProps<T extends string> {
  /** What is chosen here, for screen readers. */
  label: string
  /** What each choice is called. */
  options: Readonly<Record<T, string>>
  value: T
  onChange: (value: T) => void
  disabled?: boolean
  /** Whether a choice cannot be picked now. */
  isOff?: (option: T) => boolean
}

/** A few choices side by side, one of them picked. */
export function Choices<T extends string>({ label, options, value, onChange, disabled, isOff }: ChoicesProps<T>) {
  const name = useId()
  return (
    <fieldset aria-label={label} disabled={disabled} className={styles.choices}>
      {(Object.keys(options) as T[]).map((option) => (
        <label key={option} className={styles.choice}>
          <input
            type="radio"
            name={name}
            disabled={isOff?.(option)}
            checked={option === value}
            onChange={() => onChange(option)}
          />
          {options[option]}
        </label>
      ))}
    </fieldset>
  )
}
