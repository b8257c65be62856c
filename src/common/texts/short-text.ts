// Long ids and addresses, shortened in the middle.
import { looksLikeAddress } from '../addresses/looks-like-address.ts'

/** The first `head` and the last `tail` characters with "…" in between. A text that would not get shorter stays. */
export const shortMiddle = (text: string, head = 8, tail = 6): string =>
  text.length <= head + tail + 1 ? text : `${text.slice(0, head)}…${text.slice(-tail)}`

/** "1Kx9pQ…7fRa"; "" if there is no address. */
export const shortAddress = (address: string | null | undefined): string => (address ? shortMiddle(address, 6, 4) : '')

/** "1Kx9pQ…7fRa@home.example" for somebody without a name; a name stays whole. */
export function shortPaymail(paymail: string): string {
  const [name = '', ...host] = paymail.split('@')
  return [looksLikeAddress(name) ? shortAddress(name) : name, ...host].join('@')
}

/** The first and the last six characters of an id. An id of up to sixteen characters stays whole. */
export const shortId = (text: string): string => (text.length > 16 ? shortMiddle(text, 6, 6) : text)

/** The first and the last four characters of any text; "—" if there is none. */
export const abbreviateId = (text: string | null | undefined): string =>
  text ? `${text.slice(0, 4)}…${text.slice(-4)}` : '—'

/** A name as part of a file name: "My wallet!" → "my-wallet"; "wallet" if no letter or digit is left. */
export const slugOf = (name: string): string =>
  name
    .replace(/[^A-Za-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .toLowerCase() || 'wallet'

/** "tea for two" → "Tea for two". */
export const capitalised = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1)
