// The frame of panels and trays over the map: a sheet at the bottom, or on a wide screen a card at the side.
import type { CSSProperties, ReactNode } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { useCloseOutside } from '../../leader/use-close-outside.ts'
import styles from './sheet.module.css'

interface SheetProps {
  title: string
  icon?: string
  onClose: () => void
  children: ReactNode
}

interface FrameProps extends SheetProps {
  className: string | undefined
  /** Set this if the map has to know that a part of it is covered. Cards that are soon closed again don't need it. */
  covers?: 'sheet'
}

function Frame({ title, icon, onClose, className, covers, children }: FrameProps) {
  useBackKey(true, onClose)
  return (
    <section role="dialog" aria-label={title} className={className} data-covers={covers}>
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

/** The frame of a panel, such as the budget. */
export const PanelSheet = (props: SheetProps) => <Frame {...props} className={styles.panel} covers="sheet" />

/** The frame of a tray of tools on a phone, above the bar that it was opened from. */
export const TraySheet = (props: SheetProps) => <Frame {...props} className={styles.tray} covers="sheet" />

/**
 * The frame of a tray of tools on a wide screen, beside the button that it was opened from. `top` is how many pixels
 * down that button is.
 */
export function TrayCard({ top, ...props }: SheetProps & { top: number }) {
  useCloseOutside(`.${styles.beside} > section, [data-covers="left"]`, props.onClose)
  return (
    <div className={styles.beside} style={{ '--top': `${top}px` } as CSSProperties}>
      <Frame {...props} className={styles.card} />
    </div>
  )
}
