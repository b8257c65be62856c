// Turns references to pictures into URLs. Strangers write these references, so a text in an unknown form becomes null.
import { hosts } from '#common/hosts.ts'

const INSCRIPTION = /^([0-9a-f]{64})[._](\d+)$/i
const TXID = /^[0-9a-f]{64}$/i
// Some apps add the number of an output. It is ignored.
const FILE = /^b:\/\/([0-9a-f]{64})(?:[._]\d+)?$/i

/** Returns the URL of the file at an outpoint, such as "<txid>_0" or "<txid>.0". null for any other text. */
export function contentUrl(outpoint: string): string | null {
  const [, txid, vout] = INSCRIPTION.exec(outpoint) ?? []
  return txid ? `${hosts.reader}/api/content/${txid}_${vout}` : null
}

interface Reading {
  /** Matches URLs that are used without a change. */
  web: RegExp
  /** Matches what may stand before an outpoint, such as "ord://". */
  inscription: RegExp
  /** Whether a txid without "b://" is accepted, too. */
  bare: boolean
}

const address =
  ({ web, inscription, bare }: Reading) =>
  (reference: string | null | undefined): string | null => {
    if (!reference) return null
    if (web.test(reference)) return reference
    const file = FILE.exec(reference)?.[1] ?? (bare && TXID.test(reference) ? reference : null)
    return file ? `${hosts.reader}/api/b/${file}` : contentUrl(reference.replace(inscription, ''))
  }

const ON_CHAIN = /^\/api\/(?:b\/[0-9a-f]{64}|content\/[0-9a-f]{64}_\d+)$/i

/**
 * Returns the URL if the reader serves the picture from the chain; otherwise null. Use this for pictures that strangers
 * send to the user: if one came from the sender's own server, the sender could see who opens it, and when.
 */
export function quietPicture(url: string | null): string | null {
  return url?.startsWith(hosts.reader) && ON_CHAIN.test(url.slice(hosts.reader.length)) ? url : null
}

/** Returns the URL for a picture, such as that of a person or a coin. Does not accept "http://". */
export const picUrl = address({ web: /^https:\/\//, inscription: /^ord:\/\//i, bare: true })

/**
 * Returns the URL for a picture in a game world. Only allows pictures on chain: another server could see who visits
 * that world.
 */
export const chainPictureUrl = (reference: string | null | undefined): string | null => quietPicture(picUrl(reference))

/** Like `picUrl`, but accepts "http://", and does not accept a txid without "b://". */
export const pictureUrlOf = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, bare: false })

/** Like `picUrl`, but accepts "http://". For pictures in posts, in ads, in search results and in the profile editor. */
export const postPictureUrl = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, bare: true })

/** Like `postPictureUrl`, but does not accept "ord://". For pictures in the market and in classified ads. */
export const marketPictureUrl = address({ web: /^https?:\/\//, inscription: /^(?!)/, bare: true })
