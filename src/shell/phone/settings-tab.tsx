import { Button } from '#ui/controls/button.tsx'
import { useAction } from '#ui/use-action.ts'
import { DiagnosticsPanel } from '#wallet-screens/diagnostics/diagnostics-panel.tsx'
import styles from './open-shell.module.css'
import { PlacedScreen } from './placed-screen.tsx'
import { SCREENS } from './screens.ts'
import type { Shell } from './shell.ts'

/** The ways to another wallet, a backup and the lock; below them every setting. */
export function SettingsTab({ shell }: { shell: Shell }) {
  const lock = useAction(shell.lock)
  return (
    <>
      <h1>Settings</h1>
      <div className={styles.settingsRow}>
        {SCREENS.addWallet && <Button onClick={() => shell.open('addWallet')}>Add a wallet</Button>}
        {SCREENS.backup && <Button onClick={() => shell.open('backup')}>Back up</Button>}
        <Button busy={lock.busy} onClick={lock.run}>
          Lock
        </Button>
        <DiagnosticsPanel />
      </div>
      <PlacedScreen at="settings" shell={shell} />
    </>
  )
}
