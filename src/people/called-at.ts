import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { faceList } from './faces.ts'
import { holderList } from './holders.ts'
import { addressOfKey, personAt } from './known-person.ts'

/**
 * The name, handle or number of the person with this address or identity key, for texts that are made outside a component. It comes from
 * lists that were already read. Screens that show such texts call `useCalledNames()` to keep them up to date.
 */
export const calledAt = (who: string | null | undefined): string | null =>
  who ? (personAt(addressOfKey(who), faceList.current(), holderList.current())?.name ?? null) : null

const met = new Set<string>()

/**
 * What to call somebody whom the user meets now; null if no name is known yet. Then the list of names is read again in the background,
 * since they may have chosen one in the meantime.
 */
export function calledNow(who: string): string | null {
  const name = calledAt(who)
  if (name === null && looksLikeAddress(who)) {
    void faceList.load(!met.has(who))
    met.add(who)
  }
  return name
}
