// Recognises old messages that the network repeats as new ones. Both people in a conversation encrypt with the same
// key, so the text alone does not show who wrote it. But two encrypted messages are never equal, so an equal one is a
// repeat.
import { fromBase64, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { whenForgotten } from '../whose.ts'

const OWN_KEY = 'quenrix.chat.own-boxes.v1'
const KEPT = 1_000

const hashMark = (bytes: Uint8Array): string => toHex(sha256(bytes)).slice(0, 16)

/** The hash that older versions stored. It depends on how the message is written in Base64. */
const oldMarkOf = (box: string): string => hashMark(utf8(box))

/** A short hash of an encrypted message. Uses its bytes, since Base64 can be written in several ways. */
function markOf(box: string): string {
  try {
    return hashMark(fromBase64(box))
  } catch {
    return oldMarkOf(box)
  }
}

const ownBoxes = (): string[] => readAs(listOf(words), readStoredJson(OWN_KEY)) ?? []

/** Remembers an encrypted message that this device sends. `isEcho` then recognises it. */
export function keepOwnBox(box: string): void {
  const mark = markOf(box)
  const known = ownBoxes()
  if (!known.includes(mark)) writeStoredJson(OWN_KEY, [...known, mark].slice(-KEPT))
}

/** For the hash of each encrypted text: the lowest id that came with this text. That message is the original. */
const brought = new Map<string, number>()
whenForgotten(() => brought.clear())

/** Whether a message from the other person repeats one that this device has sent or read before. */
export function isEcho({ id, body }: Pick<ChatMessage, 'id' | 'body'>): boolean {
  const mark = markOf(body)
  const first = Math.min(brought.get(mark) ?? id, id)
  brought.set(mark, first)
  const own = ownBoxes()
  return first !== id || own.includes(mark) || own.includes(oldMarkOf(body))
}
