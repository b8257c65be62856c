/*
 * Draws the Library's menu and reports the place that was pressed; the open place itself comes in
 * as a prop. One map of counts serves both the shelves and the user's folders, and the folder tree
 * is flattened into rows whose depth sets the indent. Folder rows can be dragged and dropped on,
 * and the heading above them is a drop target too. Below the folders, a status line tells how far
 * their saving has come.
 */
import { type CSSProperties, type ReactNode, useEffect, useMemo, useRef } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { SHELVES } from '#pieces/facts/shelves.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon, type IconName } from '#ui/icon.tsx'
import { type LibrarySync, useLibrarySync, useLibraryTree } from '../data/folders.ts'
import type { LibraryItem } from '../data/items.ts'
import type { Place } from '../data/shown.ts'
import { type DropActions, startDrag, useDrop } from './drag.ts'
import { folderRows } from './folder-tree.ts'
import { SHELF_ICONS } from './shelf-icons.ts'
import styles from './shelves.module.css'

interface ShelvesProps {
  items: readonly LibraryItem[]
  /** Whether the wallets were read, and hold no pieces. */
  isBare: boolean
  place: Place
  onPlace: (place: Place) => void
  onNewFolder: () => void
  drop: DropActions
}

/**
 * The Library's menu: shelves, which the app fills by itself, and the user's own folders. Shown as a column if there is
 * room, otherwise as a row.
 */
export function Shelves({ items, isBare, place, onPlace, onNewFolder, drop }: ShelvesProps) {
  const tree = useLibraryTree()
  const counts = useMemo(() => countsOf(items, tree.put), [items, tree.put])
  const rows = useMemo(() => folderRows(tree), [tree])
  // Makes the heading the place to drop something in order to take it out of its folder.
  const top = useDrop(null, drop)
  // Null is the top of the folders and counts as a folder view. A plain truth test would mark
  // "Everything" as open there.
  const isFolderView = place.folder !== undefined
  // Names the open folder for the label of the add button; at the top and on shelves there is no
  // name.
  const inside = place.folder && rows.find(({ id }) => id === place.folder)?.name
  return (
    <nav className={styles.shelves} aria-label="Shelves and folders">
      <Shelf
        icon="shelf"
        name="Everything"
        count={items.length}
        isOpen={!place.shelf && !isFolderView}
        onPress={() => onPlace({})}
      />
      {SHELVES.map(({ id, name, about }) => {
        // Shelves without pieces have no entry in the map, so `count` is undefined and React draws
        // nothing. A stored zero would be printed as "0".
        const count = counts.get(id)
        return (
          count && (
            <Shelf
              key={id}
              icon={SHELF_ICONS[id]}
              name={name}
              tip={about}
              count={count}
              isOpen={place.shelf === id}
              onPress={() => onPlace({ shelf: id })}
            />
          )
        )
      })}
      {isBare && <small className={styles.kept}>Folders appear as they fill.</small>}
      <div className={styles.head}>
        <button
          type="button"
          {...top}
          title="Your own folders: make them, put things in them, rename them"
          aria-current={place.folder === null || undefined}
          onClick={() => onPlace({ folder: null })}
        >
          Your folders {rows.length > 0 && <small>{groupDigits(rows.length)}</small>}
        </button>
        <IconButton label={inside ? `A new folder inside ${inside}` : 'A new folder'} onClick={onNewFolder}>
          <Icon name="add" size={18} />
        </IconButton>
      </div>
      {rows.map(({ id, name, depth }) => (
        <FolderShelf key={id} id={id} drop={drop}>
          <Shelf
            icon="folder"
            name={name}
            count={counts.get(id) ?? 0}
            depth={depth}
            isOpen={place.folder === id}
            onPress={() => onPlace({ folder: id })}
          />
        </FolderShelf>
      ))}
      {rows.length > 0 && <Kept />}
    </nav>
  )
}

/**
 * Counts an item under its shelf and again under the folder it was put in: a picture put in folder
 * "f1" adds 1 to "pictures" and 1 to "f1". Shelf ids and folder ids share the map, so they must
 * not collide. Subfolders and their pieces do not add to the parent's number.
 */
function countsOf(items: readonly LibraryItem[], put: Readonly<Record<string, string>>): ReadonlyMap<string, number> {
  const counts = new Map<string, number>()
  // An item that is in no folder has no second place and is skipped.
  const add = (place: string | undefined) => place && counts.set(place, (counts.get(place) ?? 0) + 1)
  for (const { folder, origin } of items) {
    add(folder)
    add(put[origin])
  }
  return counts
}

interface ShelfProps {
  icon: IconName
  name: string
  count: number
  isOpen: boolean
  tip?: string
  depth?: number
  onPress: () => void
}

function Shelf({ icon, name, count, isOpen, tip, depth = 0, onPress }: ShelfProps) {
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    // Brings the open entry into view when it was opened from elsewhere. With "nearest", an entry
    // that is already visible does not move.
    if (isOpen) button.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [isOpen])
  return (
    <button
      ref={button}
      type="button"
      className={styles.shelf}
      title={tip}
      aria-current={isOpen || undefined}
      style={{ '--depth': depth } as CSSProperties}
      onClick={onPress}
    >
      <Icon name={icon} size={18} />
      <span>{name}</span>
      {count > 0 && <small>{groupDigits(count)}</small>}
    </button>
  )
}

/** A folder that can be dragged, and that takes what is dropped on it. */
function FolderShelf({ id, drop, children }: { id: string; drop: DropActions; children: ReactNode }) {
  // Each row needs its own drop state, and a hook can't be called in a loop over a changing number
  // of folders, so the row is a component.
  const target = useDrop(id, drop)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: pieces can also be moved with "Move to…".
    <div className={styles.folder} draggable onDragStart={(event) => startDrag(event, { folder: id })} {...target}>
      {children}
    </div>
  )
}

/**
 * The standard text for each state, used when the sync gives no note of its own.
 */
const KEPT: Readonly<Record<LibrarySync['state'], string>> = {
  idle: '',
  waiting: 'saved here; on chain in a minute',
  saving: 'saving on chain…',
  saved: '✓ kept on chain, on all your devices',
  local: 'kept on this device',
}

function Kept() {
  // A note takes precedence over the standard text, while `state` still goes to the element for
  // styling.
  const { state, note } = useLibrarySync()
  return (
    <small className={styles.kept} data-state={state} role="status">
      {note ?? KEPT[state]}
    </small>
  )
}
