// Finds the pictures and models of Twetch's collectibles. They lie on the chain, where many servers hand them out, or
// at Twetch's own media host.
import { hosts } from '#common/hosts.ts'
import { pictureBases } from '../content/gateways.ts'

const ON_CHAIN = /^(?:b:\/\/)?([0-9a-f]{64})(?:[@_](\d+))?$/i
const MEDIA_FILE = /^[0-9a-f]{64}\.[a-z0-9]{2,5}$/i
const WEB_ADDRESS = /^(?!b:\/\/)[a-z0-9+.-]+:\/\//i

const hostOf = (base: string) => new URL(base).host

/** The file that a web address names, if it is on one of the known servers; null for every other address. */
function referenceIn(address: string): string | null {
  let url: URL
  try {
    url = new URL(address)
  } catch {
    return null
  }
  const { protocol, username, password, port, host, pathname } = url
  if (protocol !== 'https:' || username || password || port || /[?#]/.test(address)) return null
  const [, id] = /^\/content\/([0-9a-f]{64}(?:_\d+)?)$/i.exec(pathname) ?? []
  if (id && pictureBases().some((base) => hostOf(base) === host)) return id
  const file = pathname.slice(1)
  return MEDIA_FILE.test(file) && host === hostOf(hosts.twetchMedia) ? file : null
}

/**
 * Where a picture or model may be found, best place first; empty if the reference leads to another server or cannot be
 * read.
 */
export function pictureUrls(reference: string): string[] {
  const trimmed = reference.trim()
  const named = WEB_ADDRESS.test(trimmed) ? referenceIn(trimmed) : trimmed
  if (!named) return []
  const [, txid, index] = ON_CHAIN.exec(named) ?? []
  if (txid) {
    const id = txid.toLowerCase() + (index ? `_${BigInt(index)}` : '')
    return pictureBases().map((base) => `${base}/${id}`)
  }
  return MEDIA_FILE.test(named) ? [`${hosts.twetchMedia}/${named}`] : []
}
