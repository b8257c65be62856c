import type { ReactNode } from 'react'
import { Icon } from '#ui/icon.tsx'
import styles from './piece-tile.module.css'

interface PieceTileProps {
  /** The piece's picture, such as an `ArtThumb`. */
  art: ReactNode
  name: string
  /** A second line, such as the piece's price. */
  line?: ReactNode
  title?: string
  /** Whether this piece is picked; undefined if it can't be picked now. */
  picked?: boolean
  disabled?: boolean
  onPress: () => void
}

/**
 * One piece in a grid. A press on the tile presses its button, unless it hits a button of the art, such as "Play".
 * If `picked` is given, those buttons do not react.
 */
export const PieceTile = ({ art, name, line, title, picked, disabled, onPress }: PieceTileProps) => (
  <div className={styles.tile} data-picking={picked !== undefined || undefined} data-picked={picked || undefined}>
    {art}
    {picked && (
      <span className={styles.mark}>
        <Icon name="done" size={15} />
      </span>
    )}
    <button type="button" title={title ?? name} aria-pressed={picked} disabled={disabled} onClick={onPress}>
      <span>{name}</span>
      {line && <small>{line}</small>}
    </button>
  </div>
)
