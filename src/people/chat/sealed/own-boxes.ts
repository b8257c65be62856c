// Both people in a direct room seal with the same key, so a box does not show who wrote it. But two boxes are never equal by chance. So a
// box that was sent from here, or that came in an earlier message, is not something that the other person says now.
import { fromBase64, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { whenForgotten } from '../whose.ts'

const OWN_KEY = 'quenrix.chat.own-boxes.v1'
const KEPT = 1_000

const hashMark = (bytes: Uint8Array): string => toHex(sha256(bytes)).slice(0, 16)

/** The mark of a box as older versions made it: from its text, which can differ for the same bytes. */
const oldMarkOf = (box: string): string => hashMark(utf8(box))

/** A short hash of the box's bytes, since the same box can be written in many ways. */
function markOf(box: string): string {
  try {
    return hashMark(fromBase64(box))
  } catch {
    return oldMarkOf(box)
  }
}

const ownBoxes = (): string[] => readAs(listOf(words), readStoredJson(OWN_KEY)) ?? []

/** Remembers a box, so that `isEcho` recognises it. Call this with every box that leaves this device. */
export function keepOwnBox(box: string): void {
  const mark = markOf(box)
  const known = ownBoxes()
  if (!known.includes(mark)) writeStoredJson(OWN_KEY, [...known, mark].slice(-KEPT))
}

/** Mark of a box → id of the message that brought it first. */
const brought = new Map<string, number>()
whenForgotten(() => brought.clear())

/** Whether a message from the other person only repeats a box that this device sent, or that an earlier message brought. */
export function isEcho({ id, body }: Pick<ChatMessage, 'id' | 'body'>): boolean {
  const mark = markOf(body)
  const first = brought.get(mark) ?? id
  brought.set(mark, first)
  const own = ownBoxes()
  return first !== id || own.includes(mark) || own.includes(oldMarkOf(body))
}
