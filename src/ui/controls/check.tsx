import { type ComponentProps, type ReactNode, useId } from 'react'
import styles from './check.module.css'

interface CheckProps {
  label: ReactNode
  hint?: ReactNode
  checked: boolean
  onChange: (checked: boolean) => void
  disabled?: boolean
  /** Looks like a switch: for settings that work at once. */
  switch?: boolean
}

/** The box alone, for a row that already says what it is about. */
export const Tick = (props: ComponentProps<'input'>) => <input type="checkbox" {...props} className={styles.tick} />

/** Something that is on or off; the whole line can be pressed. */
export function Check({ label, hint, checked, onChange, disabled, switch: isSwitch }: CheckProps) {
  const id = useId()
  return (
    <label className={`${styles.line} ${isSwitch ? styles.switched : styles.ticked}`}>
      <input
        type="checkbox"
        role={isSwitch ? 'switch' : undefined}
        checked={checked}
        disabled={disabled}
        // A long hint is read after the name, not as a part of it.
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
