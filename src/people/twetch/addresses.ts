// Recognises links to Twetch's web site.
import { hosts } from '#common/hosts.ts'

export type TwetchPage =
  | { kind: 'user'; userId: number; collection: boolean }
  | { kind: 'collection'; id: string | null; slug: string | null }
  | { kind: 'post'; txid: string }
  | { kind: 'wallet' }
  | { kind: 'page' }

const HASH = /^[0-9a-f]{64}$/i

const bare = (host: string): string => host.toLowerCase().replace(/^www\./, '')

function readUrl(address: string): URL | null {
  try {
    const url = new URL(address)
    return bare(url.host) === bare(new URL(hosts.twetchSite).host) ? url : null
  } catch {
    return null
  }
}

/** Whether a link leads to Twetch's web site. */
export const isTwetchUrl = (address: string): boolean => readUrl(address) !== null

function decoded(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}

/** What a link to Twetch's web site shows; null for a link to any other site. */
export function parseTwetchUrl(address: string): TwetchPage | null {
  const url = readUrl(address)
  if (!url) return null
  const [first, second = '', third] = url.pathname.split('/').filter(Boolean).map(decoded)
  if (first === 'u' && /^\d{1,9}$/.test(second))
    return { kind: 'user', userId: Number(second), collection: third === 'collection' }
  if (first === 'market' && second && second !== 'offers') {
    const name = second.toLowerCase()
    return { kind: 'collection', ...(HASH.test(name) ? { id: name, slug: null } : { id: null, slug: name }) }
  }
  if (first === 't' && HASH.test(second)) return { kind: 'post', txid: second.toLowerCase() }
  return { kind: first === 'wallet' ? 'wallet' : 'page' }
}

/** Writes a name as in Twetch's links: "Café del Mar!" → "cafe-del-mar". */
export const slugOf = (text: string): string =>
  text
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[^\p{L}\p{N}]+/gu, '-')
    .replace(/^-+|-+$/g, '')
