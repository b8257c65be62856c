// Uploads files for chat messages.
import { toBase64, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { jsonPost, readAnswer } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { agreeToOwnFee, checkSignerPays } from '../../reader/posting.ts'
import { sessionReply } from '../../reader/session.ts'
import { askChatOpenly, type Json, networkJson } from '../ask.ts'
import { isMime } from '../forms.ts'

const UPLOAD_MAX = 26_214_400
const NAME_MAX = 120
const ERROR_MAX = 200

interface ChatUpload {
  bytes: Uint8Array<ArrayBuffer>
  mime?: string
  name?: string
  /** Whether to write the file on chain, too. Only works for encrypted files with the name "sealed". */
  chain?: boolean
}

/** Writes a value as JSON with only ASCII letters, since HTTP headers can't hold others. */
const asciiJson = (value: object): string =>
  JSON.stringify(value).replace(/[\u0080-\uffff]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)

/** The browser hashes the file in the background. Large files would otherwise freeze the page for a second. */
export const sha256hex = async (bytes: Uint8Array): Promise<string> =>
  toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', Uint8Array.from(bytes))))

/**
 * Stores a file. The answer has its name in `file`; pass that in the message's `extra`. If the file was also written on
 * chain, `ord` is its outpoint. If that failed, `ordError` says why.
 */
export async function uploadChatFile({ bytes, mime, name = 'file', chain }: ChatUpload): Promise<Json> {
  if (!(bytes instanceof Uint8Array)) throw new Failure('invalid', 'There is no file.')
  if (bytes.length > UPLOAD_MAX) throw new Failure('invalid', 'A file can be up to 25 MB.')
  const type = isMime(mime) ? mime : 'application/octet-stream'
  const note = await window.quenrix.wallet.signRecord({
    p: 'morvik-chat-upload',
    sha256: await sha256hex(bytes),
    size: String(bytes.length),
    name: name.slice(0, NAME_MAX),
    t: unixNow(),
  })
  const byPass = 'pass' in note
  const post = { method: 'POST', headers: { 'Content-Type': type, 'X-Chat-Upload': asciiJson(note) }, body: bytes }
  const path = '/api/chat/upload'
  const response = byPass
    ? await readerFetchOnce(path, post)
    : (await sessionReply(path, post, readerFetchOnce)).response
  const stored = networkJson(await readAnswer(response))
  if (chain !== true || note.name !== 'sealed' || type !== 'application/octet-stream' || byPass) return stored
  if (typeof stored.file !== 'string') return stored
  const onChain = await putOnChain(stored.file, note, bytes).catch((error: unknown) => ({
    ordError: messageOf(error).slice(0, ERROR_MAX),
  }))
  return { ...stored, ...onChain }
}

async function putOnChain(name: string, note: SignedRecord, bytes: Uint8Array): Promise<{ ord: string }> {
  const { address } = await window.quenrix.wallet.identityAddress()
  const { free } = await askChatOpenly(`/api/sponsor/free/${encodeURIComponent(address)}`)
  if (free !== true) {
    await agreeToOwnFee(bytes.length)
    await checkSignerPays(note)
    const file = { bytesBase64: toBase64(bytes), contentType: 'application/octet-stream', sealed: true }
    return { ord: (await window.quenrix.wallet.inscribe(file)).outpoint }
  }
  const { outpoint, error } = await askChatOpenly('/api/sponsor/sealed-file', jsonPost({ name, note }))
  if (typeof outpoint !== 'string' || !outpoint)
    throw new Failure('busy', String(error || 'the house could not write it just now'))
  return { ord: outpoint }
}
