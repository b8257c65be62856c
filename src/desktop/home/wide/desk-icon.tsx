import { type MouseEvent, memo, type PointerEvent } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { Key, Unread } from '../catalogue/glyph.tsx'
import icons from '../catalogue/icon.module.css'
import styles from './wide.module.css'

interface DeskIconProps {
  entry: AppEntry
  x: number
  y: number
  onOpen: (entry: AppEntry) => void
  onPress: (event: PointerEvent<HTMLElement>, entry: AppEntry) => void
  onMenu: (event: MouseEvent<HTMLElement>, entry: AppEntry) => void
}

/** An icon at its place on the wide desktop. */
export const DeskIcon = memo(({ entry, x, y, onOpen, onPress, onMenu }: DeskIconProps) => (
  <button
    type="button"
    title={entry.note}
    data-id={entry.id}
    data-retro="icon"
    className={`${icons.icon} ${icons.onSky} ${styles.icon}`}
    style={{ left: x, top: y }}
    onClick={() => onOpen(entry)}
    onPointerDown={(event) => onPress(event, entry)}
    onContextMenu={(event) => onMenu(event, entry)}
  >
    <Unread entry={entry} />
    <Key entry={entry} />
    <span data-retro="label">{entry.name}</span>
  </button>
))
