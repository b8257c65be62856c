// How the community apps write and read: the network puts their records and posts on chain and pays for that.
import { fromBase64, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { Shape } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { bodyOf, jsonPost, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce, SPONSOR_PATH } from '#reader/reader.ts'
import { readPictureFile } from '../pictures/shrink.ts'
import { sendSameRecord } from './same-record.ts'

/** What differs from app to app. */
interface Voice {
  /** Goes into every record of the app, as `app`. */
  tag?: string
  /** The message if the network refuses to write and gives no reason: "The network said 503." */
  refused?: (status: number) => string
  /** The message if the network took a record but named no transaction; by default the same as for a refusal. */
  unwritten?: string
  /** The message if the reader finds an anonymous post too long. */
  tooLong?: string
  /**
   * The message if the app itself finds an anonymous post too long, and so does not send it. Without this message, the app does not check.
   */
  tooLongToSend?: string
  /** Anonymous posts carry a signed proof that their author may post; the reader tells nobody who it was. */
  proven?: true
}

/** The longest anonymous post, in characters. */
const ANONYMOUS_MAX = 2000

const UNREAD = 'The network could not answer just now. Try again in a moment.'
const MAYBE_POSTED =
  'There was no answer. It may have been posted all the same: look here in a minute before you post it again.'

type Fields = Readonly<Record<string, unknown>>

/** The one client of all community apps: `const board = communityClient({ tag: 'hexrel' })`. */
export function communityClient(voice: Voice) {
  const { tag, refused = (status: number) => `The network said ${status}.`, unwritten } = voice

  function txidIn(answer: ReaderAnswer, tooLong?: string): string {
    const { ok, status, body } = answer
    if (ok && typeof body.txid === 'string' && body.txid !== '') return body.txid
    if (tooLong && body.error === 'too long') throw new Failure('refused', tooLong)
    // The record may have been written, so callers that keep it must not take this for a refusal.
    if (ok && !body.error) throw new Failure('outcome-unknown', unwritten || refused(status))
    throw refusalOf(answer, refused(status))
  }

  const sign = (fields: Fields & { p: string }): Promise<SignedRecord> =>
    window.quenrix.wallet.signRecord({ ...fields, t: unixNow(), ...(tag && { app: tag }) })

  /** The same signed record is written once, however often it is sent. */
  const postSigned = async (kind: 'post' | 'like', payload: SignedRecord): Promise<string> =>
    txidIn(await readerAnswer(SPONSOR_PATH, jsonPost({ kind, payload })))

  /** Stands for all posts in `sendSameRecord`: if an answer was lost and the user presses again, the post is still on chain only once. */
  const posts = {}

  return {
    sign,
    postSigned,

    /** Signs a record in the user's name and has the network write it; returns the txid. `kind` is "post", or "like" for votes. */
    postSponsored: async (kind: 'post' | 'like', fields: Fields & { p: string }): Promise<string> =>
      // Only the last vote counts, so one more does no harm.
      kind === 'like'
        ? postSigned(kind, await sign(fields))
        : sendSameRecord(posts, fields, async () => {
            const signed = await sign(fields)
            return () => postSigned(kind, signed)
          }),

    /** Posts anonymously; returns the txid. Empty fields are left out. */
    async postAnonymous(fields: Fields): Promise<string> {
      const { tooLong, tooLongToSend } = voice
      if (tooLongToSend && String(fields.b ?? '').trim().length > ANONYMOUS_MAX)
        throw new Failure('invalid', tooLongToSend)
      const said = Object.entries(fields).filter(([, value]) => value !== undefined && value !== null && value !== '')
      const body = { app: tag, ...Object.fromEntries(said), ...(voice.proven && (await proofOfRight())) }
      // Ask one host only: an anonymous post has nothing by which the reader could tell a repeat, so it would appear twice.
      const response = await readerFetchOnce('/api/sponsor/anon', jsonPost(body)).catch((cause) => {
        throw new Failure('outcome-unknown', MAYBE_POSTED, { cause })
      })
      return txidIn(await readAnswer(response), tooLong)
    },

    /** Reads a path below `/api` and checks the answer's shape. */
    async readerGet<Value>(path: string, shape: Shape<Value>, init?: RequestInit): Promise<Value> {
      const answer = await readerAnswer(`/api${path}`, init)
      if (answer.ok) return bodyOf(answer, shape)
      throw refusalOf(answer, UNREAD)
    },
  }
}

async function proofOfRight(): Promise<Fields> {
  const signed: Fields = await window.quenrix.wallet.signRecord({ p: 'morvik-anon', t: unixNow() })
  const { t, pub, sig, pass } = signed
  return { t, pub, sig, ...(pass !== undefined && { pass }) }
}

/** The references of pictures that were uploaded, so that a post that is sent again carries the same one. */
const uploaded = new WeakMap<Blob, string>()

/** Uploads a picture to the network; returns the reference that a post carries as `img`. */
export async function uploadSponsored(file: Blob): Promise<string> {
  const ref = uploaded.get(file) ?? (await upload(file))
  uploaded.set(file, ref)
  return ref
}

async function upload(file: Blob): Promise<string> {
  const { base64, type } = await readPictureFile(file)
  const sha = toHex(sha256(fromBase64(base64)))
  const { pub, sig, t } = await window.quenrix.wallet.signRecord({ p: 'morvik-upload', sha, t: unixNow() })
  const body = { pub, sig, t, sha, data: `data:${type};base64,${base64}` }
  // Use `readerFetchOnce`: an upload takes longer than the few seconds that a question gets.
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/upload', jsonPost(body)))
  const { ref } = answer.body
  if (!answer.ok || typeof ref !== 'string' || !ref) throw refusalOf(answer, 'upload failed')
  return ref
}
