// What a message says, opened where this wallet can open it.
import { parseJson, pick } from '#common/json.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { isKey } from '../forms.ts'
import { ownAddress } from '../whose.ts'
import { openUnder } from './boxes.ts'
import { isEcho } from './own-boxes.ts'
import { keyOfEpoch } from './room-keys.ts'

/** A text that begins with this names a file in its first line; the rest is what was said with it. */
const FILE_NOTICE = '\u2063morvik-file:'

type Wordy = Pick<ChatMessage, 'room' | 'body' | 'enc' | 'file' | 'img'> &
  Partial<Pick<ChatMessage, 'id' | 'from' | 'pub'>>

/** Goes before an unsealed text in a direct room. People's apps seal everything there, so anyone may have written the text. */
const NOT_SEALED = 'Not sealed, so it may not be from them: '
/**
 * Goes before a text under a key that nobody known in the room sealed. The network may have such a key, and could write with it in anyone's
 * name.
 */
const NEW_KEY = 'Sealed with an unknown key, so it may not be from them: '

/** Whether the reader passes off an old message as something that the other person in a direct room says now. */
async function isFalse({ room, id, from, body, enc }: Wordy): Promise<boolean> {
  if (!room.startsWith('dm:') || !enc || id === undefined || from === undefined) return false
  return from !== (await ownAddress()) && isEcho({ id, body })
}

interface Opened {
  text: string
  /** A warning that goes before the text; "" if there is none. */
  doubt: string
}

async function opened({ room, body, pub }: Wordy, otherPub?: string | null): Promise<Opened | null> {
  if (room.startsWith('dm:')) {
    const key = otherPub || pub
    return isKey(key) ? { text: await window.quenrix.wallet.dmUnlock(body, key, room), doubt: '' } : null
  }
  const [kind, epoch, iv, sealed] = body.split('.')
  if (kind !== 'g1' || !iv || !sealed) return null
  const found = await keyOfEpoch(room, Number(epoch))
  return found && { text: await openUnder(found.key, iv, sealed), doubt: found.trust === 'new' ? NEW_KEY : '' }
}

function fileWords(mime: unknown, name: unknown): string {
  const [kind] = String(mime ?? '').split('/')
  const known = { image: 'a picture', video: 'a video', audio: 'a sound' }[kind ?? '']
  return `📎 ${known ?? (name ? String(name) : 'a file')}`
}

/**
 * The readable text of a message; null if this wallet can't open it, or if it only repeats an earlier one. In a direct room, `otherPub` is
 * the other person's key.
 */
export async function wordsOf(message: Wordy, otherPub?: string | null): Promise<string | null> {
  if (await isFalse(message)) return null
  const { room, body, enc } = message
  const plain = { text: body, doubt: room.startsWith('dm:') ? NOT_SEALED : '' }
  const read = enc ? await opened(message, otherPub).catch(() => null) : plain
  return read && read.doubt + plainWords(read.text, message)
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
