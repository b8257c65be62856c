import { Icon } from '../icon.tsx'
import pill from './pill.module.css'
import styles from './pill-select.module.css'

interface PillSelectProps<T extends string> {
  label: string
  /** What each choice is called, in this order. */
  options: readonly (readonly [value: T, name: string])[]
  value: T
  onChange: (value: T) => void
  disabled?: boolean
}

/** A select that looks like a pill, for something small such as a unit or a sort order. */
export const PillSelect = <T extends string>({ label, options, value, onChange, disabled }: PillSelectProps<T>) => (
  <label className={`${pill.pill} ${styles.select}`}>
    <select
      aria-label={label}
      value={value}
      disabled={disabled}
      onChange={({ target }) => {
        const chosen = options[target.selectedIndex]
        if (chosen) onChange(chosen[0])
      }}
    >
      {options.map(([id, name]) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </select>
    <Icon name="open" size={14} />
  </label>
)
