import { addressOrSearch } from '#common/addresses/address-or-search.ts'
import { isOnChain } from '#common/addresses/site-labels.ts'
import { resolveAddress } from '#reader/resolve-address.ts'

/** Where typed words lead: to a page, a site on chain, or a search for them; null for a name that nothing has. */
export async function addressOf(typed: string): Promise<{ address: string; name?: string | undefined } | null> {
  const text = typed.trim()
  if (!text) return null
  if (isOnChain(text)) return { address: text }
  const { url, name, chain = '' } = await resolveAddress(text)
  const outpoint = /^(?:site|ord):(.+)$/i.exec(chain)?.[1]
  if (outpoint) return { address: `chain:${outpoint.replace('.', '_')}`, name }
  if (!url) return null
  // Words are no host.
  return url === `https://${text}` ? { address: addressOrSearch(text) } : { address: url, name }
}
