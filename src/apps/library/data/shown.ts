// Which pieces the Library shows, and in which order.

import { mediaKindOf } from '#pieces/facts/content.ts'
import type { ShelfId } from '#pieces/facts/shelves.ts'
import { searchWords } from '#pieces/search-words.ts'
import type { LibraryItem } from './items.ts'

const names = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })
export const compareNames = (a: { name: string }, b: { name: string }): number => names.compare(a.name, b.name)

const kindOf = ({ contentType }: LibraryItem) => `${mediaKindOf(contentType)} ${contentType ?? ''}`

export const LIBRARY_SORTS = {
  new: 'Newest',
  name: 'Name A–Z',
  'name-desc': 'Name Z–A',
  big: 'Biggest',
  kind: 'Kind',
} as const
export type LibrarySort = keyof typeof LIBRARY_SORTS

const ORDERS: Readonly<Record<Exclude<LibrarySort, 'new'>, (a: LibraryItem, b: LibraryItem) => number>> = {
  name: compareNames,
  'name-desc': (a, b) => compareNames(b, a),
  big: (a, b) => (b.size ?? 0) - (a.size ?? 0),
  kind: (a, b) => kindOf(a).localeCompare(kindOf(b)) || compareNames(a, b),
}

export const sortedItems = (items: readonly LibraryItem[], sort: LibrarySort): readonly LibraryItem[] =>
  sort === 'new' ? items : items.toSorted(ORDERS[sort])

const { wordsOf, having, readAhead } = searchWords(({ name, chainName, tags, collection, contentType }: LibraryItem) =>
  [name, chainName, ...tags, collection, contentType].join('\n'),
)

export { readAhead }

export const collectionOf = ({ collection }: LibraryItem): string => collection ?? 'Unnamed'

/**
 * The place in the Library where the user is. `folder` is null at the top of their folders. If no field is set, all
 * pieces are shown.
 */
export interface Place {
  shelf?: ShelfId
  collection?: string
  folder?: string | null
}

interface Wanted {
  place: Place
  search: string
  /** Piece → its folder. */
  put: Readonly<Record<string, string>>
  /** If given, only pieces for which this is true are shown. */
  only?: (item: LibraryItem) => boolean
}

export function shownItems(
  items: readonly LibraryItem[],
  { place, search, put, only }: Wanted,
): readonly LibraryItem[] {
  const { shelf, collection, folder } = place
  // The top level of the user's folders holds only folders, and no pieces.
  if (folder === null) return []
  const text = search.trim().toLowerCase()
  if (!shelf && !folder && !text && !only) return items
  // The search may be the beginning of a piece's outpoint.
  const mayBeKey = /^[\da-f]+(_\d*)?$/.test(text)
  const named = text && !mayBeKey ? having(items, text) : items
  return named.filter(
    (item) =>
      (!only || only(item)) &&
      (!folder || put[item.origin] === folder) &&
      (!shelf || item.folder === shelf) &&
      (!collection || collectionOf(item) === collection) &&
      (!mayBeKey || wordsOf(item).includes(text) || item.key.startsWith(text)),
  )
}
