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

/**
 * An icon of the phone's home. A tap opens it, and a long press starts arranging the home. While the home is being
 * arranged, a tap picks the icon. The launcher's icon can't be picked.
 */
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
      // Keeps a long press from opening the browser's own menu.
      onContextMenu={(event) => event.preventDefault()}
      {...held}
    >
      <Unread entry={entry} />
      <Key entry={entry} />
      <span data-retro="label">{entry.name}</span>
    </button>
  )
})
