// The keys of sealed servers and groups. A room may get newer keys, for example from the chat site on chain; each key
// has a number, its epoch. Members get copies that only they can open, and only these copies are stored on the device.
import { type Bytes, fromBase64, toBase64, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { count, listOf, readAs, record, words } from '#common/shape.ts'
import type { Json } from '../ask.ts'
import { isKey } from '../forms.ts'
import { keptAnswerFor } from '../kept/pages.ts'
import { readChat } from '../reading.ts'
import { whenForgotten } from '../whose.ts'
import { hmac, sealUnder } from './boxes.ts'

/**
 * How old the known keys may be when a message is encrypted. Older ones are read again first, since the room may have a
 * newer key.
 */
const FRESH_MS = 60_000

export interface RoomKey {
  epoch: number
  /** 32 bytes. */
  key: Bytes
}

interface KeyRing {
  /** The room's keys, by epoch. */
  readonly keys: Map<number, RoomKey>
  /**
   * The searches for a key, by source (this device or the network) and epoch. Each source is asked once for an epoch,
   * unless that fails.
   */
  readonly looked: Map<string, Promise<void>>
  /**
   * The requests that are running, by source. Each one returns the keys of all epochs, so that one request is enough
   * for many messages.
   */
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

/** Forgets a room's keys, so that they are read again. */
export const forgetKeys = (room: string): void => void rings.delete(room)

const Envelopes = listOf(record({ epoch: count, box: words, from_pub: words }))

async function hold(room: string, { keys }: KeyRing, answer: Json): Promise<void> {
  const envelopes = readAs(Envelopes, answer.keys) ?? []
  const opened = envelopes.map(async ({ epoch, box, from_pub: from }) => {
    if (keys.has(epoch) || !isKey(from)) return
    try {
      const key = fromBase64(await window.quenrix.wallet.dmUnlock(box, from, `${room}#${epoch}`))
      if (key.length === 32 && !keys.has(epoch)) keys.set(epoch, { epoch, key })
    } catch {
      // This copy of the key is for another person, or is not valid.
    }
  })
  await Promise.all(opened)
}

const pathOf = (room: string) => `/varnok/keys/${encodeURIComponent(room)}`

async function fromNetwork(room: string): Promise<void> {
  const ring = ringOf(room)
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

/** Returns the key for messages of this epoch; null if this wallet does not have it, or could not read it. */
export async function keyOfEpoch(room: string, epoch: number): Promise<Bytes | null> {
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
        // This source failed. Ask it again the next time.
        looked.delete(name)
      })
    looked.set(name, looking)
    await looking
  }
  return keys.get(epoch)?.key ?? null
}

/** The room's keys, the newest first. */
const inOrder = ({ keys }: KeyRing): RoomKey[] => [...keys.values()].sort((a, b) => b.epoch - a.epoch)

/** Whether this wallet holds a key of the room. Also false if the keys could not be read. */
export async function holdsKey(room: string): Promise<boolean> {
  for (const look of SOURCES) if (ringOf(room).keys.size === 0) await look(room).catch(() => {})
  return ringOf(room).keys.size > 0
}

/** Asks the network for the room's keys. Returns all keys that this wallet has, the newest first. */
export async function heldKeys(room: string): Promise<RoomKey[]> {
  await fromNetwork(room).catch(() => {})
  return inOrder(ringOf(room))
}

/** Returns the key for new messages; null if this wallet has none. */
async function sealingKey(room: string): Promise<RoomKey | null> {
  // If the network does not answer, use the keys that are already here.
  if (now() - ringOf(room).readAt > FRESH_MS) await fromNetwork(room).catch(() => {})
  return (await holdsKey(room)) ? (inOrder(ringOf(room))[0] ?? null) : null
}

/** Encrypts a text for the room; null if this wallet has no key. */
export async function sealWords(room: string, text: string): Promise<string | null> {
  const newest = await sealingKey(room)
  return newest && `g1.${newest.epoch}.${await sealUnder(newest.key, text)}`
}

/** The key with which members encrypt copies of whole records, and the id under which these copies are stored. */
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
