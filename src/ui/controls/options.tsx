import { useId } from 'react'
import { Icon, type IconName } from '../icon.tsx'
import styles from './options.module.css'

interface OptionsProps<T extends string> {
  /** What is chosen here, for screen readers. */
  label: string
  options: readonly { id: T; title: string; tag?: string; note: string; icon?: IconName; disabled?: boolean }[]
  value: T
  onChange: (value: T) => void
  disabled?: boolean
  /** Shows the note of the picked choice only. */
  brief?: boolean
}

/** A few choices below each other, each with a sentence about what it means. */
export function Options<T extends string>({ label, options, value, onChange, disabled, brief }: OptionsProps<T>) {
  const name = useId()
  return (
    <fieldset
      aria-label={label}
      disabled={disabled}
      className={brief ? `${styles.options} ${styles.brief}` : styles.options}
    >
      {options.map(({ id, title, tag, note, icon, disabled: closed }) => (
        <label key={id} className={styles.option}>
          <input
            type="radio"
            name={name}
            aria-labelledby={`${name}-${id}`}
            aria-describedby={`${name}-${id}-note`}
            checked={id === value}
            disabled={closed}
            onChange={() => onChange(id)}
          />
          {icon && <Icon name={icon} />}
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
