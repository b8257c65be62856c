import { type Dispatch, type SetStateAction, useEffect, useEffectEvent, useRef, useState } from 'react'
import { codeOf, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import type { Progress } from '#common/types/facade.ts'
import type { RefreshOptions } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { setSignerIdentity } from '#people/signer.ts'
import { resyncWallet } from '#wallet-screens/home/resync.ts'

/** The state of the app from an unlock to the next lock. */
interface Period {
  number: number
  wallet: WalletState
  /** The error message that is shown at the top of the screen; null if there is none. */
  error: string | null
}

/**
 * Replaces the wallet with its new state. An error message about reading the chain is replaced as well, or removed once
 * the chain has been read.
 */
function withNews(now: Period, wallet: WalletState): Period {
  const wasUnread = now.error !== null && now.error === now.wallet.refreshWarning
  return { ...now, wallet, error: wasUnread ? wallet.refreshWarning : now.error }
}

export type OpenWallet = ReturnType<typeof useOpenWallet>

/** Returns the open wallet and the functions to work with it. `wallet` is null while it is locked. */
export function useOpenWallet() {
  const [period, setPeriod] = useState<Period | null>(null)
  const [focus, setFocus] = useState<string | null>(null)
  const [progress, setProgress] = useState<Progress | null>(null)
  const [tasks, setTasks] = useState(0)
  const [readings, setReadings] = useState(0)
  const periods = useRef(0)

  // Ignore changes that arrive after a lock. Otherwise, they would show the wallet again.
  useEffect(() => window.quenrix.onChanged((wallet) => setPeriod((now) => now && withNews(now, wallet))), [])
  useEffect(() => window.quenrix.onProgress((step) => setProgress(step.phase === 'done' ? null : step)), [])

  const number = period?.number
  /**
   * Changes the state, unless the wallet has been locked since this function was made. A task from before the lock must
   * not change what is shown after it.
   */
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
      // A lock also ends the reading of the chain. That is not an error, so don't show it.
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

  /**
   * Reads everything again, and returns a sentence that says how that went. If it failed, shows an error message
   * instead.
   */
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
      // The user has no identity now. Other parts of the app then forget what they had decrypted for the earlier one.
      announce('quenrix:signer')
    })

  /** Shows only one wallet, pays from it, and makes it the user's identity. */
  const focusOn = async (sourceId: string) => {
    const { sources = [], settings } = period?.wallet ?? {}
    // A wallet that only watches addresses has no keys, so it can't be the user's identity.
    const canSpeak = sources.find(({ id }) => id === sourceId)?.kind !== 'watch'
    if (canSpeak && sourceId !== settings?.identitySourceId) {
      try {
        onState(await setSignerIdentity(sourceId))
      } catch (failure) {
        // If the device is too full, the choice can't be saved. It still counts until the wallet is locked.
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
