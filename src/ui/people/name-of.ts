import { shortPerson } from '#people/market/texts.ts'
import { usePerson } from './use-person.ts'

/** What to call the person with this address: their name or, if it is not known, the shortened address. */
export const useNameOf = (address: string | null | undefined): string =>
  usePerson(address)?.name ?? shortPerson(address)

/** Shows what to call the person with this address, within a text or a row. */
export const NameOf = ({ address }: { address: string | null | undefined }) => useNameOf(address)
