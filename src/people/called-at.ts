import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { faceList } from './faces.ts'
import { holderList } from './holders.ts'
import { addressOfKey, personAt } from './known-person.ts'

/**
 * The name, handle or number of whoever has this address or identity key, from the lists that are here: for texts that are
 * put together outside a component. A screen whose texts use it keeps them fresh with `useCalledNames()`.
 */
export const calledAt = (who: string | null | undefined): string | null =>
  who ? (personAt(addressOfKey(who), faceList.current(), holderList.current())?.name ?? null) : null

const met = new Set<string>()

/** The same for somebody who stands before the user: they may have taken their name since the list was read. */
export function calledNow(who: string): string | null {
  const name = calledAt(who)
  if (name === null && looksLikeAddress(who)) {
    void faceList.load(!met.has(who))
    met.add(who)
  }
  return name
}
