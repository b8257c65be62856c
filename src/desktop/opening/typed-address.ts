import { addressOrSearch } from '#common/addresses/address-or-search.ts'
import { isOnChain } from '#common/addresses/site-labels.ts'
import { withoutPhrases } from '#common/texts/without-phrases.ts'
import { resolveAddress } from '#reader/resolve-address.ts'

const APP = /^(app|tod):([\w-]+(?:[._]\d+)?)$/i

/**
 * The id of the app that an address such as "app:Mail" opens: "mail". A small app keeps its "tod:". Returns null for
 * any other address.
 */
export function appIn(target: string): string | null {
  const [, kind, id] = APP.exec(target.trim().toLowerCase()) ?? []
  return id ? (kind === 'app' ? id : `tod:${id}`) : null
}

type Typed = { app: string } | { app?: undefined; address: string; name?: string }

/**
 * Finds out where typed text leads: to an app, a page, a site on chain, or a web search. Returns null for an empty
 * text, for a name that leads nowhere or can't be looked up, and for a recovery phrase, which nobody may see.
 */
export async function addressOf(typed: string): Promise<Typed | null> {
  const text = withoutPhrases(typed).trim()
  if (!text) return null
  if (isOnChain(text)) return { address: text }
  const named = appIn(text)
  if (named) return { app: named }
  const { url, name, chain = '', app = appIn(chain) } = await resolveAddress(text)
  if (app) return { app }
  const outpoint = /^(?:site|ord):(.+)$/i.exec(chain)?.[1]
  if (outpoint) return { address: `chain:${outpoint.replace('.', '_')}`, name }
  if (!url) return null
  // Search for the text if it is plain words, and not a web address.
  return url === `https://${text}` ? { address: addressOrSearch(text) } : { address: url, name }
}
