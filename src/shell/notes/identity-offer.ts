// Websites know the user by the identity of one wallet. This file decides whether to suggest another wallet for that,
// and writes the question.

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
  /**
   * Identity addresses for which the user has pressed "Not now". They are not suggested again until the next unlock.
   */
  putOff: ReadonlySet<string>
  /** What the user does not want to be asked about again: see `Dismissal`. */
  dismissed: readonly string[]
}

export const identitySourceOf = ({ sources, settings }: WalletState): PublicSource | undefined =>
  sources.find(({ id }) => id === settings.identitySourceId)

/**
 * Returns the wallet whose identity to suggest: a new wallet or, if there is none, the first one with a user number
 * that the present identity lacks. Returns null if there is neither.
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

/**
 * Returns the id of the newest wallet that is not in `seen` and that brought an identity which websites may already
 * know. Returns null if there is no such wallet.
 */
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

/** Returns the question whether websites should know the user by the suggested wallet. */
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

/**
 * Returns texts which explain that a wallet's phrase also makes an identity of the Yours wallet, and that this identity
 * is not in use here yet.
 */
export function hiddenYoursTexts(label: string, numbers: readonly number[]) {
  const held = numbersText(numbers)
  return {
    title: `Your Yours identity,${held && ` ${held},`} is in “${label}”.`,
    about: `The recovery phrase of “${label}” is also a Yours wallet, the one sites knew you by${held && ` (${held} on Morvik)`}. It went in another way, so Quenrix has been showing sites a different you. Add it as a wallet of its own to be that person here; “${label}” stays as it is.`,
  }
}
