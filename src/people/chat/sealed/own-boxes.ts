// Both people of a direct room seal with one key, so a box does not say who wrote it. Two boxes are never equal by chance: one
// that was sent from here, or came before, is nothing that the other one says now.
import { fromBase64, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { whenForgotten } from '../whose.ts'

const OWN_KEY = 'quenrix.chat.own-boxes.v1'
const KEPT = 1_000

const hashMark = (bytes: Uint8Array): string => toHex(sha256(bytes)).slice(0, 16)

/** Older lists know a box by the way it was written. */
const oldMarkOf = (box: string): string => hashMark(utf8(box))

/** By what is in it: the same box can be written in many ways. */
function markOf(box: string): string {
  try {
    return hashMark(fromBase64(box))
  } catch {
    return oldMarkOf(box)
  }
}

const ownBoxes = (): string[] => readAs(listOf(words), readStoredJson(OWN_KEY)) ?? []

/** To be called with what leaves this device. */
export function keepOwnBox(box: string): void {
  const mark = markOf(box)
  const known = ownBoxes()
  if (!known.includes(mark)) writeStoredJson(OWN_KEY, [...known, mark].slice(-KEPT))
}

/** Box → the message that brought it first. */
const brought = new Map<string, number>()
whenForgotten(() => brought.clear())

/** Whether a message of the other one holds a box of this device, or one that another message brought before. */
export function isEcho({ id, body }: Pick<ChatMessage, 'id' | 'body'>): boolean {
  const mark = markOf(body)
  const first = brought.get(mark) ?? id
  brought.set(mark, first)
  const own = ownBoxes()
  return first !== id || own.includes(mark) || own.includes(oldMarkOf(body))
}
