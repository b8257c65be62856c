import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { faceList } from './faces.ts'
import { holderList } from './holders.ts'
import { addressOfKey, personAt } from './known-person.ts'

/**
 * Returns the name, handle or number of a person, by their address or identity key. null if none is known, or if the
 * app has not read its lists of people yet. A component that shows the name also calls `useCalledNames()`, which reads
 * those lists and draws the component again.
 */
export const calledAt = (who: string | null | undefined): string | null =>
  who ? (personAt(addressOfKey(who), faceList.current(), holderList.current())?.name ?? null) : null

const met = new Set<string>()

/**
 * Like `calledAt`. The first time that an address has no known name, also reads the list of names again in the
 * background, since the person may be new.
 */
export function calledNow(who: string): string | null {
  const name = calledAt(who)
  if (name === null && looksLikeAddress(who)) {
    void faceList.load(!met.has(who))
    met.add(who)
  }
  return name
}
