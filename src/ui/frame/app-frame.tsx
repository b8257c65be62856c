// The frame of an app: the row on top, the page that scrolls, and what stays at the thumb. Whoever shows an app puts an
// AppFrame around it; inside, what differs by width asks the frame, not the page, since a window may be narrow on a wide screen.
import { createContext, type ReactNode, useContext } from 'react'
import { createPortal } from 'react-dom'
import { IconButton } from '../controls/button.tsx'
import { Icon } from '../icon.tsx'
import { AppGlyph, type Drawn } from '../icons/app-glyph.tsx'
import styles from './app-frame.module.css'

/** Where a window wants the app's top row: its title bar. Without one the row stands where it is written. */
export const TitleBar = createContext<HTMLElement | null>(null)

/** The app that a window shows: its picture stands before the name on its first page. */
export const ShownApp = createContext<Drawn | null>(null)

export const AppFrame = ({ children }: { children: ReactNode }) => <div className={styles.frame}>{children}</div>

type AppTopProps = {
  /** What the page is called; or `tabs`, when a few places take the name's turn. */
  title?: ReactNode
  tabs?: ReactNode
  /** Two at most. */
  tools?: ReactNode
} & (
  | {
      /** In place of the app's own picture. */
      mark?: ReactNode
      onBack?: undefined
    }
  | {
      onBack: () => void
      /** Where that leads: "every title". */
      back?: string
    }
)

/** An app's one top row: mark and name on its first page, the way back and the page's name on the others. */
export function AppTop({ title, tabs, tools, ...start }: AppTopProps) {
  const bar = useContext(TitleBar)
  const app = useContext(ShownApp)
  const top = (
    <header className={styles.top}>
      {start.onBack ? (
        <IconButton data-back label={start.back ?? 'Back'} className={styles.back} onClick={start.onBack}>
          <Icon name="back" size={20} />
        </IconButton>
      ) : (
        (start.mark ?? (app && !tabs && <AppGlyph entry={app} />))
      )}
      {tabs ?? <h1>{title}</h1>}
      {tools}
    </header>
  )
  return bar ? createPortal(top, bar) : top
}

/** An app's few places, as `Tabs`, in a row of their own below its name. */
export const Places = ({ children }: { children: ReactNode }) => <div className={styles.places}>{children}</div>

interface PageProps {
  children?: ReactNode
  label?: string
  /** A wide window shows it as a column in its middle, not from edge to edge. */
  column?: boolean
}

/** What scrolls below the top row. */
export const Page = ({ children, label, column }: PageProps) => (
  <section className={column ? `${styles.page} ${styles.column}` : styles.page} aria-label={label}>
    {children}
  </section>
)

/** What stays at the thumb: what is still needed, the one way on, and at most two lines of help. */
export const Foot = ({ children, help }: { children: ReactNode; help?: ReactNode }) => (
  <footer className={styles.foot}>
    {children}
    {help && <small>{help}</small>}
  </footer>
)
