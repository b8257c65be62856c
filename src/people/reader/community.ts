// How the community apps write and read posts. The network writes them on chain and pays for that.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { Shape } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { bodyOf, jsonPost, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce, SPONSOR_PATH } from '#reader/reader.ts'
import { hashOfFile } from '../pictures/once-per-file.ts'
import { readPictureFile, readSharedPicture, sharedPicture } from '../pictures/shrink.ts'
import { sendSameRecord } from './same-record.ts'

/** The settings and error texts of one app. */
interface Voice {
  /** The app's name in every record that it writes. */
  tag?: string
  /** The error text if the network refuses a record without a reason: "The network said 503." */
  refused?: (status: number) => string
  /** The error text if the network does not say whether it wrote a record. If not set, `refused` is used. */
  unwritten?: string
  /** The error text if the reader refuses an anonymous post because it is too long. */
  tooLong?: string
  /**
   * The error text if an anonymous post is too long to be sent. If not set, the length is not checked before sending.
   */
  tooLongToSend?: string
  /**
   * Whether anonymous posts carry a signed proof that the author may post. The reader tells nobody who the author is.
   */
  proven?: true
}

/** The maximum length of an anonymous post, in characters. */
const ANONYMOUS_MAX = 2000

const UNREAD = 'The network could not answer just now. Try again in a moment.'
const MAYBE_POSTED =
  'There was no answer. It may have been posted all the same: look here in a minute before you post it again.'

type Fields = Readonly<Record<string, unknown>>

/** Returns the functions that a community app needs to write and read: `communityClient({ tag: 'hexrel' })`. */
export function communityClient(voice: Voice) {
  const { tag, refused = (status: number) => `The network said ${status}.`, unwritten } = voice

  function txidIn(answer: ReaderAnswer, tooLong?: string): string {
    const { ok, status, body } = answer
    if (ok && typeof body.txid === 'string' && body.txid !== '') return body.txid
    if (tooLong && body.error === 'too long') throw new Failure('refused', tooLong)
    // The network may have written the record, so don't report this as refused.
    if (ok && !body.error) throw new Failure('outcome-unknown', unwritten || refused(status))
    throw refusalOf(answer, refused(status))
  }

  const sign = (fields: Fields & { p: string }): Promise<SignedRecord> =>
    window.quenrix.wallet.signRecord({ ...fields, t: unixNow(), ...(tag && { app: tag }) })

  /** Sends a signed record. The network writes it only once, even if it is sent several times. */
  const postSigned = async (kind: 'post' | 'like', payload: SignedRecord): Promise<string> =>
    txidIn(await readerAnswer(SPONSOR_PATH, jsonPost({ kind, payload })))

  /**
   * The key for `sendSameRecord`. If an answer gets lost and the user tries again within five minutes, the post still
   * appears only once.
   */
  const posts = {}

  return {
    sign,
    postSigned,

    /**
     * Signs a record, and lets the network write it. Returns its txid. `kind` is "post", or "like" for votes and
     * reactions.
     */
    postSponsored: async (kind: 'post' | 'like', fields: Fields & { p: string }): Promise<string> =>
      // Votes and reactions can be signed again: only the newest one counts.
      kind === 'like'
        ? postSigned(kind, await sign(fields))
        : sendSameRecord(posts, fields, async () => {
            const signed = await sign(fields)
            return () => postSigned(kind, signed)
          }),

    /** Writes an anonymous post, and returns its txid. */
    async postAnonymous(fields: Fields): Promise<string> {
      const { tooLong, tooLongToSend } = voice
      if (tooLongToSend && String(fields.b ?? '').trim().length > ANONYMOUS_MAX)
        throw new Failure('invalid', tooLongToSend)
      const said = Object.entries(fields).filter(([, value]) => value !== undefined && value !== null && value !== '')
      const body = { app: tag, ...Object.fromEntries(said), ...(voice.proven && (await proofOfRight())) }
      // Send this only once, to one server. The reader can't recognise a repeated anonymous post, and would write it
      // twice.
      const response = await readerFetchOnce('/api/sponsor/anon', jsonPost(body)).catch((cause) => {
        throw new Failure('outcome-unknown', MAYBE_POSTED, { cause })
      })
      return txidIn(await readAnswer(response), tooLong)
    },

    /** Sends a request to the reader's `/api`, and checks the shape of the answer. */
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

/** The fields of an anonymous post that carry its picture. */
export async function pictureFields(file: Blob): Promise<{ imgData: string; imgType: string }> {
  const { base64, type } = await readSharedPicture(file)
  const imgType = file.type ? type : 'image/jpeg'
  return { imgType, imgData: `data:${imgType};base64,${base64}` }
}

/** The references of uploaded pictures, so that another try to post does not upload the same picture again. */
const uploaded = new WeakMap<Blob, string>()

/** Uploads a picture. Returns its reference, for a post or a listing. */
export async function uploadSponsored(file: Blob): Promise<string> {
  const ref = uploaded.get(file) ?? (await upload(file))
  uploaded.set(file, ref)
  return ref
}

async function upload(file: Blob): Promise<string> {
  const picture = await sharedPicture(file)
  const sha = await hashOfFile(picture)
  const { base64, type } = await readPictureFile(picture)
  const { pub, sig, t } = await window.quenrix.wallet.signRecord({ p: 'morvik-upload', sha, t: unixNow() })
  const body = { pub, sig, t, sha, data: `data:${type};base64,${base64}` }
  // Use `readerFetchOnce`, because an upload may take longer than the time limit of `readerFetch`.
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/upload', jsonPost(body)))
  const { ref } = answer.body
  if (!answer.ok || typeof ref !== 'string' || !ref) throw refusalOf(answer, 'upload failed')
  return ref
}
