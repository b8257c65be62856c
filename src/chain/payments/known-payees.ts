// Who was paid before. The reader says whose a name is and where a price goes: when it says somebody else than before, the user
// decides, with the sum on the button.
import { Failure } from '#common/errors.ts'
import { bookOf, listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { formatBsv } from '#common/texts/money.ts'
import { phone } from '#phone/phone.ts'

/** What was paid for → the keys or addresses that stand for its payees. */
const PAYEES_KEY = 'quenrix.payees.v1'

interface Payees {
  /** By this they are known again: "person ann", "house board". */
  name: string
  /** Keys or addresses. */
  keys: readonly string[]
  satoshis: number
  title: string
  message: string
}

const known = (): Map<string, string[]> => readAs(bookOf(listOf(words)), readStoredJson(PAYEES_KEY)) ?? new Map()

/** Throws when these are not the ones from before and the user says no to them. The first ones are taken as they are. */
export async function agreeToPayees({ name, keys, satoshis, title, message }: Payees): Promise<void> {
  const before = known().get(name)
  const named = [...new Set(keys.map((key) => key.trim()))]
  if (named.every((key) => before?.includes(key))) return
  const isAgreed =
    !before || (await phone.dialogs.confirm({ title, message, yes: `Pay ${formatBsv(satoshis)} BSV`, no: 'Cancel' }))
  if (!isAgreed) throw new Failure('declined', 'Nothing was paid: the network names somebody else to pay than before.')
  writeStoredJson(PAYEES_KEY, Object.fromEntries(known().set(name, named)))
}

/** The same for what the network itself is paid, by what it is paid for. */
export const agreeToNetwork = (
  kind: string,
  addresses: readonly (string | null | undefined)[],
  satoshis: number,
): Promise<void> =>
  agreeToPayees({
    name: `house ${kind}`,
    keys: addresses.flatMap((address) => address || []),
    satoshis,
    title: 'Pay the network at another address?',
    message:
      'It names another one than the last time. If you read nothing of a change, wait with this payment and ask somebody who runs it.',
  })
