// Gives the key of a sealed room to its members. Whoever seals a room creates the key; members who have it pass it on
// to new ones.
import { handKeys } from '#chain/seals/rooms.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { mapLimited } from '#common/map-limited.ts'
import { randomBytes } from '#common/random.ts'
import { count, either, flag, listOf, maybe, or, readAs, record, words } from '#common/shape.ts'
import { channelOf, isKey } from '../forms.ts'
import { readChat, readFresh } from '../reading.ts'
import { postSigned } from '../writing/signed.ts'
import { forgetKeys, heldKeys, type RoomKey } from './room-keys.ts'

/** How many envelopes fit into one record. Each envelope holds the key for one person. */
const RECORD_ENVELOPES = 80
/** How many keys of a room a new member gets, the newest first. */
const KEYS_HANDED_MAX = 5
const MISSING_MAX = 100
const AT_ONCE = 5

interface KeyHolder {
  addr: string
  pub: string
}

const Holder = record({ addr: words, pub: words })

/** Gives one key of a room to these people, and returns how many got it. */
async function handRoomKey(room: string, { epoch, key }: RoomKey, people: readonly KeyHolder[]): Promise<number> {
  const { slug, channel } = channelOf(room)
  let handed = 0
  while (handed < people.length) {
    const some = people.slice(handed, handed + RECORD_ENVELOPES)
    const { e, envelopes } = await handKeys(some, room, epoch, key)
    const obj = { p: 'varnok-keys', slug, channel, epoch: String(epoch), e, envelopes: JSON.stringify(envelopes) }
    await postSigned({ path: '/varnok/keys', obj })
    handed += envelopes.length
  }
  return handed
}

async function keyOfPerson(address: string): Promise<KeyHolder | null> {
  const holder = readAs(Holder, await readChat(`/varnok/pubkey/${encodeURIComponent(address)}`))
  return holder && isKey(holder.pub) ? holder : null
}

/** Some lists have people, others only their addresses. */
const Members = listOf(either(record({ addr: words }), words))

/** Returns the addresses of a server's other members. If one of the requests fails, some members are missing. */
async function othersIn(slug: string, me: string): Promise<string[]> {
  const path = `/boards/${encodeURIComponent(slug)}`
  const nothing = () => ({})
  const [roles, members] = await Promise.all([
    readFresh(`${path}/roles`).catch(nothing),
    readFresh(`${path}/members`).catch(nothing),
  ])
  const lists = [[pick(roles, 'owner')], pick(roles, 'mods'), pick(members, 'members')]
  const found = lists.flatMap((list) => readAs(Members, list) ?? [])
  const addresses = new Set(found.map((one) => (typeof one === 'string' ? one : one.addr)))
  addresses.delete(me)
  return [...addresses]
}

const Channels = listOf(record({ room: words, epoch: or(count, 0), encrypted: maybe(flag) }))

interface Sealing {
  /** How many channels were sealed just now. */
  sealed: number
  /** How many people got the keys. */
  handed: number
  /** How many members did not get the keys, because the network did not name their public key. */
  waiting: number
}

/**
 * Creates a key for each of a server's channels that has none, and gives it to the members. `me` is the user's address.
 */
export async function sealServer(slug: string, me: string): Promise<Sealing> {
  const own = await keyOfPerson(me)
  if (!own)
    throw new Failure(
      'refused',
      "The network does not know this wallet's key yet, so nothing was sealed. Open Varnok once, then seal it.",
    )
  const { channels } = await readFresh(`/boards/${encodeURIComponent(slug)}/channels`)
  const open = (readAs(Channels, channels) ?? []).filter(({ room, encrypted }) => room.startsWith('b:') && !encrypted)
  if (open.length === 0) return { sealed: 0, handed: 0, waiting: 0 }

  const found = await mapLimited(await othersIn(slug, me), AT_ONCE, (address) => keyOfPerson(address).catch(() => null))
  const people = new Map([[own.addr, own]])
  for (const holder of found) if (holder) people.set(holder.addr, holder)

  let handed = 0
  for (const { room, epoch } of open) {
    const made = { epoch: epoch + 1, key: randomBytes(32) }
    handed = Math.max(handed, await handRoomKey(room, made, [...people.values()]))
    forgetKeys(room)
  }
  return { sealed: open.length, handed, waiting: found.filter((holder) => holder === null).length }
}

const Missing = record({ epoch: count, missing: listOf(Holder) })

/**
 * Gives the newest keys of a room to members who don't have them. Returns how many keys were given, or -1 if this
 * wallet has none.
 */
export async function handMissing(room: string): Promise<number> {
  const held = (await heldKeys(room)).slice(0, KEYS_HANDED_MAX)
  if (held.length === 0) return -1
  let handed = 0
  for (const [place, { epoch, key }] of held.entries()) {
    const asked = place === 0 ? room : `${room}#${epoch}`
    const answer = await readFresh(`/varnok/keys/missing/${encodeURIComponent(asked)}`).catch((error) => {
      // Members need the newest key. Older keys only open older messages, so a failure does not matter.
      if (place === 0) throw error
      return null
    })
    const lacking = readAs(Missing, answer)
    if (lacking?.epoch !== epoch) continue
    const people = lacking.missing.filter(({ pub }) => isKey(pub)).slice(0, MISSING_MAX)
    handed += await handRoomKey(room, { epoch, key }, people)
  }
  return handed
}
