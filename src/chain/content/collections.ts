// The collections that the network's own apps put their inscriptions in, and the labels such a piece must carry.
import { Failure } from '#common/errors.ts'
import type { InscriptionMap } from '#common/types/wallet.ts'

export const NETWORK_COLLECTIONS = {
  images: { id: 'quenrix-images-v1', name: 'Quenrix Images' },
  videos: { id: 'quenrix-videos-v1', name: 'Quenrix Videos' },
  tods: { id: 'quenrix-tods-v1', name: 'Quenrix Tods' },
  caches: { id: 'quenrix-caches-v1', name: 'Quenrix Caches' },
  files: { id: 'quenrix-files-v1', name: 'Quenrix Files' },
  tokens: { id: 'quenrix-tokens-v1', name: 'Quenrix Tokens' },
  music: { id: 'quenrix-music-v1', name: 'Quenrix Music' },
} as const

const names = new Map<string, string>(Object.values(NETWORK_COLLECTIONS).map(({ id, name }) => [id, name]))

/** The name of one of the `NETWORK_COLLECTIONS`; null for any other id. Some pieces carry only the id. */
export const networkCollectionName = (id: string | null): string | null => (id && names.get(id)) || null

/** Whether a piece is a whole website, packed into one inscription. */
export const isPackedSite = (map: InscriptionMap | null): boolean =>
  map?.collectionId === NETWORK_COLLECTIONS.files.id && map.type === 'site'

/** The collection of the Skorvy Library's memes. They also carry this id as their `libraryId`. */
export const MEME_COLLECTION_ID = '9d32b88fa2ac2e4bfeb7dc0e4fff1bda'

export const DEEDS_COLLECTION_ID = 'quenrix-deeds-v1'
export const NAMES_COLLECTION_ID = 'quenrix-names-v1'

/** The collection of the network's user numbers. Whoever holds one of its pieces has the number on it. */
export const NUMBERS_COLLECTION_ID = 'bcbc10ef561dfbc0648b4d5bfdbace6d'

const REQUIRED = [
  ['name', 'an inscription must have a name'],
  ['app', 'an inscription must name its app'],
  ['type', 'an inscription must have a type'],
] as const

/** The labels of a new piece of a collection; throws if a required one is missing. */
export function makeCollectionItemMeta(labels: InscriptionMap): InscriptionMap {
  if (!labels.collectionId && !labels.libraryId)
    throw new Failure('invalid', 'an inscription must name its collection (collectionId)')
  for (const [name, missing] of REQUIRED) if (!labels[name]) throw new Failure('invalid', missing)
  return { subType: 'collectionItem', ...labels }
}
