import type { ComponentProps } from 'react'
import styles from './pill.module.css'

type PillProps = ComponentProps<'button'> & {
  /** For one that can be taken: a filter, a length of time. */
  pressed?: boolean
}

/** A small button of second rank. */
export const Pill = ({ pressed, className, ...rest }: PillProps) => (
  <button
    type="button"
    aria-pressed={pressed}
    {...rest}
    className={[styles.pill, className].filter(Boolean).join(' ')}
  />
)
