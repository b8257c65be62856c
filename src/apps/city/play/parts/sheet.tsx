// The frame of whatever opens over the map: a sheet at the thumb, and on a wide screen a card at the side.
import type { ReactNode } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { useBackKey } from '#ui/use-back-key.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import styles from './sheet.module.css'

interface SheetProps {
  title: string
  icon?: string
  /** tray: tools, beside their button; panel: what the city says of itself. */
  kind: 'tray' | 'panel'
  onClose: () => void
  /** Of a wide tray: where its button stands. */
  top?: number
  children: ReactNode
}

export function CitySheet({ title, icon, kind, onClose, top, children }: SheetProps) {
  useBackKey(true, onClose)
  return (
    <section
      role="dialog"
      aria-label={title}
      className={styles[kind]}
      data-covers={kind === 'panel' ? 'right' : 'bottom'}
      style={top === undefined ? undefined : { top }}
    >
      <header>
        {icon && <CityIcon name={icon} size={18} />}
        <h2>{title}</h2>
        <IconButton label="Close" onClick={onClose}>
          <Icon name="close" size={20} />
        </IconButton>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls has to take the arrow keys. */}
      <div className={styles.body} tabIndex={0}>
        {children}
      </div>
    </section>
  )
}
