// The network hands out the keys of sealed rooms, and could hand out one of its own to read along. So this device remembers who is
// in a server and which keys it took there: a key that none of these people sealed counts only where none was known before, and
// one that would take the place of another is asked about.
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
  /** Those that the user does not want. */
  refused: string[]
  /** Rooms in which somebody known sealed a key. */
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
 * `signed`: sealed by somebody who is known there. `taken`: by nobody known, but none was known before it, or the user took it.
 * `new`: by nobody known, and the room has another one.
 */
export type Trust = 'signed' | 'taken' | 'new'

export type WeighedKey = RoomKey & { trust: Trust }

const markOf = (room: string, { epoch, key }: RoomKey): string => `${room}#${epoch} ${toHex(sha256(key)).slice(0, 16)}`

const union = (one: readonly string[], other: readonly string[]): string[] => [...new Set([...one, ...other])]

/** Two devices may each have known a part. */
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

/** The wallet seals some two million letters at once. A server that is too large for that pushes no other one out. */
const KEPT_MAX = 1_900_000

/** Remembers people and keys of a server. Without room for them the next start begins as the first did. */
async function remember(slug: string, more: Partial<Omit<KnownServer, 'slug'>>): Promise<void> {
  await changeSealed(KNOWN, (entries) => {
    const before = serverIn(entries, slug)
    const next = joined(before, more)
    if (JSON.stringify(next) === JSON.stringify(before)) return entries
    const all = [...(readAs(listOf(Known), entries) ?? []).filter((one) => one.slug !== slug), next]
    return JSON.stringify(all).length > KEPT_MAX ? entries : all
  })
}

/** Somebody whom the user let in, or hands keys as the user does. */
export const knowPeople = (slug: string, people: readonly string[]): Promise<void> =>
  remember(slug, { people: [...people] })

/** A key that the user made, or agreed to. */
export const knowKeys = (room: string, keys: readonly RoomKey[]): Promise<void> =>
  remember(channelOf(room).slug, { keys: keys.map((one) => markOf(room, one)) })

export const refuseKeys = (room: string, keys: readonly RoomKey[]): Promise<void> =>
  remember(channelOf(room).slug, { refused: keys.map((one) => markOf(room, one)) })

let last: Promise<unknown> = Promise.resolve()

/** How far each key is to be believed. `from`: who sealed its envelope. What the user refused is left out. */
export function weighKeys(room: string, found: readonly (RoomKey & { from: string })[]): Promise<WeighedKey[]> {
  // One after the other: of two first ones only one is the first.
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
  // Where nobody ever vouched, an older key opens older words and takes no place.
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
