import { type CSSProperties, type ReactNode, useId } from 'react'
import styles from './tiles.module.css'

export interface Tile<T extends string> {
  id: T
  /** The tile's tooltip, and what a screen reader says. */
  name: string
  /** Shown instead of a colour. */
  content?: ReactNode
  color?: string
}

interface TilesProps<T extends string> {
  /** What is chosen here, for screen readers. */
  label: string
  tiles: readonly Tile<T>[]
  value: T
  onChange: (value: T) => void
  /** How many tiles are in a row. */
  columns: number
}

/** Colours or small pictures to choose one from. */
export function Tiles<T extends string>({ label, tiles, value, onChange, columns }: TilesProps<T>) {
  const group = useId()
  return (
    <fieldset aria-label={label} className={styles.tiles} style={{ '--columns': columns } as CSSProperties}>
      {tiles.map(({ id, name, content, color }) => (
        <label key={id} title={name} className={content ? styles.picture : styles.color} style={{ background: color }}>
          <input type="radio" name={group} aria-label={name} checked={id === value} onChange={() => onChange(id)} />
          {content}
        </label>
      ))}
    </fieldset>
  )
}
