// Pictures are named in several ways: by web address, by a file's txid, by an inscription. Who reads them differs in detail.
// Strangers write the names: one that is none of these must never become a path that every viewer's device asks for.
import { hosts } from '#common/hosts.ts'

const INSCRIPTION = /^([0-9a-f]{64})[._](\d+)$/i
const TXID = /^[0-9a-f]{64}$/i
// Some writers put the output after the txid: the file has no other.
const FILE = /^b:\/\/([0-9a-f]{64})(?:[._]\d+)?$/i

/** The file that an outpoint ("<txid>_0", "<txid>.0") holds, such as an inscription; null when it is none. */
export function contentUrl(outpoint: string): string | null {
  const [, txid, vout] = INSCRIPTION.exec(outpoint) ?? []
  return txid ? `${hosts.reader}/api/content/${txid}_${vout}` : null
}

interface Reading {
  /** Addresses taken as they are. */
  web: RegExp
  /** What may stand before an inscription's outpoint. */
  inscription: RegExp
  /** Whether a txid alone names a file. */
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
 * The address of a picture that reached the user alone, with a message, a payment or a token: null when it lies on any host
 * but the reader's, where its sender would learn who looks, when and from where.
 */
export function quietPicture(url: string | null): string | null {
  return url?.startsWith(hosts.reader) && ON_CHAIN.test(url.slice(hosts.reader.length)) ? url : null
}

/** Pictures of people. */
export const picUrl = address({ web: /^https:\/\//, inscription: /^ord:\/\//i, bare: true })

/**
 * The same in a world, where a picture is loaded for everybody who comes by: only one on chain. A host of a stranger's choosing
 * would learn who walks there.
 */
export const chainPictureUrl = (reference: string | null | undefined): string | null => quietPicture(picUrl(reference))

/** Pictures in the chat, the player and the worlds. */
export const pictureUrlOf = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, bare: false })

/** Pictures of posts, and of the profile editor. */
export const postPictureUrl = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, bare: true })

/** Pictures of things for sale. */
export const marketPictureUrl = address({ web: /^https?:\/\//, inscription: /^(?!)/, bare: true })
