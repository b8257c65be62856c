// Sends encrypted messages to one person, a private server or a group.
import { Failure } from '#common/errors.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { isKey } from '../forms.ts'
import { keptMessage, lockText } from '../rooms.ts'
import { ownAddress, stillOwn } from '../whose.ts'
import { type SignedPost, signPost } from '../writing/signed.ts'
import { sealWithOf, sealWords } from './room-keys.ts'

type SealedRoom = Pick<ChatRoom, 'room' | 'group' | 'otherPub'>

/** Tells the user why they can't write in a room: a key is missing. */
export const missingKeyText = ({ room, group }: SealedRoom): string => {
  if (room.startsWith('dm:')) return 'Their key is not known yet: they need to have signed in somewhere once.'
  return group
    ? "This group is being sealed: it opens for writing once its maker's Varnok has made its key."
    : "You have not been handed this server's key yet: it comes when a member who has it opens Varnok."
}

async function sealText(
  to: SealedRoom,
  text: string,
): Promise<Pick<SignedPost, 'sealFor' | 'sealWith'> & { body: string }> {
  const { room, otherPub } = to
  if (room.startsWith('dm:')) {
    if (!isKey(otherPub)) throw new Failure('refused', missingKeyText(to))
    return { body: await lockText(text, otherPub, room), sealFor: otherPub }
  }
  const body = await sealWords(room, text)
  if (body === null) throw new Failure('refused', missingKeyText(to))
  const sealWith = await sealWithOf(room)
  return { body, ...(sealWith && { sealWith }) }
}

interface SendOptions {
  /** The name of a file that was stored with `uploadChatFile`. */
  file?: string
  /** If the answer was lost, pass the same object again. The message then appears only once. */
  attempt?: object
}

/** Encrypts and sends a message. Returns it as the reader stored it. */
export async function sendSealed(
  to: SealedRoom,
  text: string,
  { file, attempt = {} }: SendOptions = {},
): Promise<ChatMessage> {
  const address = await ownAddress()
  return sendSameRecord(attempt, [to.room, text, file], async () => {
    const { body, ...copies } = await sealText(to, text)
    await stillOwn(address)
    const send = await signPost({
      path: `/chat/${encodeURIComponent(to.room)}`,
      obj: { p: 'morvik-chat', room: to.room, body, enc: '1', anon: '' },
      ...(file && { extra: { file } }),
      ...copies,
    })
    return async () => keptMessage(to.room, await send())
  })
}
