// Decides which of the user's other wallets to offer as the identity that sites see, and words the offer.

import type { NumberHolder } from '#common/types/people.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { identityOf, numbersOf, numbersText } from '#people/numbers.ts'

interface IdentityOffer {
  source: PublicSource
  address: string
  numbers: number[]
}

interface Answers {
  addedSourceId: string | null
  /** Identity addresses that the user has put off until the next unlock. */
  putOff: ReadonlySet<string>
  /** Entries (see `Dismissal`) that the user has turned down for good. */
  dismissed: readonly string[]
}

export const identitySourceOf = ({ sources, settings }: WalletState): PublicSource | undefined =>
  sources.find(({ id }) => id === settings.identitySourceId)

/**
 * The one wallet to offer now: a new one with an identity of its own or, if there is none, the first one with a number
 * that today's identity lacks.
 */
export function identityOffer(
  wallet: WalletState,
  holders: readonly NumberHolder[] | null,
  { addedSourceId, putOff, dismissed }: Answers,
): IdentityOffer | null {
  const front = identitySourceOf(wallet)
  const offers = wallet.sources.flatMap((source) => {
    const address = identityOf(wallet, source.id)
    if (!address || source.id === front?.id || putOff.has(address)) return []
    return [{ source, address, numbers: numbersOf(wallet, source.id, holders) }]
  })
  const added = offers.find(({ source }) => source.id === addedSourceId)
  if (added || !holders) return added ?? null
  const known = new Set(front ? numbersOf(wallet, front.id, holders) : [])
  return (
    offers.find(
      ({ address, numbers }) => !dismissed.includes(`who:${address}`) && numbers.some((number) => !known.has(number)),
    ) ?? null
  )
}

/** The newest wallet that is not in `seen` and has brought an identity for sites; null if there is none. */
export function newIdentitySource(wallet: WalletState, seen: ReadonlySet<string>): string | null {
  const added = wallet.sources.filter(
    ({ id, origin }) =>
      !seen.has(id) &&
      id !== wallet.settings.identitySourceId &&
      (origin === 'yours' || origin === 'tripcode') &&
      identityOf(wallet, id) !== null,
  )
  return added.at(-1)?.id ?? null
}

const withNumbers = (label: string, numbers: readonly number[]): string =>
  numbers.length > 0 ? `“${label}”, ${numbersText(numbers)}` : `“${label}”`

/** Says who the offered wallet is, and asks whether to use it. */
export function offerTexts({ source, numbers }: IdentityOffer, front: string, frontNumbers: readonly number[]) {
  const { label, origin } = source
  const held = numbersText(numbers)
  return {
    title: held
      ? `“${label}” is ${held} on Morvik.`
      : `“${label}” is ${origin === 'tripcode' ? 'your tripcode identity' : 'the identity your Yours wallet had'}.`,
    question: `Sites see one wallet at a time, now ${withNumbers(front, frontNumbers)}. Use “${label}” instead, so Morvik and every other site know you as ${held || 'that wallet'}?`,
  }
}

export const nowSeenText = ({ source, numbers }: IdentityOffer): string =>
  `Sites now see ${withNumbers(source.label, numbers)}. Reload Morvik (or open it again) to be that person there.`

/** Explains that the phrase of a wallet also holds a Yours identity, which sites have not seen so far. */
export function hiddenYoursTexts(label: string, numbers: readonly number[]) {
  const held = numbersText(numbers)
  return {
    title: `Your Yours identity,${held && ` ${held},`} is in “${label}”.`,
    about: `The recovery phrase of “${label}” is also a Yours wallet, the one sites knew you by${held && ` (${held} on Morvik)`}. It went in another way, so Quenrix has been showing sites a different you. Add it as a wallet of its own to be that person here; “${label}” stays as it is.`,
  }
}
