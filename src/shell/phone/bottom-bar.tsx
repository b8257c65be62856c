import type { ShellTab } from '#common/events.ts'
import { Icon } from '#ui/icon.tsx'
import { OnItsWay } from '#ui/money/on-its-way.tsx'
import { NowPlaying } from '#ui/player/now-playing.tsx'
import { RESYNCED } from '#wallet-screens/home/resync.ts'
import styles from './open-shell.module.css'

interface BottomBarProps {
  tab: ShellTab
  onTab: (tab: ShellTab) => void
  /** A message to show above the bar; null if there is none. Pressing it calls `onToast`. */
  toast: string | null
  onToast: () => void
}

/**
 * The bar at the bottom of the screen, with the buttons "Wallet" and "Apps". Because of its class "m-nav", a web page
 * that is open in front of the app does not cover it.
 */
export function BottomBar({ tab, onTab, toast, onToast }: BottomBarProps) {
  const isApps = tab === 'apps'
  return (
    <>
      <div role="status" className={styles.toasts}>
        {/* Only read this message out to people who can't see. Others see a tick on the resync button. */}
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
