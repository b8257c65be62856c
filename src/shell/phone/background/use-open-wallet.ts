import { type Dispatch, type SetStateAction, useEffect, useEffectEvent, useRef, useState } from 'react'
import { codeOf, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import type { Progress } from '#common/types/facade.ts'
import type { RefreshOptions } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { setSignerIdentity } from '#people/signer.ts'
import { resyncWallet } from '#wallet-screens/home/resync.ts'

/** What the shell knows from one unlock to the next lock. */
interface Period {
  number: number
  wallet: WalletState
  /** The one line that says what went wrong. */
  error: string | null
}

/**
 * Takes in the changed wallet. If the error line says that the chain could not be read, it is cleared once the chain
 * has been read.
 */
function withNews(now: Period, wallet: WalletState): Period {
  const wasUnread = now.error !== null && now.error === now.wallet.refreshWarning
  return { ...now, wallet, error: wasUnread ? wallet.refreshWarning : now.error }
}

export type OpenWallet = ReturnType<typeof useOpenWallet>

/** The wallet as the shell shows it, null while it is locked, and what the user can do with it. */
export function useOpenWallet() {
  const [period, setPeriod] = useState<Period | null>(null)
  const [focus, setFocus] = useState<string | null>(null)
  const [progress, setProgress] = useState<Progress | null>(null)
  const [tasks, setTasks] = useState(0)
  const [readings, setReadings] = useState(0)
  const periods = useRef(0)

  // A change that arrives after the lock must not open the shell again.
  useEffect(() => window.quenrix.onChanged((wallet) => setPeriod((now) => now && withNews(now, wallet))), [])
  useEffect(() => window.quenrix.onProgress((step) => setProgress(step.phase === 'done' ? null : step)), [])

  const number = period?.number
  /** What was begun before a lock must change nothing after it. */
  const change = (news: Partial<Period>) =>
    setPeriod((now) => (now && now.number === number ? { ...now, ...news } : now))
  const onState = (wallet: WalletState) => change({ wallet })

  const during = async <Answer>(count: Dispatch<SetStateAction<number>>, task: () => Promise<Answer>) => {
    count((running) => running + 1)
    change({ error: null })
    try {
      return await task()
    } finally {
      count((running) => running - 1)
      setProgress(null)
    }
  }
  const counted = <Answer>(count: Dispatch<SetStateAction<number>>, task: () => Promise<Answer>) =>
    during(count, task).catch((failure: unknown) => {
      // Locking ends a running reading before it closes the shell, so don't report that as a failure.
      const isEnded = count === setReadings && codeOf(failure) === 'locked'
      if (!isEnded) change({ error: messageOf(failure) })
      return undefined
    })

  const run = <Answer>(task: () => Promise<Answer>) => counted(setTasks, task)
  const busyWith = <Answer>(task: () => Promise<Answer>) => during(setTasks, task)

  const refresh = (options?: RefreshOptions) =>
    counted(setReadings, async () =>
      onState(await (options ? window.quenrix.wallet.refresh(undefined, options) : window.quenrix.wallet.refresh())),
    )

  /** Reads everything again, and returns a sentence that says how that went. */
  const resync = () => counted(setReadings, () => resyncWallet(onState))

  const firstRead = useEffectEvent(() => void refresh())
  useEffect(() => {
    if (number !== undefined) firstRead()
  }, [number])

  const open = (wallet: WalletState) => {
    periods.current += 1
    setPeriod({ number: periods.current, wallet, error: null })
  }

  const lock = () =>
    run(async () => {
      await window.quenrix.vault.lock()
      setPeriod(null)
      // There is no identity now: other parts of the app forget what they had opened for the user.
      announce('quenrix:signer')
    })

  /** Shows and uses one wallet, and makes it the user's identity. */
  const focusOn = async (sourceId: string) => {
    const { sources = [], settings } = period?.wallet ?? {}
    // A watched wallet has no keys to sign with: it is shown, and the identity stays another wallet.
    const canSpeak = sources.find(({ id }) => id === sourceId)?.kind !== 'watch'
    if (canSpeak && sourceId !== settings?.identitySourceId) {
      try {
        onState(await setSignerIdentity(sourceId))
      } catch (failure) {
        // The device may be too full to save the choice, but the open wallet follows it all the same.
        await window.quenrix.wallet.state().then(onState, () => {})
        setFocus(sourceId)
        throw failure
      }
    }
    setFocus(sourceId)
  }

  return {
    wallet: period?.wallet ?? null,
    error: period?.error ?? null,
    focus,
    progress,
    busy: tasks > 0,
    refreshing: readings > 0,
    open,
    lock,
    run,
    busyWith,
    refresh,
    resync,
    onState,
    onError: (error: string | null) => change({ error }),
    focusOn,
    focusAll: () => setFocus(null),
  }
}
