import type { ShellTab } from '#common/events.ts'
import { Icon } from '#ui/icon.tsx'
import styles from './open-shell.module.css'

/** News that stands above the bar for a moment. */
export interface Toast {
  title: string
  body?: string
  /** Where a press on it leads; it always closes it. */
  tab?: ShellTab
}

interface BottomBarProps {
  tab: ShellTab
  onTab: (tab: ShellTab) => void
  toast: Toast | null
  onToast: (toast: Toast) => void
}

/** The two halves of the app, under the thumb. A web page in front leaves it in sight, by the class "m-nav". */
export function BottomBar({ tab, onTab, toast, onToast }: BottomBarProps) {
  const isApps = tab === 'apps'
  return (
    <>
      {/* Never over the buttons of a form: a press meant for them must not lead away. */}
      <div role="status" className={tab === 'assets' || isApps ? styles.toasts : `${styles.toasts} ${styles.high}`}>
        {toast && (
          <button type="button" className={styles.toast} onClick={() => onToast(toast)}>
            <b>{toast.title}</b>
            {toast.body && <small>{toast.body}</small>}
          </button>
        )}
      </div>
      <nav aria-label="Wallet and apps" className={`m-nav ${styles.bar}`}>
        <button type="button" aria-current={isApps ? undefined : 'page'} onClick={() => onTab('assets')}>
          <Icon name="assets" />
          Wallet
        </button>
        <button type="button" aria-current={isApps ? 'page' : undefined} onClick={() => onTab('apps')}>
          <Icon name="apps" />
          Apps
        </button>
      </nav>
    </>
  )
}
