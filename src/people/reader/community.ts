// How the community apps speak: records and posts that the network writes on chain and pays for, and what it says of them.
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
  /** Stands as `app` in all that the app writes. */
  tag?: string
  /** What a refusal to write without a reason of its own is called. "The network said 503." */
  refused?: (status: number) => string
  /** What is said when the network took a record and named no transaction; by default it counts as refused. */
  unwritten?: string
  /** For an anonymous post that the reader finds too long. */
  tooLong?: string
  /** The same, said before anything is sent. */
  tooLongToSend?: string
  /** Anonymous posts carry a signed proof that their author may post; the reader tells nobody who it was. */
  proven?: true
}

/** Letters of a post without a name. */
const ANONYMOUS_MAX = 2000

const UNREAD = 'The network could not answer just now. Try again in a moment.'
const MAYBE_POSTED = 'No answer came. It may be posted all the same: look here in a minute before you post it again.'

type Fields = Readonly<Record<string, unknown>>

/** The one client of all community apps: `const board = communityClient({ tag: 'hexrel' })`. */
export function communityClient(voice: Voice) {
  const { tag, refused = (status: number) => `The network said ${status}.`, unwritten } = voice

  function txidIn(answer: ReaderAnswer, tooLong?: string): string {
    const { ok, status, body } = answer
    if (ok && typeof body.txid === 'string' && body.txid !== '') return body.txid
    if (tooLong && body.error === 'too long') throw new Failure('refused', tooLong)
    // Written, perhaps: whoever keeps the record must not take this for a no.
    if (ok && !body.error) throw new Failure('outcome-unknown', unwritten || refused(status))
    throw refusalOf(answer, refused(status))
  }

  const sign = (fields: Fields & { p: string }): Promise<SignedRecord> =>
    window.quenrix.wallet.signRecord({ ...fields, t: unixNow(), ...(tag && { app: tag }) })

  /** The same signed record is written once, however often it is sent. */
  const postSigned = async (kind: 'post' | 'like', payload: SignedRecord): Promise<string> =>
    txidIn(await readerAnswer(SPONSOR_PATH, jsonPost({ kind, payload })))

  /** Stands for all posts: one whose answer was lost, pressed again, stands on chain once. */
  const posts = {}

  return {
    sign,
    postSigned,

    /** Signs a record in the user's name and has it written; gives the txid. `kind` is "post", or "like" for votes. */
    postSponsored: async (kind: 'post' | 'like', fields: Fields & { p: string }): Promise<string> =>
      // The last vote counts, however many there are.
      kind === 'like'
        ? postSigned(kind, await sign(fields))
        : sendSameRecord(posts, fields, async () => {
            const signed = await sign(fields)
            return () => postSigned(kind, signed)
          }),

    /** Posts without a name; gives the txid. Fields that say nothing stay out. */
    async postAnonymous(fields: Fields): Promise<string> {
      const { tooLong, tooLongToSend } = voice
      if (tooLongToSend && String(fields.b ?? '').trim().length > ANONYMOUS_MAX)
        throw new Failure('invalid', tooLongToSend)
      const said = Object.entries(fields).filter(([, value]) => value !== undefined && value !== null && value !== '')
      const body = { app: tag, ...Object.fromEntries(said), ...(voice.proven && (await proofOfRight())) }
      // Nothing in it tells the reader that it has it already: a slow post sent to the second host, too, would appear twice.
      const response = await readerFetchOnce('/api/sponsor/anon', jsonPost(body)).catch((cause) => {
        throw new Failure('outcome-unknown', MAYBE_POSTED, { cause })
      })
      return txidIn(await readAnswer(response), tooLong)
    },

    /** Reads a path after `/api` by a shape. */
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

/** Kept pictures: a post that is sent again carries the same one. */
const uploaded = new WeakMap<Blob, string>()

/** Has the network keep a picture; gives the reference that a post carries as `img`. */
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
  // A picture needs more than the seconds of a question.
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/upload', jsonPost(body)))
  const { ref } = answer.body
  if (!answer.ok || typeof ref !== 'string' || !ref) throw refusalOf(answer, 'upload failed')
  return ref
}
