import { shortPerson } from '#people/market/texts.ts'
import { usePerson } from '#ui/people/use-person.ts'

/** What to call a buyer or a seller: their name, else their address. */
export const PersonName = ({ address }: { address: string | null }) => usePerson(address)?.name ?? shortPerson(address)
