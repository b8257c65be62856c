import type { ComponentProps } from 'react'
import styles from './world.module.css'
import { WorldSign, type WorldSignName } from './world-sign.tsx'

interface WorldKeyProps extends ComponentProps<'button'> {
  readonly sign?: WorldSignName
  readonly pressed?: boolean
}

/** A button of dark glass over a world's view. */
export const WorldKey = ({ sign, pressed, className = '', children, ...rest }: WorldKeyProps) => (
  <button type="button" aria-pressed={pressed} {...rest} className={`${styles.key} ${className}`}>
    {sign && <WorldSign name={sign} />}
    {children}
  </button>
)
