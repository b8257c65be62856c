// The frame of an app: the row at the top, the page that scrolls, and the buttons below it. Put an AppFrame around
// every app that you show. Styles inside it depend on the width of the frame, because a window may be narrow on a wide
// screen.
import { createContext, type ReactNode, useContext } from 'react'
import { createPortal } from 'react-dom'
import { IconButton } from '../controls/button.tsx'
import { Icon } from '../icon.tsx'
import { AppGlyph, type Drawn } from '../icons/app-glyph.tsx'
import styles from './app-frame.module.css'

/**
 * The title bar of the window, where the app's top row goes. If this is null, the row stays at the top of the frame.
 */
export const TitleBar = createContext<HTMLElement | null>(null)

/** The app that the window shows. `AppTop` can show its picture. */
export const ShownApp = createContext<Drawn | null>(null)

export const AppFrame = ({ children }: { children: ReactNode }) => <div className={styles.frame}>{children}</div>

type AppTopProps = {
  /** The page's name. To show tabs instead of a name, pass `tabs`. */
  title?: ReactNode
  tabs?: ReactNode
  /** Buttons at the end of the row. A narrow window has room for two at most. */
  tools?: ReactNode
} & (
  | {
      /** Shown instead of the app's own picture. */
      mark?: ReactNode
      onBack?: undefined
    }
  | {
      onBack: () => void
      /** The words of the back button, for screen readers and as a tip: "All files". */
      back?: string
    }
)

/**
 * The top row of an app: the app's picture and name on its first page, the way back and the page's name on the others.
 * If there are `tabs`, they replace the picture and the name.
 */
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

/** A row for the tabs of an app, below the app's name. */
export const Places = ({ children }: { children: ReactNode }) => <div className={styles.places}>{children}</div>

interface PageProps {
  children?: ReactNode
  label?: string
  /** In a wide window, the page is a column in the middle instead of reaching from edge to edge. */
  column?: boolean
}

/** The part of an app that scrolls, below the top row. */
export const Page = ({ children, label, column }: PageProps) => (
  <section className={column ? `${styles.page} ${styles.column}` : styles.page} aria-label={label}>
    {children}
  </section>
)

/**
 * Stays at the bottom while the page scrolls. For the next step, such as a button or a `Composer`, and at most two
 * lines of help.
 */
export const Foot = ({ children, help }: { children: ReactNode; help?: ReactNode }) => (
  <footer className={styles.foot}>
    {children}
    {help && <small>{help}</small>}
  </footer>
)
