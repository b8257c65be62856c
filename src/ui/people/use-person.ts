import { useEffect, useMemo } from 'react'
import { later } from '#common/clock.ts'
import { loadFaces } from '#people/faces.ts'
import { holderList } from '#people/holders.ts'
import { addressOfKey, type KnownPerson, personAt, personCalled } from '#people/known-person.ts'
import { useFaces, useHolders } from './use-people.ts'

/** Returns the person who has this address or identity key; null if no name, handle or number is known for them. */
export function usePerson(who: string | null | undefined): KnownPerson | null {
  const faces = useFaces()
  const holders = useHolders()
  const address = useMemo(() => who && addressOfKey(who), [who])
  return useMemo(() => (address ? personAt(address, faces, holders) : null), [address, faces, holders])
}

const TYPING_RESTS_MS = 700

/**
 * Returns the person that a typed text names, such as "$bobby" or "#101"; null if nobody is found. As soon as the user
 * stops typing, the lists of names are read again: the person may be new, or the number may have a new owner.
 */
export function usePersonCalled(text: string): KnownPerson | null {
  const faces = useFaces()
  const holders = useHolders()
  const person = useMemo(() => (text ? personCalled(text, faces, holders) : null), [text, faces, holders])
  useEffect(() => {
    if (!text) return
    return later(TYPING_RESTS_MS, () => {
      void loadFaces(true)
      void holderList.load(true)
    })
  }, [text])
  return person
}
