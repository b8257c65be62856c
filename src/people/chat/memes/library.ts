// The Skorvy Library is a public collection of memes on chain. Everybody can send them, and add new ones.

import { MEME_COLLECTION_ID, makeCollectionItemMeta } from '#chain/content/collections.ts'
import { toBase64 } from '#common/bytes.ts'
import { pause, unixNow } from '#common/clock.ts'
import { Failure, invalid } from '#common/errors.ts'
import { as, listOf, MISFIT, or, orNull, readAs, record, text, words } from '#common/shape.ts'
import { jsonPost, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchSlow } from '#reader/reader.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { sha256hex } from '../writing/upload.ts'
import { cleanTags, refOf } from './references.ts'

export const MEME_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'] as const
/** The largest meme, in bytes. */
export const MEME_MAX = 8_388_608
/** The largest meme that the network writes on chain for free for everybody, in bytes. */
export const HOUSE_MAX = 262_144

const QUERY_MAX = 80
const TITLE_MAX = 80
/** Tags that are too general to help with a search. */
const GENERIC_TAGS = ['png', 'gif', 'jpg', 'jpeg', 'webp', 'image', 'templates']

export interface MemeEntry {
  txid: string
  /** The reference of the picture, as the reader gives it. */
  image: string
  title: string | null
  tags: string[]
}

/** The meme that the user has picked. */
export interface MemePick {
  ref: string
  title: string
  /** A URL that shows the picture; null if there is none. */
  src: string | null
}

const Meme = record({
  txid: words,
  image: as(text, (image) => (refOf(image) ? image : MISFIT)),
  title: orNull(words),
  tags: listOf(text),
})

/** Searches the library for words and a tag. */
export async function findMemes(query: string, tag: string | null = null, limit = 60): Promise<MemeEntry[]> {
  const asked = new URLSearchParams({ limit: String(limit) })
  const wanted = query.trim().slice(0, QUERY_MAX)
  if (wanted) asked.set('q', wanted)
  if (tag) asked.set('tag', tag)
  const answer = await readerAnswer(`/api/memes?${asked}`)
  if (!answer.ok) throw refusalOf(answer, `the library answered ${answer.status}`)
  return readAs(listOf(Meme), answer.body.memes) ?? []
}

/** The most frequent tags in the library. */
export async function memeTags(most = 12): Promise<string[]> {
  const { body } = await readerAnswer(`/api/memes/tags?limit=${most + GENERIC_TAGS.length}`)
  const tags = readAs(listOf(record({ tag: words })), body.tags) ?? []
  return tags.flatMap(({ tag }) => (GENERIC_TAGS.includes(tag) ? [] : [tag])).slice(0, most)
}

/**
 * The library's meme with this picture; null if there is none, or if the reader refuses to say. `sha` is the picture's
 * SHA-256, hex.
 */
export async function alreadyIn(sha: string): Promise<MemeEntry | null> {
  const { body } = await readerAnswer(`/api/memes/sha/${sha}`)
  const meme = body.found ? readAs(Meme, body.meme) : null
  return meme && { ...meme, tags: [] }
}

interface NewMeme {
  bytes: Uint8Array
  type: string
  title: string
  tags: readonly string[]
  nsfw: boolean
  /** The address of the identity that will own the meme. */
  me: string
  /** Called before the user's own wallet writes the meme and pays for it. If this throws, nothing is paid. */
  onOwn?: () => void | Promise<void>
}

export interface AddedMeme {
  txid: string
  outpoint: string
  ref: string
  by: 'house' | 'wallet'
}

const added = (txid: string, outpoint: string, by: AddedMeme['by']): AddedMeme => ({
  txid,
  outpoint,
  ref: `ord://${outpoint}`,
  by,
})

/**
 * Adds a picture to the library. The network writes it on chain and pays for that, or leaves both to the user's wallet.
 */
export async function addMeme({ bytes, type, title, tags, nsfw, me, onOwn }: NewMeme): Promise<AddedMeme> {
  if (!MEME_TYPES.some((known) => known === type)) throw invalid('A meme is a picture: PNG, JPEG, GIF or WebP.')
  if (bytes.length === 0) throw invalid('That file is empty.')
  if (bytes.length > MEME_MAX) throw invalid('A meme can be up to 8 MB.')
  const name = title.replace(/\s+/g, ' ').trim().slice(0, TITLE_MAX)
  if (!name) throw invalid('Give it a title, so people can find it.')

  const sha = await sha256hex(bytes)
  const map = makeCollectionItemMeta({
    app: 'morvik',
    type: 'ord',
    p: 'skorvy-library',
    name,
    collectionId: MEME_COLLECTION_ID,
    collection: 'Skorvy Library',
    libraryId: MEME_COLLECTION_ID,
    sha256: sha,
    tags: cleanTags(tags.join(',')).join(','),
    ...(nsfw && { nsfw: 'true' }),
  })
  const base64 = toBase64(bytes)
  // If the answer gets lost and this is called again with the same `bytes` object, send the same signed order, so that
  // the picture is only written once.
  const made = await sendSameRecord(bytes, map, async () => {
    const { pub, sig, t } = await window.quenrix.wallet.signRecord({ p: 'morvik-sponsor', a: me, sha, t: unixNow() })
    const order = jsonPost({ toAddress: me, contentType: type, base64, map, pub, sig, t })
    return async () => {
      const { ok, status, body } = await readAnswer(await readerFetchSlow('/api/sponsor/inscribe', order))
      const written = readAs(record({ txid: words, outpoint: or(words, null) }), body)
      if (ok && written) return written
      if (body.fallback) return null
      throw new Failure(
        status < 500 ? 'refused' : 'busy',
        body.error ? `The house could not write it: ${body.error}` : `The house said ${status}.`,
      )
    }
  })
  if (made) return added(made.txid, made.outpoint ?? `${made.txid}_0`, 'house')

  const { inscribe } = window.quenrix.wallet
  if (!inscribe)
    throw new Failure(
      'refused',
      'The house writes memes up to 256 KB for anybody; this one is bigger. Add it from Quenrix, where your own wallet can write it.',
    )
  await onOwn?.()
  const { txid, outpoint, rawTx } = await inscribe({ bytesBase64: base64, contentType: type, map })
  if (!outpoint) throw new Failure('refused', 'Your wallet could not write it.')
  void askForIndexing(txid, rawTx)
  return added(txid, outpoint, 'wallet')
}

const INDEX_TRIES = 6
const INDEX_AGAIN_MS = 1_500
const INDEX_AGAIN_MAX_MS = 20_000

/** Tells the library about a new meme, so that it appears sooner. */
async function askForIndexing(txid: string, raw: string | undefined): Promise<void> {
  const post = raw ? jsonPost({ raw }) : { method: 'POST' }
  for (let tried = 1; tried <= INDEX_TRIES; tried++) {
    const answer = await readerAnswer(`/api/index/${txid}`, post).catch(() => null)
    if (answer?.body.ok && (answer.body.recorded || Number(answer.body.morvikPayloads) > 0)) return
    if (tried < INDEX_TRIES) await pause(Math.min(INDEX_AGAIN_MS * 2 ** (tried - 1), INDEX_AGAIN_MAX_MS))
  }
}
