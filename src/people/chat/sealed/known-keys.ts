// Protects sealed rooms from false keys. The network delivers the keys, and could add its own to read along. So this
// device remembers the people and keys of each server. A new key from a stranger only replaces an old one if the user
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
  /** The accepted keys, each as "<room>#<epoch> <hash>". The epoch is the number of the key. */
  keys: string[]
  /** The keys that the user refused, in the same form as `keys`. */
  refused: string[]
  /** The rooms that have a key from a known person. */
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
 * How far to trust a key. "signed": it comes from a person known in the server. "taken": it comes from a stranger, but
 * replaces no other key, or the user accepted it. "new": it comes from a stranger, and the user has to decide.
 */
export type Trust = 'signed' | 'taken' | 'new'

export type WeighedKey = RoomKey & { trust: Trust }

const markOf = (room: string, { epoch, key }: RoomKey): string => `${room}#${epoch} ${toHex(sha256(key)).slice(0, 16)}`

const union = (one: readonly string[], other: readonly string[]): string[] => [...new Set([...one, ...other])]

/**
 * Returns what this device knows about a server. A server can have several entries, since the lists of two devices may
 * have been joined.
 */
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

/** The largest size of the whole list in characters. If a server does not fit, it is not stored. */
const KEPT_MAX = 1_900_000

/** Stores people and keys of a server. If the list would get too large, it stays as it is. */
async function remember(slug: string, more: Partial<Omit<KnownServer, 'slug'>>): Promise<void> {
  await changeSealed(KNOWN, (entries) => {
    const before = serverIn(entries, slug)
    const next = joined(before, more)
    if (JSON.stringify(next) === JSON.stringify(before)) return entries
    const all = [...(readAs(listOf(Known), entries) ?? []).filter((one) => one.slug !== slug), next]
    return JSON.stringify(all).length > KEPT_MAX ? entries : all
  })
}

/** Stores people as known in a server. Room keys from them are trusted from now on. */
export const knowPeople = (slug: string, people: readonly string[]): Promise<void> =>
  remember(slug, { people: [...people] })

/** Stores keys as accepted. Call this for keys that the user created or agreed to. */
export const knowKeys = (room: string, keys: readonly RoomKey[]): Promise<void> =>
  remember(channelOf(room).slug, { keys: keys.map((one) => markOf(room, one)) })

export const refuseKeys = (room: string, keys: readonly RoomKey[]): Promise<void> =>
  remember(channelOf(room).slug, { refused: keys.map((one) => markOf(room, one)) })

let last: Promise<unknown> = Promise.resolve()

/**
 * Decides how far to trust each key. `from` is the public key of the person who sent it. Leaves out keys that the user
 * refused, unless they come from a known person.
 */
export function weighKeys(room: string, found: readonly (RoomKey & { from: string })[]): Promise<WeighedKey[]> {
  // Check one list after the other. A room's first keys are trusted, so two lists must not both count as the first.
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
  // A stranger's key is harmless only while no known person has sent a key for this room. It must also be the first
  // key, or older than the newest accepted one.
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
