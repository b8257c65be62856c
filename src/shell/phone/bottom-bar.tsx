import type { ShellTab } from '#common/events.ts'
import { Icon } from '#ui/icon.tsx'
import { OnItsWay } from '#ui/money/on-its-way.tsx'
import { NowPlaying } from '#ui/player/now-playing.tsx'
import { RESYNCED } from '#wallet-screens/home/resync.ts'
import styles from './open-shell.module.css'

interface BottomBarProps {
  tab: ShellTab
  onTab: (tab: ShellTab) => void
  /** News to show at the bar until the user presses it. */
  toast: string | null
  onToast: () => void
}

/**
 * The bar that switches between the wallet and the apps. Its class "m-nav" tells a web page in front to leave the bar
 * visible.
 */
export function BottomBar({ tab, onTab, toast, onToast }: BottomBarProps) {
  const isApps = tab === 'apps'
  return (
    <>
      <div role="status" className={styles.toasts}>
        {/* The tick on the header's button already shows this, and covers nothing. */}
        {toast === RESYNCED && <span className="unseen">{toast}</span>}
        {toast && toast !== RESYNCED && (
          <button type="button" className={styles.toast} onClick={onToast}>
            <b>{toast}</b>
          </button>
        )}
      </div>
      <div className={`m-nav ${styles.bar}`}>
        <NowPlaying variant="strip" />
        <nav aria-label="Wallet and apps">
          <button type="button" aria-current={isApps ? undefined : 'page'} onClick={() => onTab('assets')}>
            <Icon name="assets" />
            Wallet
          </button>
          <button type="button" aria-current={isApps ? 'page' : undefined} onClick={() => onTab('apps')}>
            <Icon name="apps" />
            Apps
          </button>
        </nav>
        <OnItsWay className={styles.way} />
      </div>
    </>
  )
}
