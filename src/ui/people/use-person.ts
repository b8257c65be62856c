import { useMemo } from 'react'
import { shortAddress } from '#people/face-summary.ts'
import { addressOfKey, type KnownPerson, personAt } from '#people/known-person.ts'
import { useFaces, useHolders } from './use-people.ts'

/** Who has this address, or this identity key; null while nobody knows. */
export function usePerson(who: string | null | undefined): KnownPerson | null {
  const faces = useFaces()
  const holders = useHolders()
  const address = useMemo(() => who && addressOfKey(who), [who])
  return useMemo(() => (address ? personAt(address, faces, holders) : null), [address, faces, holders])
}

/** What to call whoever has this address: their name, or the address in short. */
export const useNameOf = (address: string): string => usePerson(address)?.name ?? shortAddress(address)
