/*
 * Draws the library as one list of cards, with folder tiles first and pieces after them, and
 * starts the drags that move either into a folder. The list grows in steps up to a limit, so a
 * long one does not hold up the first drawing. Cards are memoized, so the callbacks passed to them
 * should keep their identity between drawings.
 */
import { type DragEvent, type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react'
import { Icon } from '#ui/icon.tsx'
import type { LibraryItem } from '../data/items.ts'
import type { LibraryFolder } from '../data/tree.ts'
import { type DropActions, startDrag, useDrop } from '../shelves/drag.ts'
import styles from './grid.module.css'
import { PieceCard } from './piece-card.tsx'
import { useGrowing } from './use-growing.ts'

interface GridProps {
  items: readonly LibraryItem[]
  /** How many cards are shown at most. */
  most: number
  lineOf: (item: LibraryItem) => string
  problemOf: (item: LibraryItem) => string | undefined
  /**
   * Holds origins, not keys: onChoose reports an origin, while onOpen reports a key.
   */
  chosen: ReadonlySet<string>
  onOpen: (key: string) => void
  onChoose: (origin: string) => void
  /** Tiles of folders. */
  children?: ReactNode
}

/** The cards of the pieces, with `children` before them. */
export function Grid({ items, most, lineOf, problemOf, chosen, onOpen, onChoose, children }: GridProps) {
  // With 30 items and a limit of 20, this gives 12 first and then 20.
  const grown = useGrowing(items, most)
  const shown = useMemo(() => items.slice(0, grown), [items, grown])
  // The drag callback reads the choice through this ref. If it depended on chosen directly, it
  // would be a new function after each choice, and all the cards would be drawn again.
  const now = useRef(chosen)
  useEffect(() => {
    now.current = chosen
  }, [chosen])
  // Dragging a chosen piece takes the whole choice along; another piece goes alone. With a and b
  // chosen, dragging a moves both, and dragging c moves only c.
  const drag = useCallback((event: DragEvent, origin: string) => {
    startDrag(event, { pieces: now.current.has(origin) ? [...now.current] : [origin] })
  }, [])
  return (
    <ul className={styles.boards} aria-label="Pieces">
      {children}
      {shown.map((item) => (
        <PieceCard
          key={item.key}
          item={item}
          line={lineOf(item)}
          problem={problemOf(item)}
          chosen={chosen.has(item.origin)}
          choosing={chosen.size > 0}
          onOpen={onOpen}
          onChoose={onChoose}
          onDrag={drag}
        />
      ))}
    </ul>
  )
}

interface FolderTileProps {
  folder: LibraryFolder
  /** How many pieces and folders are directly in the folder. */
  count: number
  drop: DropActions
  onOpen: (id: string) => void
}

/**
 * A tile is both dragged and dropped on, so folders can be put into each other. A count of 0 is
 * shown as 'empty'.
 */
export function FolderTile({ folder: { id, name }, count, drop, onOpen }: FolderTileProps) {
  const target = useDrop(id, drop)
  return (
    <li className={styles.card} draggable onDragStart={(event) => startDrag(event, { folder: id })} {...target}>
      <button type="button" className={styles.piece} onClick={() => onOpen(id)}>
        <span className={styles.stand}>
          <span className={styles.folder}>
            <Icon name="folder" size={64} />
          </span>
        </span>
        <b>{name}</b>
        <small>{count || 'empty'}</small>
      </button>
    </li>
  )
}
