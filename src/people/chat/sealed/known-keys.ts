// The network hands out the keys of sealed rooms, and could hand out one of its own to read along. So this device remembers who is in a
// server and which keys it accepted there. A key that none of these people sealed only takes the place of an accepted one if the user
// agrees.
import { addressOf } from '#chain/keys/address.ts'
import { type Bytes, fromHex, toHex } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, or, readAs, record, type Shape, words } from '#common/shape.ts'
import { changeSealed, readSealed } from '../../sealed-list.ts'
import { channelOf } from '../forms.ts'
import { ownAddress } from '../whose.ts'
import { addressesIn } from './who-is-in.ts'

const KNOWN = 'quenrix.chat.room-keys.v1'

interface KnownServer {
  slug: string
  /** Addresses. */
  people: string[]
  /** "<room>#<epoch> <hash>" */
  keys: string[]
  /** Keys that the user refused, in the same form. */
  refused: string[]
  /** Rooms for which a known person has sealed a key. */
  vouched: string[]
}

const Known: Shape<KnownServer> = record({
  slug: words,
  people: listOf(words),
  keys: listOf(words),
  refused: listOf(words),
  vouched: or(listOf(words), []),
})

export interface RoomKey {
  epoch: number
  /** 32 bytes. */
  key: Bytes
}

/**
 * `signed`: a person known there sealed the key. `taken`: nobody known did, but it replaces no other key, or the user agreed to it. `new`:
 * nobody known sealed it, and the user has not decided yet.
 */
export type Trust = 'signed' | 'taken' | 'new'

export type WeighedKey = RoomKey & { trust: Trust }

const markOf = (room: string, { epoch, key }: RoomKey): string => `${room}#${epoch} ${toHex(sha256(key)).slice(0, 16)}`

const union = (one: readonly string[], other: readonly string[]): string[] => [...new Set([...one, ...other])]

/** What is known of a server. Two devices may each have stored a part of it. */
function serverIn(entries: readonly unknown[], slug: string): KnownServer {
  const none: KnownServer = { slug, people: [], keys: [], refused: [], vouched: [] }
  return (readAs(listOf(Known), entries) ?? [])
    .filter((one) => one.slug === slug)
    .reduce((all, one) => joined(all, one), none)
}

const joined = (one: KnownServer, more: Partial<KnownServer>): KnownServer => ({
  slug: one.slug,
  people: union(one.people, more.people ?? []),
  keys: union(one.keys, more.keys ?? []),
  refused: union(one.refused, more.refused ?? []),
  vouched: union(one.vouched, more.vouched ?? []),
})

/** In characters: the wallet seals about two million at once. A server that would not fit is not stored, so that the others stay. */
const KEPT_MAX = 1_900_000

/** Remembers people and keys of a server. If there is no room for them, the server counts as new the next time. */
async function remember(slug: string, more: Partial<Omit<KnownServer, 'slug'>>): Promise<void> {
  await changeSealed(KNOWN, (entries) => {
    const before = serverIn(entries, slug)
    const next = joined(before, more)
    if (JSON.stringify(next) === JSON.stringify(before)) return entries
    const all = [...(readAs(listOf(Known), entries) ?? []).filter((one) => one.slug !== slug), next]
    return JSON.stringify(all).length > KEPT_MAX ? entries : all
  })
}

/** Remembers people as known in a server: those whom the user let in, or who hand out keys in the user's name. */
export const knowPeople = (slug: string, people: readonly string[]): Promise<void> =>
  remember(slug, { people: [...people] })

/** Remembers keys as accepted: those that the user made or agreed to. */
export const knowKeys = (room: string, keys: readonly RoomKey[]): Promise<void> =>
  remember(channelOf(room).slug, { keys: keys.map((one) => markOf(room, one)) })

export const refuseKeys = (room: string, keys: readonly RoomKey[]): Promise<void> =>
  remember(channelOf(room).slug, { refused: keys.map((one) => markOf(room, one)) })

let last: Promise<unknown> = Promise.resolve()

/**
 * Decides how far each key can be trusted. Leaves out those that the user refused, unless somebody known there sealed them. `from` is the
 * public key of whoever sealed a key.
 */
export function weighKeys(room: string, found: readonly (RoomKey & { from: string })[]): Promise<WeighedKey[]> {
  // Weigh one list after the other, so that only one key can count as the first.
  const weighed = last.then(() => weigh(room, found))
  last = weighed.catch(() => {})
  return weighed
}

async function weigh(room: string, found: readonly (RoomKey & { from: string })[]): Promise<WeighedKey[]> {
  if (found.length === 0) return []
  const { slug } = channelOf(room)
  const [me, { entries }] = await Promise.all([ownAddress(), readSealed(KNOWN)])
  const known = serverIn(entries, slug)
  const isMet = known.people.length > 0 && known.keys.length > 0
  const people = isMet ? known.people : union(known.people, await addressesIn(slug))
  const isSigned = ({ from }: { from: string }) => [me, ...people].includes(addressOf(fromHex(from)))
  const taken = known.keys.flatMap((mark) =>
    mark.startsWith(`${room}#`) ? [parseInt(mark.split('#')[1] ?? '', 10)] : [],
  )
  // If nobody known ever sealed a key for this room, an older key is harmless: it only opens older messages, and replaces no other.
  const isVouched = known.vouched.includes(room) || found.some(isSigned)
  const isHarmless = ({ epoch }: RoomKey) => !isVouched && (taken.length === 0 || epoch < Math.max(...taken))

  const weighed = found.flatMap((one): WeighedKey[] => {
    const { epoch, key } = one
    const mark = markOf(room, one)
    if (isSigned(one)) return [{ epoch, key, trust: 'signed' }]
    if (known.refused.includes(mark)) return []
    return [{ epoch, key, trust: isHarmless(one) || known.keys.includes(mark) ? 'taken' : 'new' }]
  })
  const keys = weighed.filter(({ trust }) => trust !== 'new').map((one) => markOf(room, one))
  await remember(slug, { people, keys, vouched: isVouched ? [room] : [] })
  return weighed
}
