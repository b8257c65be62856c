// Finds people by their address, identity key, handle or number.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import { inOurDigits } from '#common/texts/typed-amount.ts'
import type { FaceRing, Faces, NumberHolder } from '#common/types/people.ts'
import { numbersAt, numbersText } from './numbers.ts'
import { picUrl } from './pictures/references.ts'
import { ringOf } from './rings.ts'

export interface KnownPerson {
  address: string
  /** The person's name. If they have none, their handle or number: "$bobby", "#101". */
  name: string
  /** "#41 #1041", since the app doesn't know which number they show to others; empty if they have none. */
  numbers: string
  pic: string | null
  ring?: FaceRing
}

type Holders = readonly NumberHolder[] | null

/** Returns the person with this identity address; null if they have no known name, handle or number. */
export function personAt(address: string, faces: Faces | null, holders: Holders): KnownPerson | null {
  const face = faces?.get(address)
  const numbers = numbersAt(holders, address)
  const name = face?.n || (face?.h && `$${face.h}`) || numbersText(numbers.slice(0, 1))
  if (!name) return null
  const ring = ringOf(face)
  return { address, name, numbers: numbersText(numbers), pic: picUrl(face?.p), ...(ring && { ring }) }
}

const KEY = /^0[23][0-9a-f]{64}$/i

/** Returns the address that belongs to an identity key. Returns any other text unchanged. */
export const addressOfKey = (who: string): string => (KEY.test(who) ? addressOf(fromHex(who.toLowerCase())) : who)

/**
 * Returns the name or number in a typed text as the network's server reads it: "#101" for "101" or "101@…", "bobby" for
 * "bobby@…". null for an identity key, and for somebody at a domain that isn't the app's own.
 */
export function calledHere(text: string): string | null {
  const [called = '', domain] = inOurDigits(text).trim().split('@')
  if (KEY.test(called) || (domain !== undefined && !hosts.mailDomains.includes(domain.toLowerCase()))) return null
  const name = called.replace(/^#/, '')
  return /^\d+$/.test(name) ? `#${name}` : name
}

/**
 * Returns the person for a typed text, such as "$bobby", "#101", "bobby@…" or an identity key. null if the lists have
 * no such person, or are not loaded yet.
 */
export function personCalled(text: string, faces: Faces | null, holders: Holders): KnownPerson | null {
  const typed = text.trim()
  if (KEY.test(typed)) return personAt(addressOfKey(typed), faces, holders)
  const called = calledHere(typed)
  if (!called) return null
  if (/^#\d+$/.test(called)) {
    const holder = holders?.find(({ n }) => n === Number(called.slice(1)))
    const address = holder && (holder.ids.find((id) => faces?.has(id)) ?? holder.ids[0] ?? holder.at)
    return address ? personAt(address, faces, holders) : null
  }
  const handle = called.replace(/^\$/, '').toLowerCase()
  for (const [address, { h }] of faces ?? [])
    if (h && h.toLowerCase() === handle) return personAt(address, faces, holders)
  return null
}
