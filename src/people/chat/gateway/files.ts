// Loads pictures and files for the chat's own site, and saves them on the device.
import { utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { plainLine } from '#common/texts/quoted.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { phone } from '#phone/phone.ts'
import { readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'
import { sessionReply } from '../../reader/session.ts'
import { isMime } from '../forms.ts'
import { isFlagPicture, mayFetch } from './paths.ts'

const SHOWN_MAX = 41_943_040
const ANY_TYPE = 'application/octet-stream'

async function fetchFile(path: unknown): Promise<Response> {
  if (!mayFetch(path)) throw new Failure('invalid', 'Varnok cannot fetch that.')
  const response = isFlagPicture(path) ? await readerFetch(path) : (await sessionReply(`/api${path}`)).response
  if (response.ok) return response
  const { status } = response
  throw refusalOf({ ...(await readAnswer(response)), body: {} }, `The network said ${status}.`)
}

export async function fetchBytes(path: unknown): Promise<{ type: string; bytes: ArrayBuffer }> {
  const response = await fetchFile(path)
  const tooBig = new Failure('refused', 'That file is too big to show here.')
  if (Number(response.headers.get('content-length')) > SHOWN_MAX) throw tooBig
  const bytes = await response.arrayBuffer()
  if (bytes.byteLength > SHOWN_MAX) throw tooBig
  return { type: response.headers.get('content-type') ?? '', bytes }
}

const NOT_IN_NAMES = /[\\/:*?"<>|]+/g
/** How many characters at the end of a long name are kept. */
const END_KEPT = 20

/**
 * Makes a file's name whose ending people can see. Otherwise, a program could look like a picture, for example with many
 * blanks before ".apk".
 */
const nameToSave = (name: unknown): string => {
  const line = typeof name === 'string' ? plainLine(name.replace(NOT_IN_NAMES, '_'), 1_000) : ''
  const short = shortMiddle(line, 99, END_KEPT)
  // A file system allows 255 bytes, and a Chinese character takes three.
  return (utf8(short).length > 255 ? shortMiddle(line, 59, END_KEPT) : short) || 'file'
}

/** Returns the bytes of an `ArrayBuffer`, or of a view such as a `Uint8Array`; null for any other value. */
export function bytesIn(value: unknown): Uint8Array<ArrayBuffer> | null {
  if (value instanceof ArrayBuffer) return new Uint8Array(value)
  return ArrayBuffer.isView(value)
    ? Uint8Array.from(new Uint8Array(value.buffer, value.byteOffset, value.byteLength))
    : null
}

/** Lets the user save a file. Takes either the file's bytes, or a path to load it from. */
export async function saveFile(given: {
  bytes?: unknown
  mime?: unknown
  path?: unknown
  name?: unknown
}): Promise<true> {
  const own = bytesIn(given.bytes)
  const fetched = own ? null : await fetchFile(given.path)
  const bytes = own ?? new Uint8Array((await fetched?.arrayBuffer()) ?? new ArrayBuffer(0))
  const type = fetched ? fetched.headers.get('content-type') || ANY_TYPE : isMime(given.mime) ? given.mime : ANY_TYPE
  const name = nameToSave(given.name)
  await phone.sharing.shareFile({ name, bytes, type, title: name })
  return true
}
