import type { ComponentProps } from 'react'
import styles from './world.module.css'
import { WorldSign, type WorldSignName } from './world-sign.tsx'

interface WorldKeyProps extends ComponentProps<'button'> {
  readonly sign?: WorldSignName
  readonly pressed?: boolean
  /** Whether a phone shows this button only after "More" is pressed. */
  readonly rare?: boolean
}

/** A button of dark glass that is shown over a world's view. */
export const WorldKey = ({ sign, pressed, rare, className = '', children, ...rest }: WorldKeyProps) => (
  <button
    type="button"
    aria-pressed={pressed}
    data-rare={rare || undefined}
    {...rest}
    className={`${styles.key} ${className}`}
  >
    {sign && <WorldSign name={sign} />}
    {children}
  </button>
)
