import { useEffect, useMemo } from 'react'
import { later } from '#common/clock.ts'
import { loadFaces } from '#people/faces.ts'
import { holderList } from '#people/holders.ts'
import { addressOfKey, type KnownPerson, personAt, personCalled } from '#people/known-person.ts'
import { useFaces, useHolders } from './use-people.ts'

/** Who has this address, or this identity key; null while nobody knows. */
export function usePerson(who: string | null | undefined): KnownPerson | null {
  const faces = useFaces()
  const holders = useHolders()
  const address = useMemo(() => who && addressOfKey(who), [who])
  return useMemo(() => (address ? personAt(address, faces, holders) : null), [address, faces, holders])
}

const TYPING_RESTS_MS = 700

/** The person that a typed text means: "$bobby", "#101". If nobody is found, it reads the names again once the typing rests. */
export function usePersonCalled(text: string): KnownPerson | null {
  const faces = useFaces()
  const holders = useHolders()
  const person = useMemo(() => (text ? personCalled(text, faces, holders) : null), [text, faces, holders])
  const isMissing = text !== '' && person === null
  // biome-ignore lint/correctness/useExhaustiveDependencies: every text is looked for once.
  useEffect(() => {
    if (!isMissing) return
    return later(TYPING_RESTS_MS, () => {
      void loadFaces(true)
      void holderList.load(true)
    })
  }, [text, isMissing])
  return person
}
