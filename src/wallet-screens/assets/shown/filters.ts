// Which items are shown: by words, wallet, collection and traits.
import { searchWords } from '#common/search-words.ts'
import type { AssetItem } from '../items/item.ts'

export interface Filters {
  search: string
  /** Empty: all. */
  collection: string
  sourceId: string
  /** Trait name → value, by group label. */
  traits: Readonly<Record<string, Readonly<Record<string, string>>>>
}

export const NO_FILTERS: Filters = { search: '', collection: '', sourceId: '', traits: {} }

export const filtersOn = ({ collection, sourceId, traits }: Filters): number =>
  Object.values(traits).reduce((sum, chosen) => sum + Object.keys(chosen).length, 0) +
  Number(collection !== '') +
  Number(sourceId !== '')

/** The search looks through names, collections and traits. */
const { wordsOf, readAhead } = searchWords(({ name, collection, attributes }: AssetItem) => {
  let text = `${name}\n${collection}`
  for (const trait of attributes) text += `\n${trait.name}\n${trait.value}`
  return text
})

export { readAhead }

export function shownItems(
  items: readonly AssetItem[],
  { search, collection, sourceId, traits }: Filters,
  walletName: (id: string) => string,
): readonly AssetItem[] {
  const text = search.trim().toLowerCase()
  const chosen = new Map(Object.entries(traits).filter(([, values]) => Object.keys(values).length > 0))
  if (!text && !collection && !sourceId && chosen.size === 0) return items
  const named = new Map<string, boolean>()
  const inWallet = (id: string) => {
    const known = named.get(id) ?? walletName(id).toLowerCase().includes(text)
    named.set(id, known)
    return known
  }
  const found = items.filter((item) => {
    if (sourceId && item.sourceId !== sourceId) return false
    if (collection && item.collection !== collection) return false
    const wanted = chosen.get(item.collection)
    if (wanted && !Object.entries(wanted).every(([name, value]) => hasTrait(item, name, value))) return false
    return !text || wordsOf(item).includes(text) || inWallet(item.sourceId)
  })
  // The same list is drawn without any work.
  return found.length === items.length ? items : found
}

const hasTrait = ({ attributes }: AssetItem, name: string, value: string): boolean =>
  attributes.some((attribute) => attribute.name === name && attribute.value === value)

/** Traits with more than one value, and fewer than 400: one of them tells apart. */
export function traitsOf(items: readonly AssetItem[]): [name: string, values: string[]][] {
  const found = new Map<string, Set<string>>()
  for (const { attributes } of items)
    for (const { name, value } of attributes) {
      const values = found.get(name) ?? new Set()
      found.set(name, values.add(value))
    }
  return [...found]
    .filter(([, values]) => values.size > 1 && values.size < 400)
    .map(([name, values]): [string, string[]] => [name, [...values].sort()])
    .sort(([a], [b]) => a.localeCompare(b))
}
