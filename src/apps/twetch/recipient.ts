// Finds the address to send a Sigil to. Twetch users have a separate address for their collectibles.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { Failure } from '#common/errors.ts'

export interface Recipient {
  address: string
  /** The recipient's name as it is shown. */
  name: string
  /** Twetch user number; null if an address was typed. */
  user: number | null
}

export function readRecipient(typed: string): number | string {
  const text = typed.trim()
  const [, user] = /^#?(\d{1,9})$/.exec(text) ?? []
  if (user) return Number(user)
  if (looksLikeAddress(text)) return text
  throw new Failure('invalid', 'Give a Bitcoin SV address, or a Twetch user number such as #13.')
}

export async function findRecipient(typed: string): Promise<Recipient> {
  const found = readRecipient(typed)
  if (typeof found === 'string') return { address: found, name: found, user: null }
  const kept = await window.quenrix.wallet.twetchMarket('nftAddress', found)
  if (!kept) throw new Failure('not-found', `Twetch has no Derev address for user ${found}.`)
  return { address: kept.address, name: `Twetch user ${found}`, user: found }
}
