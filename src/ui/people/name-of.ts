import { shortPerson } from '#people/market/texts.ts'
import { usePerson } from './use-person.ts'

/** What to call whoever has this address: their name, or the address in short. */
export const useNameOf = (address: string | null | undefined): string =>
  usePerson(address)?.name ?? shortPerson(address)

/** The same as a piece of a text or a row. */
export const NameOf = ({ address }: { address: string | null | undefined }) => useNameOf(address)
