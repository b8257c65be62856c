import { useId } from 'react'
import styles from './options.module.css'

interface OptionsProps<T extends string> {
  /** What is chosen here, for screen readers. */
  label: string
  options: readonly { id: T; title: string; tag?: string; note: string }[]
  value: T
  onChange: (value: T) => void
  disabled?: boolean
}

/** A few choices below each other, each with a sentence about what it means. */
export function Options<T extends string>({ label, options, value, onChange, disabled }: OptionsProps<T>) {
  const name = useId()
  return (
    <fieldset aria-label={label} disabled={disabled} className={styles.options}>
      {options.map(({ id, title, tag, note }) => (
        <label key={id} className={styles.option}>
          <input
            type="radio"
            name={name}
            aria-labelledby={`${name}-${id}`}
            aria-describedby={`${name}-${id}-note`}
            checked={id === value}
            onChange={() => onChange(id)}
          />
          <span>
            <b id={`${name}-${id}`}>{title}</b>
            {tag && <span className={styles.tag}>{tag}</span>}
            <small id={`${name}-${id}-note`}>{note}</small>
          </span>
        </label>
      ))}
    </fieldset>
  )
}
