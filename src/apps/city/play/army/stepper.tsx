/*
 * Shows a number between two buttons and keeps no state: each press asks the caller for a value
 * one away, and the buttons stop at `min` and `max`, so the caller must pass a value within them.
 */
import styles from './army.module.css'

interface StepperProps {
  label: string
  value: number
  min: number
  max: number
  onChange: (value: number) => void
}

/** A small number that is set by two buttons. */
export const Stepper = ({ label, value, min, max, onChange }: StepperProps) => (
  <fieldset className={styles.stepper} aria-label={label}>
    <button type="button" aria-label="One fewer" disabled={value <= min} onClick={() => onChange(value - 1)}>
      −
    </button>
    <b aria-live="polite">{value}</b>
    <button type="button" aria-label="One more" disabled={value >= max} onClick={() => onChange(value + 1)}>
      +
    </button>
  </fieldset>
)
