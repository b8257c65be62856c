// The lock screen in several states, and the dialog with a new wallet's recovery phrase.
import { useEffect, useState } from 'react'
import { pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { VaultStatus } from '#common/types/facade.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { RecoveryPhraseModal } from '../phrase/recovery-phrase-modal.tsx'
import { LockScreen } from './lock-screen.tsx'

/**
 * The usual case: a locked wallet with a good backup. The stages below override only the fields
 * that make their state different.
 */
const WALLET: VaultStatus = {
  exists: true,
  unlocked: false,
  hint: { sourceCount: 2, labels: ['Quenrix', 'Old Yours wallet'] },
  hasBackup: true,
  mended: null,
}

/** Shows the lock screen. Every password is wrong here, and checking it takes a moment, as in the real app. */
function Lock({ status, wrong = 'Wrong password.' }: { status: VaultStatus; wrong?: string }) {
  // Stays false for the first render, because effects run after it. `LockScreen` must not mount
  // until the fake facade is in place, as it reads the status at once.
  const [ready, setReady] = useState(false)
  // A stage that builds its status inline passes a new object whenever it renders, so the facade
  // is then installed again. `setReady` renders only `Lock`, so this does not loop.
  useEffect(() => {
    fakeFacade({
      vault: {
        keptFiles: [],
        status,
        // The pause of 900 ms leaves time to see the busy state before the error appears.
        unlock: async () => {
          await pause(900)
          throw new Failure('wrong-password', wrong)
        },
      },
    })
    setReady(true)
  }, [status, wrong])
  return ready && <LockScreen onUnlocked={() => {}} />
}

export const LockFirstStart = () => <Lock status={{ ...WALLET, exists: false, hint: null, hasBackup: false }} />

export const LockReturning = () => <Lock status={WALLET} />

export const LockMended = () => (
  <Lock
    status={{
      ...WALLET,
      mended:
        'The last save on this phone was cut short, so your wallet opened from the copy kept before it. Open it as usual. A change made in the moment before it stopped may need doing again.',
    }}
  />
)

export const LockDamaged = () => (
  <Lock
    status={{
      ...WALLET,
      hint: null,
      hasBackup: false,
      backup: 'bad',
      unreadable:
        'The wallet file on this phone is damaged (it ends too soon), and so is the copy kept before it. Restore it from a wallet file or a backup file you saved, or with your recovery phrase.',
    }}
  />
)

/**
 * The screen keeps checking whether the other tab is done, but the status here never changes, so
 * it stays on this notice.
 */
export const LockElsewhere = () => (
  <Lock
    status={{
      ...WALLET,
      elsewhere: 'Your wallet is open in another tab. Lock it there or close that tab to open it here.',
    }}
  />
)

const WORDS = 'maple velvet river candy story window copper orbit gentle harvest blanket lunar'

export const NewWords = () => <RecoveryPhraseModal phrase={WORDS} onDone={() => {}} />

/**
 * Repeats the 12 words to get 24, the longer phrase length, to show how the dialog fits them.
 */
export const RestoredWords = () => <RecoveryPhraseModal phrase={`${WORDS} ${WORDS}`} onDone={() => {}} />
