import { useEffect, useState } from 'react'

/** The address of the user's own identity; null until it is known. */
export function useIdentity(): string | null {
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    let here = true
    window.quenrix.wallet
      .identityAddress()
      .then((identity) => here && setAddress(identity.address))
      .catch(() => {})
    return () => {
      here = false
    }
  }, [])
  return address
}
