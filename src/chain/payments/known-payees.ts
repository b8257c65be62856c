// Remembers who was paid before. If the reader then names somebody else as the owner of a name, or as the payee of a
// price, the user is asked first.
import { calledAs } from '#common/addresses/called-as.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { bookOf, listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { formatBsv } from '#common/texts/money.ts'
import { phone } from '#phone/phone.ts'
import { type PriceAnswer, payeesNamed } from './network-split.ts'

/** Holds the keys or addresses of the payees, for each `name` of `Payees`. */
const PAYEES_KEY = 'quenrix.payees.v1'

interface Payees {
  /** The name under which the payees are remembered, for example "person ann" or "house board". */
  name: string
  /** Keys or addresses. */
  keys: readonly string[]
  /** The sum that the "Pay" button names. If it is missing, the button says "Go on" instead. */
  satoshis?: number
  title: string
  message: string
}

const markOf = (text: string): string => toHex(sha256(utf8(text))).slice(0, 32)
const PERSON = /^(?:person|address of) /

/** Hashes the entries of people, so that nobody else can read whom the user pays and writes to. */
const hidden = ([name, keys]: [string, string[]]): [string, string[]] =>
  PERSON.test(name) ? [markOf(name), keys.map(markOf)] : [name, keys]

const known = (): Map<string, string[]> => readAs(bookOf(listOf(words)), readStoredJson(PAYEES_KEY)) ?? new Map()

/**
 * Asks the user before paying somebody who is not remembered under this name, and throws if the user says no. The first
 * payees of a name are accepted without a question.
 */
export async function agreeToPayees({ name: what, keys, satoshis, title, message }: Payees): Promise<void> {
  const [name, named] = hidden([what, [...new Set(keys.map((key) => key.trim()))]])
  const before = known().get(name)
  if (arePayees(name, named)) return
  const yes = satoshis === undefined ? 'Go on' : `Pay ${formatBsv(satoshis)} BSV`
  if (before && !(await phone.dialogs.confirm({ title, message, yes, no: 'Cancel' })))
    throw new Failure('declined', 'Nothing was paid or sent: the network names somebody different this time.')
  notePayees(name, named)
}

/**
 * Whether all these payees are remembered under the name. If not, callers may ask the user themselves and then call
 * `notePayees`.
 */
export const arePayees = (name: string, keys: readonly string[]): boolean => {
  const before = known().get(name)
  return keys.every((key) => before?.includes(key))
}

export const notePayees = (name: string, keys: readonly string[]): void =>
  void writeStoredJson(PAYEES_KEY, Object.fromEntries(known().set(name, [...keys])))

/**
 * Like `agreeToPayees`, for a person who is only known by a name or a number. `by` says whether the network told us
 * their key or their address.
 */
export const agreeToPerson = (
  by: 'person' | 'address of',
  who: string,
  key: string,
  satoshis?: number,
): Promise<void> =>
  agreeToPayees({
    name: `${by} ${calledAs(who)}`,
    keys: [key],
    ...(satoshis !== undefined && { satoshis }),
    title: `Is this still ${who.trim()}?`,
    message:
      'The network names a different key for them than before. They may have a new wallet, or the name may have a new owner. If they have not told you, ask them first.',
  })

/**
 * Like `agreeToPayees`, for payments to the network itself. `kind` is what the payment is for, and `answer` says where
 * the reader wants it to go.
 */
export const agreeToNetwork = (kind: string, answer: PriceAnswer | null | undefined, satoshis: number): Promise<void> =>
  agreeToPayees({
    name: `house ${kind}`,
    keys: payeesNamed(answer, satoshis),
    satoshis,
    title: 'Pay the network at a new address?',
    message:
      'It names a different one than last time. If you have not heard of a change, do not pay yet, and ask somebody who runs it.',
  })
