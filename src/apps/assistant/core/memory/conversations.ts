// The conversations on this device, the newest first.
import { utf8 } from '#common/bytes.ts'
import { listOf, readAs } from '#common/shape.ts'
import { Convo } from '../conversation.ts'
import { readKept, writeKept } from './kept.ts'

const CHATS_KEPT = 60
/**
 * The most bytes of conversations to save. Sealed, they become 2 million characters. The browser has room for about
 * five million, and the wallet needs some of it, to note payments that are under way.
 */
const ROOM = 1_499_000

export const loadChats = async (address: string): Promise<Convo[]> =>
  readAs(listOf(Convo), await readKept('chats', address)) ?? []

/** The newest 60 conversations, without those for which there is no room left. */
export function fitting(convos: readonly Convo[], room = ROOM): Convo[] {
  let left = room
  return [...convos]
    .sort((a, b) => b.t - a.t)
    .slice(0, CHATS_KEPT)
    .filter((convo) => {
      const size = utf8(JSON.stringify(convo)).length + 1
      if (size > left) return false
      left -= size
      return true
    })
}

export const saveChats = (address: string, convos: readonly Convo[]): Promise<void> =>
  writeKept('chats', address, fitting(convos))
