// Filters the items by words, wallet, collection and traits.
import { searchWords } from '#pieces/search-words.ts'
import type { AssetItem } from '../items/item.ts'

export interface Filters {
  search: string
  /** The collection to show; all of them if empty. */
  collection: string
  sourceId: string
  /** The chosen values of traits, for each collection. */
  traits: Readonly<Record<string, Readonly<Record<string, string>>>>
}

export const NO_FILTERS: Filters = { search: '', collection: '', sourceId: '', traits: {} }

export const filtersOn = ({ collection, sourceId, traits }: Filters): number =>
  Object.values(traits).reduce((sum, chosen) => sum + Object.keys(chosen).length, 0) +
  Number(collection !== '') +
  Number(sourceId !== '')

/** The search looks through names, collections, wallets and traits. */
const { having, readAhead } = searchWords(({ name, collection, wallet, attributes }: AssetItem) => {
  let text = `${name}\n${collection}\n${wallet}`
  for (const trait of attributes) text += `\n${trait.name}\n${trait.value}`
  return text
})

export { readAhead }

export function shownItems(
  items: readonly AssetItem[],
  { search, collection, sourceId, traits }: Filters,
): readonly AssetItem[] {
  const text = search.trim().toLowerCase()
  const named = text ? having(items, text) : items
  const chosen = new Map(Object.entries(traits).filter(([, values]) => Object.keys(values).length > 0))
  const found =
    !collection && !sourceId && chosen.size === 0
      ? named
      : named.filter((item) => {
          if (sourceId && item.sourceId !== sourceId) return false
          if (collection && item.collection !== collection) return false
          const wanted = chosen.get(item.collection)
          return !wanted || Object.entries(wanted).every(([name, value]) => hasTrait(item, name, value))
        })
  // Return the same array if nothing is filtered out, so that React does not draw the list again.
  return found.length === items.length ? items : found
}

const hasTrait = ({ attributes }: AssetItem, name: string, value: string): boolean =>
  attributes.some((attribute) => attribute.name === name && attribute.value === value)

type Trait = readonly [name: string, values: readonly string[]]

// The traits in each list of items. They are kept because they are needed each time a collection is drawn.
const traits = new WeakMap<readonly AssetItem[], readonly Trait[]>()

/** Returns the traits by which the user can filter the items: those with 2 to 399 different values. */
export function traitsOf(items: readonly AssetItem[]): readonly Trait[] {
  const known = traits.get(items) ?? readTraits(items)
  traits.set(items, known)
  return known
}

function readTraits(items: readonly AssetItem[]): Trait[] {
  const found = new Map<string, Set<string>>()
  for (const { attributes } of items)
    for (const { name, value } of attributes) {
      const values = found.get(name) ?? new Set()
      found.set(name, values.add(value))
    }
  return [...found]
    .filter(([, values]) => values.size > 1 && values.size < 400)
    .map(([name, values]): Trait => [name, [...values].sort()])
    .sort(([a], [b]) => a.localeCompare(b))
}
