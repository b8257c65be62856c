// Finds people whom the network knows: by their address, by their identity key, or by what others call them.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import type { FaceRing, Faces, NumberHolder } from '#common/types/people.ts'
import { numbersAt } from './numbers.ts'
import { picUrl } from './pictures/references.ts'
import { ringOf } from './rings.ts'

export interface KnownPerson {
  address: string
  /** Their name, else their handle or number: "Bobby", "$bobby", "#101". */
  name: string
  number: number | null
  pic: string | null
  ring?: FaceRing
}

type Holders = readonly NumberHolder[] | null

/** The person at an identity address; null if no name, handle or number of theirs is known. */
export function personAt(address: string, faces: Faces | null, holders: Holders): KnownPerson | null {
  const face = faces?.get(address)
  const [number = null] = numbersAt(holders, address)
  const name = face?.n || (face?.h && `$${face.h}`) || (number !== null && `#${number}`)
  if (!name) return null
  const ring = ringOf(face)
  return { address, name, number, pic: picUrl(face?.p), ...(ring && { ring }) }
}

const KEY = /^0[23][0-9a-f]{64}$/i

/** The address of an identity key; any other text is returned as it is. */
export const addressOfKey = (who: string): string => (KEY.test(who) ? addressOf(fromHex(who.toLowerCase())) : who)

/**
 * The person that a typed text means: "$bobby", "#101", "bobby@…" at one of the network's own domains, or an identity key. Null if no such
 * person is known.
 */
export function personCalled(text: string, faces: Faces | null, holders: Holders): KnownPerson | null {
  const typed = text.trim()
  if (KEY.test(typed)) return personAt(addressOfKey(typed), faces, holders)
  const [called = '', domain] = typed.replace(/^[$#]/, '').toLowerCase().split('@')
  if (!called || (domain !== undefined && !hosts.mailDomains.includes(domain))) return null
  if (!typed.startsWith('$') && /^\d+$/.test(called)) {
    const holder = holders?.find(({ n }) => n === Number(called))
    const address = holder && (holder.ids.find((id) => faces?.has(id)) ?? holder.ids[0] ?? holder.at)
    return address ? personAt(address, faces, holders) : null
  }
  for (const [address, { h }] of faces ?? []) if (h?.toLowerCase() === called) return personAt(address, faces, holders)
  return null
}
