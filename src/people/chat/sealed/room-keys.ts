// The keys of sealed servers and groups: one for each epoch, handed to every member in an envelope that only they can open. The device
// only ever stores the envelopes.
import { fromBase64, toBase64, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { count, listOf, readAs, record, words } from '#common/shape.ts'
import type { Json } from '../ask.ts'
import { isKey } from '../forms.ts'
import { keptAnswerFor } from '../kept/pages.ts'
import { readChat } from '../reading.ts'
import { whenForgotten } from '../whose.ts'
import { hmac, sealUnder } from './boxes.ts'
import { knowKeys, refuseKeys, type Trust, type WeighedKey, weighKeys } from './known-keys.ts'

/** How often to ask for a newer key before sealing: when a member is removed, the others get one. */
const FRESH_MS = 60_000

interface KeyRing {
  /** By epoch. */
  readonly keys: Map<number, WeighedKey>
  /** The searches for a key, by source and epoch. A source that has answered is not asked again. */
  readonly looked: Map<string, Promise<void>>
  /** The reads under way, by source. Each brings the keys of all epochs, so messages from a hundred epochs cause only one question. */
  readonly reading: Map<number, Promise<void>>
  readAt: number
}

const rings = new Map<string, KeyRing>()
whenForgotten(() => rings.clear())

function ringOf(room: string): KeyRing {
  const known = rings.get(room) ?? {
    keys: new Map(),
    looked: new Map(),
    reading: new Map(),
    readAt: Number.NEGATIVE_INFINITY,
  }
  rings.set(room, known)
  return known
}

/** Drops a room's keys: the next use reads them again. */
export const forgetKeys = (room: string): void => void rings.delete(room)

const Envelopes = listOf(record({ epoch: count, box: words, from_pub: words }))

const RANK: Record<Trust, number> = { signed: 2, taken: 1, new: 0 }

async function hold(room: string, { keys }: KeyRing, answer: Json): Promise<void> {
  const envelopes = readAs(Envelopes, answer.keys) ?? []
  const opened = envelopes.map(async ({ epoch, box, from_pub: from }) => {
    if (keys.get(epoch)?.trust === 'signed' || !isKey(from)) return []
    try {
      const key = fromBase64(await window.quenrix.wallet.dmUnlock(box, from, `${room}#${epoch}`))
      return key.length === 32 ? [{ epoch, key, from }] : []
    } catch {
      // The envelope is for somebody else, or is not an envelope at all.
      return []
    }
  })
  for (const one of await weighKeys(room, (await Promise.all(opened)).flat())) {
    const before = keys.get(one.epoch)
    if (!before || RANK[one.trust] > RANK[before.trust]) keys.set(one.epoch, one)
  }
}

const pathOf = (room: string) => `/varnok/keys/${encodeURIComponent(room)}`

async function fromNetwork(room: string): Promise<void> {
  const ring = ringOf(room)
  // Read the stored envelopes first, so that a key that comes now can't simply replace one that this device was handed earlier.
  if (ring.keys.size === 0) await fromDevice(room)
  const answer = await readChat(pathOf(room))
  if (answer.kept === undefined) ring.readAt = now()
  await hold(room, ring, answer)
}

async function fromDevice(room: string): Promise<void> {
  const ring = ringOf(room)
  const kept = await keptAnswerFor(pathOf(room)).catch(() => null)
  if (kept) await hold(room, ring, kept)
}

const SOURCES = [fromDevice, fromNetwork] as const

/** The key with which a message of that epoch was sealed; null when this wallet was not handed it. */
export async function keyOfEpoch(room: string, epoch: number): Promise<WeighedKey | null> {
  const { keys, looked, reading } = ringOf(room)
  for (const [place, look] of SOURCES.entries()) {
    if (keys.has(epoch)) break
    const name = `${place} ${epoch}`
    const read = () => {
      const run = reading.get(place) ?? look(room).finally(() => reading.delete(place))
      reading.set(place, run)
      return run
    }
    const looking =
      looked.get(name) ??
      read().catch(() => {
        // If this place did not answer, look there again at the next use.
        looked.delete(name)
      })
    looked.set(name, looking)
    await looking
  }
  return keys.get(epoch) ?? null
}

/** Newest first. */
const inOrder = ({ keys }: KeyRing): WeighedKey[] => [...keys.values()].sort((a, b) => b.epoch - a.epoch)

/** Keys that would replace the one used for writing, although nobody known there vouches for them. */
function askedAbout(ring: KeyRing): WeighedKey[] {
  const keys = inOrder(ring)
  const own = keys.findIndex(({ trust }) => trust !== 'new')
  return own < 0 ? keys : keys.slice(0, own)
}

/** Whether this wallet holds a key of the room. */
export async function holdsKey(room: string): Promise<boolean> {
  for (const look of SOURCES) if (ringOf(room).keys.size === 0) await look(room).catch(() => {})
  return ringOf(room).keys.size > 0
}

/** Asks the network for the room's keys, and returns all that this wallet holds, newest first. */
export async function heldKeys(room: string): Promise<WeighedKey[]> {
  await fromNetwork(room).catch(() => {})
  return inOrder(ringOf(room))
}

/**
 * How far the key for writing can be trusted: somebody known in the room sealed it, nobody known did, or the user still has to decide on a
 * new key that nobody known sealed.
 */
export type KeyStanding = 'signed' | 'unsigned' | 'asked'

/** null when no key is held. */
export function keyStanding(room: string): KeyStanding | null {
  const [newest] = inOrder(ringOf(room))
  return newest ? STANDINGS[newest.trust] : null
}

const STANDINGS: Record<Trust, KeyStanding> = { signed: 'signed', taken: 'unsigned', new: 'asked' }

/** Carries out the user's decision on new keys: from now on they are used for writing, or they are never used at all. */
export async function settleNewKeys(room: string, isWanted: boolean): Promise<void> {
  const ring = ringOf(room)
  const asked = askedAbout(ring)
  await (isWanted ? knowKeys : refuseKeys)(room, asked)
  for (const one of asked) {
    if (isWanted) ring.keys.set(one.epoch, { ...one, trust: 'taken' })
    else ring.keys.delete(one.epoch)
  }
}

/** The key for sealing new messages; null if this wallet has none. Throws while the user still has to decide on a new key. */
async function sealingKey(room: string): Promise<WeighedKey | null> {
  // Without an answer, use the keys at hand.
  if (now() - ringOf(room).readAt > FRESH_MS) await fromNetwork(room).catch(() => {})
  if (!(await holdsKey(room))) return null
  const ring = ringOf(room)
  if (askedAbout(ring).length > 0)
    throw new Failure('refused', 'A new key came for this room. Choose first whether you want to use it.')
  return inOrder(ring)[0] ?? null
}

/** The text as a sealed message for the room; null when this wallet holds no key of it. */
export async function sealWords(room: string, text: string): Promise<string | null> {
  const newest = await sealingKey(room)
  return newest && `g1.${newest.epoch}.${await sealUnder(newest.key, text)}`
}

/** The id and key under which the room's members keep sealed copies of whole records. */
export interface SealWith {
  /** 40 hex digits. */
  id: string
  /** 32 bytes in Base64. */
  key: string
}

export async function sealWithOf(room: string): Promise<SealWith | null> {
  const newest = await sealingKey(room)
  if (!newest) return null
  const { epoch, key } = newest
  const id = toHex(await hmac(key, `varnok room ${room}#${epoch}`)).slice(0, 40)
  return { id, key: toBase64(await hmac(key, 'varnok box')) }
}
