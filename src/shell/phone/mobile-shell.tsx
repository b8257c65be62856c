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
  /** Loads what opens a wallet. The shell shares code with it, and comes after it. */
  loadEngine?(): Promise<unknown>
  /** Called behind the lock screen, once the shell's code is there: what else an open wallet needs may load from then on. */
  onShown?(): void
}

/** The whole page: the lock screen until a wallet is open, the start-up show once if the user wants it, then the shell. */
export function MobileShell({ loadEngine, onShown }: MobileShellProps) {
  const session = useOpenWallet()
  const [phrase, setPhrase] = useState<string | null>(null)
  const [bootMode, setBootMode] = useState(wantedBootMode)

  /** It comes while the user types the password, and not before the lock screen is painted: reading it would delay that. */
  const loadBehindLock = useCallback(() => {
    const load = async () => {
      // What could not be loaded now is asked for again when it is needed.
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
          // A wallet file that came from another device has brought its look.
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
