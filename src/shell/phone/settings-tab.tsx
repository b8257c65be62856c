/*
 * Puts a row of action tiles above the settings screen. Backing up and adding a wallet go through
 * `shell.open`, and their tiles appear only if `SCREENS` has a row for them, while locking runs
 * directly as an action.
 */
import { Icon, type IconName } from '#ui/icon.tsx'
import { useAction } from '#ui/use-action.ts'
import { PlacedScreen } from './placed-screen.tsx'
import { SCREENS } from './screens.ts'
import styles from './settings-tab.module.css'
import type { Shell } from './shell.ts'

/** Buttons to lock the wallet, to back it up and to add another one; below them, the settings. */
export function SettingsTab({ shell }: { shell: Shell }) {
  const lock = useAction(shell.lock)
  return (
    <>
      <div className={styles.tiles}>
        <Tile icon="lock" name="Lock" busy={lock.busy} onClick={lock.run} />
        {SCREENS.backup && <Tile icon="safe" name="Back up" onClick={() => shell.open('backup')} />}
        {SCREENS.addWallet && <Tile icon="add" name="Add a wallet" onClick={() => shell.open('addWallet', 'phrase')} />}
      </div>
      <PlacedScreen at="settings" shell={shell} />
    </>
  )
}

interface TileProps {
  icon: IconName
  name: string
  busy?: boolean
  onClick: () => void
}

/**
 * `aria-disabled` keeps the button focusable and does not block `onClick`. When not busy,
 * `undefined` leaves the attribute out.
 */
const Tile = ({ icon, name, busy = false, onClick }: TileProps) => (
  <button type="button" aria-disabled={busy || undefined} onClick={onClick}>
    <Icon name={icon} />
    {name}
  </button>
)
