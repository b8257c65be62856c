// Describes one of the user's wallets as a person, with a picture, a name and numbers.
import type { FaceSummary, Faces, NumberHolder } from '#common/types/people.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { identityOf, numbersOf, numbersText } from './numbers.ts'
import { picUrl } from './pictures/references.ts'
import { ringOf } from './rings.ts'

/**
 * Returns how others see a wallet. `faces` and `holders` are the app's lists of people and numbers; null until they are
 * loaded.
 */
export function faceOf(
  state: Pick<WalletState, 'sources' | 'ordinals'>,
  sourceId: string,
  faces: Faces | null,
  holders?: readonly NumberHolder[] | null,
): FaceSummary {
  const source = state.sources.find(({ id }) => id === sourceId)
  const keys = source?.keys ?? []
  const address = identityOf(state, sourceId) ?? keys[0]?.address ?? null
  const face = address === null ? undefined : faces?.get(address)
  const otherHandle = () => keys.map((key) => faces?.get(key.address)?.h).find(Boolean)
  const twetch = source?.twetch?.userId ?? 0
  const ring = ringOf(face)
  return {
    sourceId,
    nickname: source?.label || 'Wallet',
    address,
    handle: face?.h || otherHandle() || null,
    name: face?.n || null,
    numbers: numbersOf(state, sourceId, holders),
    pic: picUrl(face?.p),
    twetch: twetch > 0 ? twetch : null,
    ...(ring && { ring }),
    ...(face?.v && { badge: face.v }),
  }
}

/** The name that others see: the chosen name, or else the handle or the number. Empty if there is none. */
export const networkName = ({ name, handle, numbers: [number] }: FaceSummary): string =>
  name ?? (handle ? `$${handle}` : number === undefined ? '' : `#${number}`)

/** A line about a person: "$sam · #1 #5 · Twetch @42". */
export const whoLine = ({ handle, numbers, twetch }: Pick<FaceSummary, 'handle' | 'numbers' | 'twetch'>): string =>
  [handle && `$${handle}`, numbersText(numbers), twetch && `Twetch @${twetch}`].filter(Boolean).join(' · ')

/** Shortens an address to its first 6 and last 5 characters. */
export const shortAddress = (address: string | null | undefined): string =>
  address ? `${address.slice(0, 6)}…${address.slice(-5)}` : ''
