import { useState } from 'react'
import { readStored, writeStored } from '#common/storage.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { ErrorLine } from '#ui/notice.tsx'
import { ReadingBanner, useReadingStatus } from '#ui/reading/reading-banner.tsx'
import { RecoveryPhraseModal } from '#wallet-screens/phrase/recovery-phrase-modal.tsx'
import { AppErrorBoundary } from './app-error-boundary.tsx'
import { Balance } from './balance.tsx'
import styles from './open-shell.module.css'
import { SettingsTab } from './settings-tab.tsx'
import { ShellHeader } from './shell-header.tsx'
import { WalletTab } from './wallet-tab.tsx'

const FOLDED_KEY = 'quenrix.balance.folded'

interface OpenShellProps {
  wallet: WalletState
  /** The words of a wallet that was just made. */
  phrase: string | null
  onPhraseWritten: () => void
  onLock: () => Promise<void>
  error: string | null
  onClearError: () => void
}

/** What stands around every screen while a wallet is open. */
export function OpenShell({ wallet, phrase, onPhraseWritten, onLock, error, onClearError }: OpenShellProps) {
  const [tab, setTab] = useState<'assets' | 'settings'>('assets')
  const [folded, setFolded] = useState(() => readStored(FOLDED_KEY) === '1')
  const reading = useReadingStatus()

  const fold = (isFolded: boolean) => {
    setFolded(isFolded)
    writeStored(FOLDED_KEY, isFolded ? '1' : '0')
  }

  return (
    <div className={styles.shell}>
      <ShellHeader
        wallet={wallet}
        balanceFolded={folded}
        onUnfold={() => fold(false)}
        settingsOpen={tab === 'settings'}
        onSettings={() => setTab(tab === 'settings' ? 'assets' : 'settings')}
      />
      <ReadingBanner compact reading={reading} />
      {!folded && <Balance wallet={wallet} onFold={() => fold(true)} />}
      <main className={styles.main}>
        <ErrorLine text={error} onClear={onClearError} />
        {tab === 'assets' ? (
          <AppErrorBoundary name="Quenrix">
            <WalletTab wallet={wallet} />
          </AppErrorBoundary>
        ) : (
          <SettingsTab onLock={onLock} onBack={() => setTab('assets')} />
        )}
      </main>
      {phrase && <RecoveryPhraseModal phrase={phrase} onDone={onPhraseWritten} />}
    </div>
  )
}
