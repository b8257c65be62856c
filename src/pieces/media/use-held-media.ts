import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { type Read, useRead } from '#ui/use-read.ts'
import { fetchMissingMediaMeta, mediaHeld } from './media-items.ts'

/**
 * The wallet's state for `mediaHeld`. Updates after every change, and whenever more is known about the pieces; counts
 * as empty if there are no songs or videos.
 */
export function useHeldMedia(): Read<WalletState> {
  const [changes, setChanges] = useState(0)
  const [, setNews] = useState(0)
  const read = useRead('held', () => window.quenrix.wallet.state(), {
    version: changes,
    isEmpty: (state) => mediaHeld(state).length === 0,
  })
  useEffect(() => listen('quenrix:wallet-changed', () => setChanges((last) => last + 1)), [])
  const { data } = read
  useEffect(() => {
    let isWanted = true
    void fetchMissingMediaMeta(data, () => isWanted && setNews((last) => last + 1))
    return () => {
      isWanted = false
    }
  }, [data])
  return read
}
