import { useCallback, useState } from 'react'
import '#desktop/retro/mode.ts'
import { openApp } from '#common/open-app.ts'
import { readStored } from '#common/storage/storage.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { applyLook } from '#ui/look/apply-look.ts'
import { loadLook } from '#ui/look/look.ts'
import { LockScreen } from '#wallet-screens/lock/lock-screen.tsx'
import { useOpenWallet } from './background/use-open-wallet.ts'
import type { BootMode } from './splash/timing.ts'

const loadOpenShell = () => import('./open-shell.tsx')
const OpenShell = lazyScreen(async () => ({ default: (await loadOpenShell()).OpenShell }))
const BootSplash = lazyScreen(async () => ({ default: (await import('./splash/boot-splash.tsx')).BootSplash }))

interface MobileShellProps {
  /** Loads the code that opens a wallet. The shell loads after it, since they share code. */
  loadEngine?(): Promise<unknown>
  /**
   * Called when the code of the shell has loaded, or has failed to. This is the time to load whatever else an open
   * wallet needs.
   */
  onShown?(): void
}

/** The whole page: the lock screen, then the start-up show if the user wants it, then the shell. */
export function MobileShell({ loadEngine, onShown }: MobileShellProps) {
  const session = useOpenWallet()
  const [phrase, setPhrase] = useState<string | null>(null)
  const [bootMode, setBootMode] = useState(wantedBootMode)

  /**
   * Loads the code for an open wallet while the user types the password. Waits until the lock screen is visible, so as
   * not to delay it.
   */
  const loadBehindLock = useCallback(() => {
    const load = async () => {
      // Whatever fails to load now is loaded again when it is needed.
      const shell = await Promise.resolve(loadEngine?.())
        .then(loadOpenShell)
        .catch(() => null)
      void shell?.loadScreens()
      onShown?.()
    }
    requestAnimationFrame(() => setTimeout(load))
  }, [loadEngine, onShown])

  const { wallet } = session
  if (!wallet) {
    return (
      <LockScreen
        onShown={loadBehindLock}
        onUnlocked={(state, newPhrase) => {
          // A wallet file from another device brings the look chosen there.
          applyLook(loadLook())
          if (newPhrase) setPhrase(newPhrase)
          session.open(state)
        }}
      />
    )
  }
  return (
    <AppErrorBoundary name="Quenrix" quiet>
      {bootMode ? (
        <BootSplash
          mode={bootMode}
          onDone={(openTerminal) => {
            if (openTerminal) openApp('terminal')
            setBootMode(null)
          }}
        />
      ) : (
        <OpenShell session={{ ...session, wallet }} phrase={phrase} onPhrase={setPhrase} />
      )}
    </AppErrorBoundary>
  )
}

const BOOT_MODES: readonly BootMode[] = ['quick', 'full', 'terminal']

const wantedBootMode = (): BootMode | null => BOOT_MODES.find((mode) => mode === readStored('boot.mode')) ?? null
