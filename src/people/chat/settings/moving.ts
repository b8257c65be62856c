// Replaces the user's older messages in a room with encrypted copies.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { listOf, readAs } from '#common/shape.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { jsonPost } from '#reader/answer.ts'
import { askChat } from '../ask.ts'
import { isChannelRoom, isDirectRoom, isKey, messagesPath } from '../forms.ts'
import { PAGE_MESSAGES } from '../rooms.ts'
import type { SealWith } from '../sealed/room-keys.ts'
import { Message } from '../shapes.ts'
import { stillOwn, whenForgotten } from '../whose.ts'
import { isSealWith, sealedCopy } from '../writing/signed.ts'

const PAGES_MAX = 34
const BATCH = 50

/**
 * The key for the copies: the other person's key in a direct conversation, or the result of `sealWithOf` for a server
 * or group.
 */
type MoveHow = { sealFor: string } | { sealWith: SealWith }

interface Moved {
  moved: number
  left: number
  /** Set if the room's messages have already been moved, or are being moved now. */
  done?: true
}

const isMovable = (message: ChatMessage, own: string): boolean =>
  message.from === own &&
  !message.moved &&
  !message.anon &&
  /^[0-9a-f]{32}$/.test(message.mid) &&
  (message.body.trim() !== '' || message.file !== undefined)

async function ownMessages(room: string, own: string): Promise<ChatMessage[]> {
  const chosen: ChatMessage[] = []
  let before = Number.POSITIVE_INFINITY
  for (let pages = 0; pages < PAGES_MAX; pages++) {
    const query = Number.isFinite(before) ? `?before=${before}` : ''
    const { messages } = await askChat(`/api${messagesPath(room, query)}`)
    const page = Array.isArray(messages) ? messages : []
    chosen.push(...(readAs(listOf(Message), page) ?? []).filter((message) => isMovable(message, own)))
    const oldest = Math.min(...page.map((message) => Number(pick(message, 'id'))))
    if (page.length < PAGE_MESSAGES || !(oldest < before)) break
    before = oldest
  }
  return chosen.sort((a, b) => a.ts - b.ts || a.id - b.id)
}

async function signCopy(room: string, how: MoveHow, { mid, body, enc, ts, file }: ChatMessage): Promise<object> {
  const record = await window.quenrix.wallet.signRecord({
    p: 'morvik-chat',
    room,
    body,
    enc: enc ? '1' : '',
    t: ts || unixNow(),
    was: mid,
    ...(file && { att: file.ref }),
  })
  const text = JSON.stringify(record)
  if ('sealWith' in how) return { mid, ...(await sealedCopy(how.sealWith, text)) }
  return { mid, ...(await window.quenrix.wallet.varnokSeal(text, how.sealFor, room)) }
}

/**
 * Moves the user's own messages in the room's newest 34 pages. If this fails, some of them may already have been moved.
 */
export async function moveOld(room: string, how: MoveHow): Promise<Moved> {
  const { address } = await window.quenrix.wallet.identityAddress()
  const chosen = await ownMessages(room, address)
  let moved = 0
  for (let at = 0; at < chosen.length; at += BATCH) {
    const boxes: object[] = []
    for (const message of chosen.slice(at, at + BATCH)) {
      await stillOwn(address)
      boxes.push(await signCopy(room, how, message))
    }
    await stillOwn(address)
    const answer = await askChat('/api/varnok/moved', jsonPost({ room, boxes }))
    moved += Number(answer.moved) || 0
  }
  return { moved, left: chosen.length - moved }
}

/**
 * The rooms whose messages were moved or are being moved now. Forgotten when the wallet is locked, or another identity
 * becomes active.
 */
const movingRooms = new Set<string>()
whenForgotten(() => movingRooms.clear())

/**
 * Moves a room's messages for the chat's own site. A second call for the same room does nothing, unless the first one
 * failed.
 */
export async function moveRoomOnce(room: unknown, how: { sealFor?: unknown; sealWith?: unknown }): Promise<Moved> {
  const { sealFor, sealWith } = how
  const toOne = isDirectRoom(room) && isKey(sealFor) && Boolean(window.quenrix.wallet.varnokSeal)
  if (!toOne && !(isChannelRoom(room) && isSealWith(sealWith)))
    throw new Failure('invalid', "Only a sealed room's own messages are moved, and only sealed.")
  if (movingRooms.has(room)) return { moved: 0, left: 0, done: true }
  movingRooms.add(room)
  try {
    return await moveOld(room, toOne ? { sealFor } : { sealWith: sealWith as SealWith })
  } catch (error) {
    movingRooms.delete(room)
    throw error
  }
}
