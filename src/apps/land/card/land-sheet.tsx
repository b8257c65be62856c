// A panel over the map: a sheet at the bottom on a phone, a column on the right on a wide screen.
import type { ReactNode, Ref } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import styles from './card.module.css'

interface LandSheetProps {
  readonly ref?: Ref<HTMLElement>
  readonly title: string
  /** A line under the title. */
  readonly note?: ReactNode
  /** Whether only the title and the note are shown. */
  readonly folded?: boolean
  readonly onFold?: () => void
  readonly onClose: () => void
  readonly children: ReactNode
  /** Stays visible below the part that scrolls. */
  readonly foot?: ReactNode
}

export function LandSheet({ ref, title, note, folded, onFold, onClose, children, foot }: LandSheetProps) {
  return (
    <section ref={ref} aria-label={title} data-card={folded ? 'folded' : 'open'} className={styles.card}>
      <header className={styles.head}>
        <h3>
          {onFold ? (
            <button type="button" aria-expanded={!folded} onClick={onFold}>
              {title}
            </button>
          ) : (
            title
          )}
          {note && <small>{note}</small>}
        </h3>
        {onFold && (
          <IconButton label={folded ? 'Open the card' : 'Fold the card down'} onClick={onFold}>
            <Icon name={folded ? 'fold' : 'open'} />
          </IconButton>
        )}
        <IconButton data-back label="Close" onClick={onClose}>
          <Icon name="close" />
        </IconButton>
      </header>
      {!folded && <div className={styles.inside}>{children}</div>}
      {!folded && foot && <footer className={styles.foot}>{foot}</footer>}
    </section>
  )
}
