// Signs records for the chat, and sends them. Some kinds are written on chain and paid for by the wallet; the others go
// to the reader.

import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { fromBase64 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { jsonPost } from '#reader/answer.ts'
import { oncePerFile } from '../../pictures/once-per-file.ts'
import { agreeToOwnFee, checkSignerPays, payPrepared, prepareRecord } from '../../reader/posting.ts'
import { askChat, askChatOpenly, type Json } from '../ask.ts'
import { isBoxKey, isDirectRoom, isKey, isSealedId } from '../forms.ts'
import { sealBoxText } from '../sealed/boxes.ts'
import type { SealWith } from '../sealed/room-keys.ts'
import { type ChatRecord, checkedExtras, checkedRecord } from './kinds.ts'

export interface SignedPost {
  /** The path for this kind of record, without "/api": "/chat/global/react". */
  path: string
  /** The record. Its time, public key and signature are added later. */
  obj: ChatRecord
  /** Unsigned fields that are sent with the record. */
  extra?: Record<string, unknown>
  /**
   * The other person's key, for a message in a direct conversation. If set, the record is sent with an encrypted copy
   * that only this person and the user can open.
   */
  sealFor?: string
  /** A room's key from `sealWithOf`. If set, an encrypted copy for all members is sent along. */
  sealWith?: SealWith
}

/** Whether the record was signed with a pass, as a HandCash identity does. Such an identity has no session. */
const speaksByPass = (record: object): boolean => 'pass' in record

const noCopy = (): null => null

/** Signs and sends a record. Returns the reader's answer, or `ok` and `txid` if the record was written on chain. */
export const postSigned = async (post: SignedPost): Promise<Json> => (await signPost(post))()

/**
 * Signs a record. Writes it on chain if its kind needs that and the network offers it; otherwise, the returned function
 * sends it to the reader. If the answer gets lost, call that function again: it sends the same record.
 */
export async function signPost({ path, obj, extra, sealFor, sealWith }: SignedPost): Promise<() => Promise<Json>> {
  const { record, paid } = checkedRecord(path, obj)
  const extras = checkedExtras(record.p, extra)
  const sealsForOther = record.p === 'morvik-chat' && isDirectRoom(record.room) && isKey(sealFor)

  const signed = await window.quenrix.wallet.signRecord<{ p: string } & Record<string, string | number>>({
    ...record,
    t: unixNow(),
  } as never)
  if (typeof extras.imgData === 'string') {
    const ord = await inscribeIcon(signed, extras.imgData).catch(noCopy)
    if (ord) extras.ord = ord
  }
  if (paid) {
    const txid = await payRecordOnChain(signed)
    const paidFor = { ok: true, txid, ...(record.p === 'varnok-nick' && { nick: cleanNick(record.nick) }) }
    if (txid) return async () => paidFor
  }
  // If the encrypted copy fails, send the message without it.
  const text = JSON.stringify(signed)
  const sealed =
    (sealsForOther && (await window.quenrix.wallet.varnokSeal(text, sealFor, String(record.room)).catch(noCopy))) ||
    (isSealWith(sealWith) && (await sealedCopy(sealWith, text).catch(noCopy)))
  const post = jsonPost({ ...signed, ...extras, ...(sealed && { sealed }) })
  return () => (speaksByPass(signed) ? askChatOpenly(`/api${path}`, post) : askChat(`/api${path}`, post))
}

export const isSealWith = (value: unknown): value is SealWith =>
  isSealedId(pick(value, 'id')) && isBoxKey(pick(value, 'key'))

/** Encrypts a text for everybody who has the room's key. */
export const sealedCopy = async ({ id, key }: SealWith, text: string) => ({ id, box: await sealBoxText(key, text) })

const NICK_MAX = 32

const cleanNick = (nick: string | undefined): string | null =>
  [...(nick ?? '')]
    .filter((letter) => letter >= ' ' && letter !== '\u007f')
    .join('')
    .trim()
    .slice(0, NICK_MAX) || null

/**
 * Writes a record on chain. The wallet pays. Returns null if the network does not offer this; the record then has to be
 * sent to the reader.
 */
async function payRecordOnChain(record: SignedRecord): Promise<string | null> {
  const { outputs } = await prepareRecord('varnok', record)
  if (!outputs) return null
  try {
    return await payPrepared(outputs, record)
  } catch (error) {
    if (codeOf(error) !== 'short-of-coins') throw error
    const message = 'Your wallet needs a little BSV for this: it pays a fraction of a cent to put it on chain.'
    throw new Failure('short-of-coins', message, { cause: error })
  }
}

/** Writes the picture of a public server on chain, too, and returns its outpoint; null if it was not written. */
async function inscribeIcon(signed: SignedRecord & Record<string, unknown>, picture: string): Promise<string | null> {
  const [, contentType, bytesBase64] = /^data:(image\/\w+);base64,(.*)$/s.exec(picture) ?? []
  if (!contentType || !bytesBase64 || speaksByPass(signed)) return null
  const slug = String(signed.slug)
  const { board } = await askChat(`/api/boards/${encodeURIComponent(slug)}/channels`)
  if (pick(board, 'private') !== false) return null
  const { id: collectionId, name: collection } = NETWORK_COLLECTIONS.images
  const sha = String(signed.sha ?? '')
  // Keep the first signature for a second try. With a new signature, the picture would be another piece, and be paid
  // for again.
  const put = oncePerFile(`icon ${slug} ${sha}`, async (icon, signature) => {
    const [t = '', sig = ''] = signature.split(' ')
    const map = {
      app: 'morvik',
      type: 'ord',
      p: 'varnok-icon',
      name: `${slug} on Varnok`,
      collectionId,
      collection,
      subType: 'collectionItem',
      slug,
      sha,
      t,
      pub: signed.pub,
      sig,
    }
    await agreeToOwnFee(icon.size)
    await checkSignerPays(signed)
    return (await window.quenrix.wallet.inscribe({ bytesBase64, contentType, map })).outpoint
  })
  return put(new Blob([fromBase64(bytesBase64)]), `${signed.t} ${signed.sig}`)
}
