// Turns references to pictures into addresses. A reference is a web address, the txid of a file or the outpoint of an inscription; which
// forms count differs from place to place. Strangers write them, so anything else must never become a path that viewers' devices ask for.
import { hosts } from '#common/hosts.ts'

const INSCRIPTION = /^([0-9a-f]{64})[._](\d+)$/i
const TXID = /^[0-9a-f]{64}$/i
// Some apps put the output's number after the txid. It is not needed, since the txid alone names the file.
const FILE = /^b:\/\/([0-9a-f]{64})(?:[._]\d+)?$/i

/** The address of the file at an outpoint ("<txid>_0", "<txid>.0"), such as an inscription; null if the text is not an outpoint. */
export function contentUrl(outpoint: string): string | null {
  const [, txid, vout] = INSCRIPTION.exec(outpoint) ?? []
  return txid ? `${hosts.reader}/api/content/${txid}_${vout}` : null
}

interface Reading {
  /** Web addresses that are used as they are. */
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
 * Returns the address if the picture is on chain and comes from the reader, else null. For pictures that were sent to the user alone, with
 * a message, a payment or a token: on any other host, the sender would learn who looks, when and from where.
 */
export function quietPicture(url: string | null): string | null {
  return url?.startsWith(hosts.reader) && ON_CHAIN.test(url.slice(hosts.reader.length)) ? url : null
}

/** Pictures of people. */
export const picUrl = address({ web: /^https:\/\//, inscription: /^ord:\/\//i, bare: true })

/**
 * Pictures of people in a world, where everyone who comes by loads them. Only those on chain count: a host that a stranger has chosen would
 * learn who walks there.
 */
export const chainPictureUrl = (reference: string | null | undefined): string | null => quietPicture(picUrl(reference))

/** Pictures in the chat, the player and the worlds. */
export const pictureUrlOf = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, bare: false })

/** Pictures of posts, and of the profile editor. */
export const postPictureUrl = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, bare: true })

/** Pictures of things for sale. */
export const marketPictureUrl = address({ web: /^https?:\/\//, inscription: /^(?!)/, bare: true })
