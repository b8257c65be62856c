// Seals of the chat: direct messages, and keys of sealed rooms.
import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import { toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import { isCompressedKey, openText, type SealingWallet, type SealKey, sealText, tagOf } from './seal.ts'

/** "b:<board>#<epoch>" or "b:<board>/<channel>#<epoch>" */
const ROOM_KEY = /^b:[\w-]{1,32}(\/[\w-]{1,40})?#\d{1,6}$/
const CONVERSATION_LENGTH = 120
/** Bytes: a letter with an accent has two, an emoji at least three. */
const DM_MAX = 1_200
const TOO_LONG = 'that message is too long to send encrypted: it holds up to 1,200 letters, fewer with accents or emoji'

const notAConversation = () => new Failure('invalid', 'that is not a conversation')

function checkedKey(pub: string): string {
  if (!isCompressedKey(pub)) throw new Failure('invalid', 'there is no key to lock this message to')
  return pub
}

function dmKey(pub: string, conversation: string): SealKey {
  const counterparty = checkedKey(pub)
  const known = conversation.startsWith('dm:') || ROOM_KEY.test(conversation)
  if (!known || conversation.length > CONVERSATION_LENGTH) throw notAConversation()
  return { protocolID: [2, 'morvik dm'], keyID: conversation, counterparty }
}

function directKey(name: string, pub: string, room: string): SealKey {
  const counterparty = checkedKey(pub)
  if (!room.startsWith('dm:') || room.length > CONVERSATION_LENGTH) throw notAConversation()
  return { protocolID: [2, name], keyID: room, counterparty }
}

/** Seals a direct message, or the key of a sealed room, for the owner of `pub`. */
export const lockDm = async (wallet: SealingWallet, text: string, pub: string, conversation: string): Promise<string> =>
  sealText(wallet, dmKey(pub, conversation), text, DM_MAX, TOO_LONG)

export const unlockDm = async (wallet: SealingWallet, box: string, pub: string, conversation: string) =>
  openText(wallet, dmKey(pub, conversation), box)

/**
 * An id for a direct room that only its two people can work out. By this id, each can find what the other has sealed.
 */
export const sealedRoomId = async (wallet: SealingWallet, pub: string, room: string): Promise<string> =>
  tagOf(wallet, directKey('varnok room', pub, room), 'varnok room')

/** Seals a text of up to 60,000 bytes for a direct room. */
export const sealForRoom = async (wallet: SealingWallet, text: string, pub: string, room: string): Promise<string> =>
  sealText(wallet, directKey('varnok sealed', pub, room), text, 60_000, 'that is too long to seal')

export const openSealedRoom = async (wallet: SealingWallet, box: string, pub: string, room: string): Promise<string> =>
  openText(wallet, directKey('varnok sealed', pub, room), box)

function checkedRoomKey(roomKey: string): string {
  if (!ROOM_KEY.test(roomKey)) throw new Failure('invalid', "that is not a sealed room's key")
  return roomKey
}

/** The tag of a member's envelope with a room's key. Members can find their own envelope by it. */
export const keyTag = async (wallet: SealingWallet, pub: string, roomKey: string): Promise<string> =>
  tagOf(wallet, dmKey(pub, checkedRoomKey(roomKey)), 'varnok key')

interface RoomKeyHanding {
  /** The public key that sealed the envelopes. */
  e: string
  envelopes: { to: string; box: string; tag: string }[]
}

/** Seals a room's key of 32 bytes for its members, in an envelope for each. A new random key seals them. */
export async function handKeys(
  members: readonly { addr: string; pub: string }[],
  room: string,
  epoch: number,
  key: Uint8Array,
): Promise<RoomKeyHanding> {
  const number = Math.floor(epoch)
  const roomKey = checkedRoomKey(number >= 1 ? `${room}#${number}` : '')
  if (key.length !== 32) throw new Failure('invalid', "a room's key is 32 bytes")
  if (members.length === 0) throw new Failure('invalid', 'nobody to hand it to')
  for (const { pub } of members) dmKey(pub, roomKey)

  const sender = new PrivateKey([...randomBytes(32)])
  const wallet = new ProtoWallet(sender)
  const envelopes = members.map(async ({ addr, pub }) => ({
    to: addr,
    box: await lockDm(wallet, toBase64(key), pub, roomKey),
    tag: await keyTag(wallet, pub, roomKey),
  }))
  return { e: sender.toPublicKey().toString(), envelopes: await Promise.all(envelopes) }
}
