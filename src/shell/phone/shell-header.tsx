import { SATS_PER_BSV } from '#common/money.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { faceOf } from '#facade/network/people/face-summary.ts'
import { IconButton } from '#ui/button.tsx'
import { Face } from '#ui/people/face.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import { NOT_READ } from './balance.tsx'
import styles from './open-shell.module.css'
import { ShellIcon } from './shell-icon.tsx'

interface ShellHeaderProps {
  wallet: WalletState
  balanceFolded: boolean
  onUnfold: () => void
  settingsOpen: boolean
  onSettings: () => void
}

/** Whose wallet it is, the balance when it is folded, and the way to the settings. */
export function ShellHeader({ wallet, balanceFolded, onUnfold, settingsOpen, onSettings }: ShellHeaderProps) {
  const faces = useFaces()
  const holders = useHolders()
  const identity = wallet.sources.find(({ id }) => id === wallet.settings.identitySourceId) ?? wallet.sources[0]
  const face = identity && faceOf(wallet, identity.id, faces, holders)
  const label = wallet.sources.length > 1 ? 'All wallets' : (identity?.label ?? 'Quenrix')
  const total = wallet.lastRefresh ? `${(wallet.totalSatoshis / SATS_PER_BSV).toFixed(4)} BSV` : NOT_READ
  return (
    <header className={styles.header}>
      <div className={styles.chip}>
        <Face pic={face?.pic ?? null} name={label} ring={face?.ring} size={28} />
        <span className={styles.label}>{label}</span>
      </div>
      {balanceFolded && (
        <button type="button" aria-label={`Show the balance: ${total}`} className={styles.total} onClick={onUnfold}>
          {total} ▾
        </button>
      )}
      <IconButton label="Settings" aria-pressed={settingsOpen} onClick={onSettings}>
        <ShellIcon name="settings" />
      </IconButton>
    </header>
  )
}
