// Tells screens who is who. Each hook draws the component again when its answer changes. Until the answer is known, it
// is null.
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { faceList } from '#people/faces.ts'
import { holderList } from '#people/holders.ts'
import type { SharedList } from '#people/shared-list.ts'
import { currentSigner, onSignerChange, type Signer } from '#people/signer.ts'

function useSharedList<T>(list: SharedList<T>): T | null {
  useEffect(() => {
    void list.load()
  }, [list])
  return useSyncExternalStore(list.subscribe, list.current)
}

/** Names, handles and pictures by address. */
export const useFaces = () => useSharedList(faceList)

/** The user numbers, with the addresses of the people who hold them. */
export const useHolders = () => useSharedList(holderList)

/**
 * Draws the component again once the lists of names have arrived. Call this in a component whose texts get names from
 * `calledAt`.
 */
export function useCalledNames(): void {
  useFaces()
  useHolders()
}

/** Reads something, and reads it again whenever another identity becomes active, or the wallet is locked. */
function useOfSigner<Value>(ask: () => Promise<Value | null>): Value | null {
  const [known, setKnown] = useState<Value | null>(null)
  const current = useEffectEvent(ask)
  useEffect(() => {
    let latest = 0
    const read = async () => {
      const run = ++latest
      const found = await current()
      if (run === latest) setKnown(found)
    }
    void read()
    const stop = onSignerChange(() => void read())
    return () => {
      latest = -1
      stop()
    }
  }, [])
  return known
}

/** The active identity, which signs for the user; null while the wallet is locked. */
export const useSigner = (): Signer | null => useOfSigner(currentSigner)

/** The address of the user's identity; null while the wallet is locked. */
export const useIdentity = (): string | null =>
  useOfSigner(() =>
    window.quenrix.wallet.identityAddress().then(
      ({ address }) => address,
      () => null,
    ),
  )
