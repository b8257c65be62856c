import { useMemo } from 'react'
import { addressOfKey, type KnownPerson, personAt } from '#people/known-person.ts'
import { useFaces, useHolders } from './use-people.ts'

/** Who has this address, or this identity key; null while nobody knows. */
export function usePerson(who: string | null | undefined): KnownPerson | null {
  const faces = useFaces()
  const holders = useHolders()
  const address = useMemo(() => who && addressOfKey(who), [who])
  return useMemo(() => (address ? personAt(address, faces, holders) : null), [address, faces, holders])
}
