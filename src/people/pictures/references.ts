// Pictures are named in several ways: by web address, by a file's txid, by an inscription. Who reads them differs in detail.
import { hosts } from '#common/hosts.ts'

const INSCRIPTION = /^([0-9a-f]{64})[._](\d+)$/i
const TXID = /^[0-9a-f]{64}$/i

interface Reading {
  /** Addresses taken as they are. */
  web: RegExp
  /** What may stand before an inscription's outpoint. */
  inscription: RegExp
  /** Whether any other text is the name of a file. */
  file: (text: string) => boolean
}

const address =
  ({ web, inscription, file }: Reading) =>
  (reference: string | null | undefined): string | null => {
    if (!reference) return null
    if (web.test(reference)) return reference
    if (reference.startsWith('b://')) return `${hosts.reader}/api/b/${reference.slice(4)}`
    const [, txid, vout] = INSCRIPTION.exec(reference.replace(inscription, '')) ?? []
    if (txid) return `${hosts.reader}/api/content/${txid}_${vout}`
    return file(reference) ? `${hosts.reader}/api/b/${reference}` : null
  }

const anyText = () => true
const nothing = () => false

/** Pictures of people. */
export const picUrl = address({ web: /^https:\/\//, inscription: /^ord:\/\//i, file: (text) => TXID.test(text) })

/** Pictures in the chat, the player and the worlds. */
export const pictureUrlOf = address({ web: /^https?:\/\//, inscription: /^ord:\/\//, file: nothing })

/** Pictures of the profile editor. */
export const pictureRefUrl = address({ web: /^https?:/, inscription: /^ord:\/\//, file: anyText })

/** Pictures of things for sale. */
export const marketPictureUrl = address({ web: /^https?:/, inscription: /^(?!)/, file: anyText })
