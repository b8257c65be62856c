import { type DragEvent, type MouseEvent, memo } from 'react'
import { Icon } from '#ui/icon.tsx'
import type { LibraryItem } from '../data/items.ts'
import styles from './grid.module.css'
import { PieceThumb } from './piece-thumb.tsx'

/** "edition 12 of 500", or "edition 12"; "" for a piece without an edition number. */
export function editionText({ extra }: LibraryItem): string {
  if (extra?.edition === undefined) return ''
  return extra.of === undefined ? `edition ${extra.edition}` : `edition ${extra.edition} of ${extra.of}`
}

interface PieceCardProps {
  item: LibraryItem
  /** The text under the piece's name. */
  line: string
  /** Why the piece is not the real thing. */
  problem: string | undefined
  chosen: boolean
  /** Whether any pieces are chosen. If so, pressing this piece chooses it or leaves it out, instead of opening it. */
  choosing: boolean
  onOpen: (key: string) => void
  onChoose: (origin: string) => void
  onDrag: (event: DragEvent, origin: string) => void
}

/** The card of one piece. The list is long, so a card is only drawn again when its props have changed. */
export const PieceCard = memo((props: PieceCardProps) => {
  const { item, line, problem, chosen, choosing, onOpen, onChoose, onDrag } = props
  const press = (event: MouseEvent) =>
    choosing || event.shiftKey || event.ctrlKey || event.metaKey ? onChoose(item.origin) : onOpen(item.key)
  return (
    <li className={styles.card} draggable onDragStart={(event) => onDrag(event, item.origin)}>
      <button
        type="button"
        className={styles.piece}
        onClick={press}
        onKeyDown={(event) => {
          if (event.key !== ' ' && event.key !== 'Enter') return
          event.preventDefault()
          if (event.key === ' ') onChoose(item.origin)
          else onOpen(item.key)
        }}
      >
        <span className={styles.stand}>
          <PieceThumb item={item} />
        </span>
        <b>{item.name}</b>
        <small>
          {item.fields?.scope === 'private' && (
            <span title="private: unlisted">
              <Icon name="lock" size={13} />{' '}
            </span>
          )}
          {problem !== undefined && (
            <span title={problem}>
              <Icon name="burn" size={13} />{' '}
            </span>
          )}
          {item.coming ? <span title="on chain; your wallet lists it at its next look">on its way</span> : line}
        </small>
      </button>
      <button
        type="button"
        className={styles.choose}
        aria-pressed={chosen}
        aria-label={`Choose ${item.name}`}
        title={chosen ? 'Chosen: press to leave it' : 'Choose it, to move it into a folder'}
        onClick={() => onChoose(item.origin)}
      >
        <i>{chosen && <Icon name="done" size={14} />}</i>
      </button>
    </li>
  )
})
