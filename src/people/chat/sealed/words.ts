// Returns the readable text of chat messages, and decrypts them if necessary.
import { within } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { quoted } from '#common/texts/quoted.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { readOrder } from '../../market/reading.ts'
import { isKey } from '../forms.ts'
import { openUnder } from './boxes.ts'
import { keyOfEpoch } from './room-keys.ts'

/** Messages that begin with this text carry a file. The first line describes the file, and the rest is the message. */
const FILE_NOTICE = '\u2063morvik-file:'

type Wordy = Pick<ChatMessage, 'room' | 'body' | 'enc' | 'file' | 'img'> & Partial<Pick<ChatMessage, 'from' | 'pub'>>

/**
 * A warning for unencrypted messages in a direct conversation. The apps encrypt everything there, so such a message may
 * be from somebody else.
 */
const NOT_SEALED = 'Not sealed, so it may not be from them: '

async function opened({ room, body, pub }: Wordy, otherPub?: string | null): Promise<string | null> {
  if (room.startsWith('dm:')) {
    const key = otherPub || pub
    return isKey(key) ? window.quenrix.wallet.dmUnlock(body, key, room) : null
  }
  const [kind, epoch, iv, sealed] = body.split('.')
  if (kind !== 'g1' || !iv || !sealed) return null
  const key = await keyOfEpoch(room, Number(epoch))
  return key && openUnder(key, iv, sealed)
}

function fileWords(mime: unknown, name: unknown): string {
  const [kind] = String(mime ?? '').split('/')
  const known = { image: 'a picture', video: 'a video', audio: 'a sound' }[kind ?? '']
  return `📎 ${known ?? (name ? String(name) : 'a file')}`
}

/**
 * Returns the text of a message; null if this wallet can't open it. `otherPub` is the other person's key in a direct
 * conversation.
 */
export async function wordsOf(message: Wordy, otherPub?: string | null): Promise<string | null> {
  const { room, body, enc } = message
  const text = enc ? await opened(message, otherPub).catch(() => null) : body
  if (text === null) return null
  const doubt = !enc && room.startsWith('dm:') ? NOT_SEALED : ''
  return doubt + plainWords(await withOrderName(text, message), message)
}

const ORDER_NAME_MS = 2_000

/** Names what was bought in a message with a shipping address, which only has the order's id. */
async function withOrderName(text: string, { room, from }: Wordy): Promise<string> {
  const [start, txid = ''] = /^Ship order ([0-9a-f]{64})\n/.exec(text) ?? []
  // Elsewhere, a stranger could make everybody's app ask for orders.
  if (!start || !room.startsWith('dm:')) return text
  const order = await within(
    ORDER_NAME_MS,
    readOrder(txid).catch(() => null),
    null,
  )
  // Only name an order between these two people: anybody could ask for a parcel.
  const isTheirs = order?.buyer === from && room.split(':').includes(order?.seller ?? '')
  const name = isTheirs && order?.title ? quoted(order.title) : `${txid.slice(0, 10)}…`
  return `Ship order ${name}: ${text.slice(start.length)}`
}

function plainWords(text: string, { file, img }: Pick<Wordy, 'file' | 'img'>): string {
  if (text.startsWith(FILE_NOTICE)) {
    const [notice = '', ...lines] = text.slice(FILE_NOTICE.length).split('\n')
    const about = parseJson(notice)
    const caption = lines.join(' ').replace(/\s+/g, ' ').trim()
    return [fileWords(pick(about, 'm'), pick(about, 'n')), caption].filter(Boolean).join(' · ')
  }
  const words = text.replace(/\s+/g, ' ').trim()
  if (words) return words
  if (file) return fileWords(file.mime, file.orig)
  return img ? '📎 a picture' : ''
}
