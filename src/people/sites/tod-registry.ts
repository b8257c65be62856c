// Small apps that people published: pieces of the network's collection of tods.

import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { toBase64, utf8 } from '#common/bytes.ts'
import { like, listOf, or, type Read, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { installTod, type Tod, writeTod } from './tods.ts'

const PublishedTod = record({
  outpoint: like(/^[0-9a-f]{64}_\d+$/),
  name: words,
  title: words,
  glyph: or(words, '◈'),
  about: or(text, ''),
  /** The address that published it. */
  author: or(text, ''),
})
export type PublishedTod = Read<typeof PublishedTod>

export const readPublishedTods = async (): Promise<PublishedTod[]> =>
  (await askReader('/api/tods', record({ tods: listOf(PublishedTod) }))).tods

/** Names of small apps that the network withdrew. */
export const readRetiredTods = async (): Promise<string[]> =>
  (await askReader('/api/tods?limit=1', record({ retired: listOf(text) }))).retired

/** Puts a small app on chain, as a piece that its maker holds, and installs it on this desktop if there is room. */
export async function publishTod(tod: Tod): Promise<{ outpoint: string; isInstalled: boolean }> {
  const page = writeTod(tod)
  const { outpoint } = await window.quenrix.wallet.inscribe({
    bytesBase64: toBase64(utf8(page)),
    contentType: 'text/html',
    map: makeCollectionItemMeta({
      collectionId: NETWORK_COLLECTIONS.tods.id,
      app: 'quenrix',
      type: 'tod',
      name: tod.name,
      title: tod.title,
      glyph: tod.glyph,
      about: tod.about,
    }),
  })
  try {
    installTod({ ...tod, page }, outpoint, true)
    return { outpoint, isInstalled: true }
  } catch {
    // Don't report a failure: the user would publish it again, and pay again.
    return { outpoint, isInstalled: false }
  }
}
