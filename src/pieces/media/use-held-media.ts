import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { type Read, useRead } from '#ui/use-read.ts'
import { fetchMissingMediaMeta, mediaHeld } from './media-items.ts'

/**
 * Reads the wallet's state, from which `mediaHeld` finds the songs and videos. If there are none, the result counts as
 * empty. The state is read again when the wallet changes, and the component is also drawn again when more labels are
 * known.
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
