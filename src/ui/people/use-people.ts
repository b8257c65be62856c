// Who is who, for screens: each is null until it is known, and follows every change.
import { useEffect, useState, useSyncExternalStore } from 'react'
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

/** Who holds which user number. */
export const useHolders = () => useSharedList(holderList)

/** The identity that signs for the user now. */
export function useSigner(): Signer | null {
  const [signer, setSigner] = useState<Signer | null>(null)
  useEffect(() => {
    let latest = 0
    const read = async () => {
      const run = ++latest
      const found = await currentSigner()
      if (run === latest) setSigner(found)
    }
    void read()
    const stop = onSignerChange(() => void read())
    return () => {
      latest = -1
      stop()
    }
  }, [])
  return signer
}
