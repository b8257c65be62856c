import { type ComponentProps, type ReactNode, useId } from 'react'
import styles from './check.module.css'

interface CheckProps {
  label: ReactNode
  hint?: ReactNode
  checked: boolean
  onChange: (checked: boolean) => void
  disabled?: boolean
  /** Looks like a switch. Use this for settings that take effect immediately. */
  switch?: boolean
}

/** A checkbox without visible words, for a row that has words of its own. */
export const Tick = (props: ComponentProps<'input'>) => <input type="checkbox" {...props} className={styles.tick} />

/** A checkbox with its label. A press anywhere on the line changes it. */
export function Check({ label, hint, checked, onChange, disabled, switch: isSwitch }: CheckProps) {
  const id = useId()
  return (
    <label className={`${styles.line} ${isSwitch ? styles.switched : styles.ticked}`}>
      <input
        type="checkbox"
        role={isSwitch ? 'switch' : undefined}
        checked={checked}
        disabled={disabled}
        // Makes screen readers read the hint after the name, and not as a part of it.
        {...(hint && { 'aria-labelledby': `${id}-name`, 'aria-describedby': `${id}-hint` })}
        onChange={(event) => onChange(event.target.checked)}
        // Enter ticks the box, too: some people can press only Tab and Enter.
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return
          event.preventDefault()
          event.currentTarget.click()
        }}
      />
      <span>
        <span id={`${id}-name`}>{label}</span>
        {hint && <small id={`${id}-hint`}>{hint}</small>}
      </span>
    </label>
  )
}
