import { memo } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { LAUNCHER_ENTRY } from '../catalogue/entries.ts'
import { Key, Unread } from '../catalogue/glyph.tsx'
import icons from '../catalogue/icon.module.css'
import { arrange } from '../home.ts'
import { useLongPress } from './long-press.ts'
import styles from './phone-home.module.css'

interface HomeIconProps {
  entry: AppEntry
  arranging: boolean
  picked: boolean
  onOpen: (entry: AppEntry) => void
}

/** An icon of the phone's home: a tap opens it, a held press begins to arrange, and then a tap picks. */
export const HomeIcon = memo(({ entry, arranging, picked, onOpen }: HomeIconProps) => {
  const isMovable = entry.id !== LAUNCHER_ENTRY.id
  const { tookClick, ...held } = useLongPress(!arranging && isMovable ? () => arrange(entry.id) : null)
  const press = () => {
    if (tookClick()) return
    if (!arranging) onOpen(entry)
    else if (isMovable) arrange(picked ? null : entry.id)
  }
  return (
    <button
      type="button"
      title={entry.note}
      data-id={entry.id}
      data-retro="icon"
      data-picked={picked || undefined}
      aria-pressed={arranging && isMovable ? picked : undefined}
      className={`${icons.icon} ${icons.onSky} ${styles.icon}`}
      onClick={press}
      // The browser's own menu of a long press would come over it.
      onContextMenu={(event) => event.preventDefault()}
      {...held}
    >
      <Unread entry={entry} />
      <Key entry={entry} />
      <span data-retro="label">{entry.name}</span>
    </button>
  )
})
