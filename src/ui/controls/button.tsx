import type { ComponentProps, MouseEvent, ReactNode } from 'react'
import { Spinner } from '../spinner.tsx'
import styles from './button.module.css'

type ButtonProps = ComponentProps<'button'> & {
  /**
   * `main` is the one next step on a screen, `danger` removes or ends something, and `quiet` matters less than the
   * others.
   */
  kind?: 'main' | 'plain' | 'quiet' | 'danger'
  /** Shows a spinner and ignores presses, but keeps the focus. */
  busy?: boolean
  /** Fills the width of the element around it. */
  wide?: boolean
  icon?: ReactNode
}

export function Button({ kind = 'plain', busy, wide, icon, className, children, onClick, ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      {...(busy && { 'aria-disabled': true, 'aria-busy': true })}
      data-kind={kind}
      className={[styles.button, styles[kind], wide && styles.wide, className].filter(Boolean).join(' ')}
      onClick={busy ? ignore : onClick}
    >
      {busy ? <Spinner /> : icon}
      {children}
    </button>
  )
}

/** A few buttons side by side, or below each other where there is no room. */
export const Buttons = ({ children }: { children: ReactNode }) => <div className={styles.buttons}>{children}</div>

type IconButtonProps = ComponentProps<'button'> & {
  /** What the button does, for screen readers and as a tip. */
  label: string
}

/** A round button that shows only an icon. */
export function IconButton({ label, className, children, ...rest }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      // Keeps screen readers from saying the label twice, as the button's name and as its tip.
      {...(rest.title === undefined && { 'aria-description': '' })}
      {...rest}
      className={[styles.icon, className].filter(Boolean).join(' ')}
    >
      {children}
    </button>
  )
}

// Keeps a busy submit button from sending its form again.
const ignore = (event: MouseEvent) => event.preventDefault()
