import { useEffect, useRef, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import type { WalletState } from '#common/types/wallet.ts'

/** The wallet as the shell shows it, null while it is locked, and the one line that says what went wrong. */
export function useOpenWallet() {
  const [wallet, setWallet] = useState<WalletState | null>(null)
  const [error, setError] = useState<string | null>(null)
  /** Counts how often the wallet was locked: what was begun before must change nothing after. */
  const period = useRef(0)

  // A change that arrives after the lock opens nothing.
  useEffect(() => window.quenrix.onChanged((state) => setWallet((open) => open && state)), [])

  const refresh = async () => {
    if (!('refresh' in window.quenrix.wallet)) return
    const begun = period.current
    setError(null)
    try {
      const state = await window.quenrix.wallet.refresh()
      if (period.current === begun) setWallet(state)
    } catch (failure) {
      if (period.current === begun) setError(messageOf(failure))
    }
  }

  const open = (state: WalletState) => {
    setWallet(state)
    void refresh()
  }

  const lock = async () => {
    period.current += 1
    await window.quenrix.vault.lock()
    setWallet(null)
  }

  return { wallet, open, lock, error, clearError: () => setError(null) }
}
