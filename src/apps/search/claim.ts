// Claiming a meme: the user's wallet inscribes a copy of it, which belongs to the user.

import { MEME_COLLECTION_ID, makeCollectionItemMeta } from '#chain/content/collections.ts'
import { toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { request } from '#common/request.ts'
import { MEME_MAX, MEME_TYPES } from '#people/chat/memes/library.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { postPictureUrl } from '#people/pictures/references.ts'

export interface Claim {
  txid: string
  title: string
  type: string
  bytes: Uint8Array
  /** About what the wallet pays, in satoshis. */
  fee: number
}

/**
 * Reads the picture and what a copy of it costs, before the user is asked. Throws if the file can't be read, is not a
 * picture or is too large.
 */
export async function readClaim({
  txid,
  image,
  title,
}: {
  txid: string
  image: string
  title: string
}): Promise<Claim> {
  const unread = new Failure('busy', 'could not read the picture to claim it')
  const address = postPictureUrl(image)
  const answer = address ? await request(address) : null
  if (!answer?.ok) throw unread
  const type = answer.headers.get('content-type')?.split(';')[0]?.trim() || 'image/png'
  if (!MEME_TYPES.some((known) => known === type))
    throw new Failure('invalid', 'That is not a picture, so it cannot be claimed.')
  if (Number(answer.headers.get('content-length')) > MEME_MAX) throw tooLarge()
  const bytes = new Uint8Array(await answer.arrayBuffer())
  if (bytes.length > MEME_MAX) throw tooLarge()
  return { txid, title, type, bytes, fee: await readOwnFee(bytes.length) }
}

const tooLarge = () => new Failure('invalid', 'Only pictures of up to 8 MB can be claimed, and this one is larger.')

/** Inscribes the user's copy of the meme, and returns its txid. */
export async function claim({ txid, title, type, bytes }: Claim): Promise<string> {
  const made = await window.quenrix.wallet.inscribe({
    bytesBase64: toBase64(bytes),
    contentType: type,
    map: makeCollectionItemMeta({
      app: 'morvik',
      type: 'ord',
      p: 'skorvy-library',
      op: 'claim',
      master: txid,
      name: title,
      libraryId: MEME_COLLECTION_ID,
      collectionId: MEME_COLLECTION_ID,
      collection: 'Skorvy Library',
    }),
  })
  return made.outpoint.split(/[._]/)[0] ?? made.outpoint
}
