import { Button } from '#ui/button.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './open-shell.module.css'

interface SettingsTabProps {
  onLock: () => Promise<void>
  onBack: () => void
}

export function SettingsTab({ onLock, onBack }: SettingsTabProps) {
  const lock = useAction(onLock)
  return (
    <>
      <Button kind="quiet" className={styles.back} onClick={onBack}>
        ← Wallet
      </Button>
      <h1>Settings</h1>
      <Button wide busy={lock.busy} onClick={lock.run}>
        Lock
      </Button>
    </>
  )
}
