import { openApp } from '#common/open-app.ts'
import { shortBsv } from '#common/texts/money.ts'
import { faceOf, networkName } from '#people/face-summary.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Face } from '#ui/people/face.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import { NOT_READ } from './balance.tsx'
import styles from './open-shell.module.css'
import { ResyncButton } from './resync-button.tsx'
import { SCREENS } from './screens.ts'
import type { Shell } from './shell.ts'

interface ShellHeaderProps {
  shell: Shell
  /** Whether to show a short balance in the header, because the large one is hidden. */
  showTotal: boolean
  onUnfold: () => void
  onResync: () => void
  lastTaskFailed: boolean
  settingsOpen: boolean
}

const PROFILE = 'picture, name, $handle, paymail, domains'

/**
 * The top of the screen: the name and picture of the wallet in use, and the buttons for the profile, resync and
 * settings. If the large balance is hidden, a short one is shown here.
 */
export function ShellHeader({ shell, showTotal, onUnfold, onResync, lastTaskFailed, settingsOpen }: ShellHeaderProps) {
  const { wallet, focus, shown } = shell
  const faces = useFaces()
  const holders = useHolders()
  const { sources, settings } = wallet
  const identity = sources.find(({ id }) => id === settings.identitySourceId)
  const focused = sources.find(({ id }) => id === focus)
  const chip = focused ?? identity ?? sources[0]
  const face = chip && faceOf(wallet, chip.id, faces, holders)
  const label = focused?.label ?? (sources.length > 1 ? 'All wallets' : (identity?.label ?? 'Quenrix'))

  const total = wallet.lastRefresh ? `${shortBsv(shown.total)} BSV` : NOT_READ
  const isDoubtful = wallet.refreshWarning !== null || wallet.shortfall.length > 0
  return (
    <header className={styles.header}>
      <button
        type="button"
        aria-label={`${label}: switch wallets`}
        className={styles.chip}
        onClick={() => shell.open('wallets')}
      >
        <Face
          pic={face?.pic ?? null}
          name={face ? networkName(face) : ''}
          who={face?.address}
          ring={face?.ring}
          size={32}
        />
        <span className={styles.label}>{label}</span>
        <Icon name="open" size={16} />
      </button>
      {SCREENS.profile && (
        <IconButton
          label={`Edit your profile: ${PROFILE}`}
          title={`Your profile: ${PROFILE}`}
          onClick={() => shell.open('profile')}
        >
          <Icon name="edit" size={20} />
        </IconButton>
      )}
      {shell.house.isFounder && <FoundersButton low={shell.house.low} />}
      <span className={styles.rest} />
      {showTotal && (
        <button type="button" aria-label={`Show the balance: ${total}`} className={styles.total} onClick={onUnfold}>
          {isDoubtful && '⚠ '}
          {total} <span aria-hidden="true">▾</span>
        </button>
      )}
      <ResyncButton syncing={shell.refreshing} isDoubtful={isDoubtful || lastTaskFailed} onPress={onResync} />
      <IconButton
        label="Settings"
        aria-pressed={settingsOpen}
        onClick={() => shell.go(settingsOpen ? 'assets' : 'settings')}
      >
        <Icon name="settings" size={20} />
      </IconButton>
    </header>
  )
}

/**
 * A button that shows founders how the network earns and spends money. It has a dot if the network's own wallet needs
 * money.
 */
function FoundersButton({ low }: { low: string | null }) {
  const label = low ? `Founders. The house is low: ${low}` : 'Founders: what the network earns and how it is used'
  return (
    <IconButton label={label} className={low ? styles.low : undefined} onClick={() => openApp('founders')}>
      <Icon name="books" size={20} />
    </IconButton>
  )
}
