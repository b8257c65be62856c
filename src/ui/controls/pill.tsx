import type { ComponentProps } from 'react'
import styles from './pill.module.css'

type PillProps = ComponentProps<'button'> & {
  /** For a pill that stays pressed, such as a filter or a length of time. */
  pressed?: boolean
}

/** A small button for what matters less. */
export const Pill = ({ pressed, className, ...rest }: PillProps) => (
  <button
    type="button"
    aria-pressed={pressed}
    {...rest}
    className={[styles.pill, className].filter(Boolean).join(' ')}
  />
)
