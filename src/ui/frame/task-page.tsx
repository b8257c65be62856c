// A page for one task of the wallet, which opens over the home screen. One button leads back.
import type { ReactNode } from 'react'
import { Icon } from '../icon.tsx'
import styles from './task-page.module.css'

interface TaskPageProps {
  title: string
  /** Where the button at the top leads back to: "Wallet". */
  back: string
  onBack: () => void
  /** A small button at the end of the top row: "More". */
  tool?: ReactNode
  children: ReactNode
}

export const TaskPage = ({ title, back, onBack, tool, children }: TaskPageProps) => (
  <main className={styles.page}>
    <header className={styles.head}>
      <button type="button" aria-label={`Back to ${back}`} className={styles.back} onClick={onBack}>
        <Icon name="back" size={16} />
        {back}
      </button>
      <h1>{title}</h1>
      {tool && <div className={styles.tool}>{tool}</div>}
    </header>
    {children}
  </main>
)

interface TaskFootProps {
  children: ReactNode
  /** Stays in sight above the navigation, however long the page is. */
  stays?: boolean
}

/** The buttons that lead to the next step, at the bottom of the page near the thumb. */
export const TaskFoot = ({ children, stays }: TaskFootProps) => (
  <footer className={stays ? `${styles.foot} ${styles.stays}` : styles.foot}>{children}</footer>
)
