import type { CSSProperties, ReactNode } from 'react'
import styles from './personalize.module.css'

interface TileProps {
  name: string
  /** A longer text, shown when the mouse rests on the tile. */
  title?: string
  label?: string
  pressed: boolean
  onPress: () => void
  /** A CSS background. */
  background?: string
  disabled?: boolean
  children?: ReactNode
}

/** A small picture to press, with its name below. */
export function Tile({ name, title, label, pressed, onPress, background, disabled, children }: TileProps) {
  const style: CSSProperties | undefined = background ? { background } : undefined
  return (
    <button
      type="button"
      title={title}
      aria-label={label}
      aria-pressed={pressed}
      disabled={disabled}
      className={styles.tile}
      onClick={onPress}
    >
      <span className={styles.wall} style={style}>
        {children}
      </span>
      {name}
    </button>
  )
}
