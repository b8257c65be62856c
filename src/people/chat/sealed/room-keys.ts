// The keys of sealed servers and groups: one for each epoch, handed to every member in an envelope that only they can open. They
// are never stored opened.
import { type Bytes, fromBase64, toBase64, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { count, listOf, readAs, record, words } from '#common/shape.ts'
import type { Json } from '../ask.ts'
import { isKey } from '../forms.ts'
import { keptAnswerFor } from '../kept/pages.ts'
import { readChat } from '../reading.ts'
import { whenForgotten } from '../whose.ts'
import { hmac, sealUnder } from './boxes.ts'

/** Somebody may have been put out: before sealing the network is asked for a newer key, but not at every word. */
const FRESH_MS = 60_000

interface KeyRing {
  /** Epoch → 32 bytes. */
  readonly keys: Map<number, Bytes>
  /** Where a key was looked for, by source and epoch: each place is asked once. */
  readonly looked: Map<string, Promise<void>>
  /** What is being read, by source. It answers for every epoch: messages that name a hundred of them cause one question. */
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

async function hold(room: string, { keys }: KeyRing, answer: Json): Promise<void> {
  const envelopes = readAs(Envelopes, answer.keys) ?? []
  await Promise.all(
    envelopes.map(async ({ epoch, box, from_pub }) => {
      if (keys.has(epoch) || !isKey(from_pub)) return
      try {
        const key = fromBase64(await window.quenrix.wallet.dmUnlock(box, from_pub, `${room}#${epoch}`))
        if (key.length === 32) keys.set(epoch, key)
      } catch {
        // An envelope for somebody else, or none at all.
      }
    }),
  )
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
  if (kept && Array.isArray(kept.keys) && kept.keys.length > 0) await hold(room, ring, kept)
  else await fromNetwork(room)
}

const SOURCES = [fromDevice, fromNetwork] as const

/** The key with which a message of that epoch was sealed; null when this wallet was not handed it. */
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
        // Without an answer it is looked for again at the next use.
        looked.delete(name)
      })
    looked.set(name, looking)
    await looking
  }
  return keys.get(epoch) ?? null
}

const newestOf = ({ keys }: KeyRing): { epoch: number; key: Bytes } | null => {
  const epoch = Math.max(...keys.keys())
  const key = keys.get(epoch)
  return key ? { epoch, key } : null
}

/** Whether this wallet holds a key of the room. */
export async function holdsKey(room: string): Promise<boolean> {
  for (const look of SOURCES) if (ringOf(room).keys.size === 0) await look(room).catch(() => {})
  return ringOf(room).keys.size > 0
}

/** All keys of the room that the network has for this wallet, by epoch. */
export async function heldKeys(room: string): Promise<Map<number, Bytes>> {
  await fromNetwork(room).catch(() => {})
  return new Map(ringOf(room).keys)
}

/** What new words are sealed with. */
async function sealingKey(room: string) {
  // Without an answer the keys at hand serve.
  if (now() - ringOf(room).readAt > FRESH_MS) await fromNetwork(room).catch(() => {})
  return (await holdsKey(room)) ? newestOf(ringOf(room)) : null
}

/** The text as a sealed message for the room; null when this wallet holds no key of it. */
export async function sealWords(room: string, text: string): Promise<string | null> {
  const newest = await sealingKey(room)
  return newest && `g1.${newest.epoch}.${await sealUnder(newest.key, text)}`
}

/** Under which id and key the room's people keep sealed copies of whole records. */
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
