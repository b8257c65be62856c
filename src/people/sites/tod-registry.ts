// Small apps that people have published on chain.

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
  /** The address of the person who published the app. */
  author: or(text, ''),
})
export type PublishedTod = Read<typeof PublishedTod>

export const readPublishedTods = async (): Promise<PublishedTod[]> =>
  (await askReader('/api/tods', record({ tods: listOf(PublishedTod) }))).tods

/** Names of small apps that the network withdrew. */
export const readRetiredTods = async (): Promise<string[]> =>
  (await askReader('/api/tods?limit=1', record({ retired: listOf(text) }))).retired

/** Publishes a small app on chain, and installs it if the device has room. */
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
    // The app was published, only installing it failed. Don't throw, or the user might publish it again and pay twice.
    return { outpoint, isInstalled: false }
  }
}
