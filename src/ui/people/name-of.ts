import { shortPerson } from '#people/market/texts.ts'
import { usePerson } from './use-person.ts'

/** Returns the name of the person with this address. If it is not known, returns the shortened address. */
export const useNameOf = (address: string | null | undefined): string =>
  usePerson(address)?.name ?? shortPerson(address)

/** Shows the name of the person with this address, or the shortened address. */
export const NameOf = ({ address }: { address: string | null | undefined }) => useNameOf(address)
