// Puts the user's pictures on chain, and lists them.
import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { pick } from '#common/json.ts'
import { anything, listOf, readAs, record, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { shrinkPicture } from './shrink.ts'

const IMAGES = NETWORK_COLLECTIONS.images
const NAME_LENGTH = 120
const TAGS_MAX = 12
/**
 * Values of `meta.p` that mark a picture. `inscribePicture` writes the first one, while
 * `isPicture` accepts either.
 */
const KINDS = ['quenrix-image', 'morvik-picture']

interface PictureLabels {
  name?: string
  /** Tags, separated by commas or spaces. */
  tags?: string
  scope?: 'public' | 'private'
}

/** Splits typed tags: "#Cats, dogs" → ["cats", "dogs"]. */
export const readTags = (text: string): string[] =>
  text
    .split(/[\s,]+/)
    .map((tag) => tag.toLowerCase().replace(/^#/, ''))
    .filter(Boolean)
    .slice(0, TAGS_MAX)

/** Puts a picture on chain. Makes it smaller first if necessary. */
export async function inscribePicture(file: File, { name, tags = '', scope }: PictureLabels = {}) {
  // A GIF or SVG comes back whatever its size. Another picture above 716,800 bytes is redrawn in
  // smaller sizes until it fits. If none fits, this throws before the wallet is asked to inscribe.
  const picture = await shrinkPicture(file, { side: 1600, maxBytes: 716_800 })
  // An empty name falls back to the file name without its last ending, and then to "picture":
  // "fox.red.png" gives "fox.red", and ".png" gives "picture". A scope other than "private" is
  // written as "public".
  const map = makeCollectionItemMeta({
    app: 'quenrix',
    type: 'ord',
    p: 'quenrix-image',
    collectionId: IMAGES.id,
    collection: IMAGES.name,
    name: (name || file.name.replace(/\.[^.]*$/, '') || 'picture').slice(0, NAME_LENGTH),
    tags: readTags(tags).join(','),
    scope: scope === 'private' ? 'private' : 'public',
  })
  return window.quenrix.wallet.inscribe({ bytesBase64: picture.base64, contentType: picture.type, map })
}

interface PictureItem {
  outpoint: string
  name: string
  tags: string[]
  scope: 'public' | 'private'
  use?: string
}

/**
 * One mark is enough: a known kind, or the id of the images collection, either on the item itself
 * or in its `meta`.
 */
const isPicture = (item: unknown): boolean =>
  KINDS.includes(String(pick(item, 'meta', 'p'))) ||
  pick(item, 'collectionId') === IMAGES.id ||
  pick(item, 'meta', 'collectionId') === IMAGES.id

const nameOf = (item: unknown): string =>
  readAs(words, pick(item, 'meta', 'name')) ?? readAs(words, pick(item, 'name')) ?? 'a picture'

/**
 * Prefers `image` to `outpoint`, and turns "<txid>.0" into "<txid>_0". Empty tags are dropped,
 * since splitting an empty text still gives one part. `use` is left out entirely unless it is a
 * text.
 */
function readItem(item: unknown): PictureItem {
  const use = pick(item, 'meta', 'use')
  return {
    outpoint: String(pick(item, 'image') || pick(item, 'outpoint') || '').replace('.', '_'),
    name: nameOf(item),
    tags: String(pick(item, 'meta', 'tags') ?? '')
      .split(',')
      .map((tag) => tag.trim())
      .filter(Boolean),
    scope: pick(item, 'meta', 'scope') === 'private' ? 'private' : 'public',
    ...(typeof use === 'string' && { use }),
  }
}

/** The pictures that an address holds. */
export async function listPictures(address: string): Promise<PictureItem[]> {
  // The items may have any shape here, because `isPicture` and `readItem` look for each value
  // themselves.
  const held = record({ others: listOf(anything) })
  const { others } = await askReader(`/api/wallet/${encodeURIComponent(address)}`, held)
  return others.filter(isPicture).map(readItem)
}
