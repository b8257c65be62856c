/**
 * A list read again, with the records of the old one where nothing changed; the old list itself when that is everywhere.
 * So screens draw only what is new.
 */
export function sameWhereEqual<Item extends object>(
  before: Item[],
  after: readonly Item[],
  keyOf: (item: Item) => string,
): Item[] {
  const isBefore = (list: readonly Item[]) =>
    list.length === before.length && list.every((item, place) => item === before[place])
  if (isBefore(after)) return before
  let byKey: Map<string, Item> | null = null
  const twinOf = (item: Item, place: number): Item | undefined => {
    const key = keyOf(item)
    const there = before[place]
    // Most lists come back in their old order.
    if (there && keyOf(there) === key) return there
    byKey ??= new Map(before.map((one) => [keyOf(one), one]))
    return byKey.get(key)
  }
  const list = after.map((item, place) => {
    const twin = twinOf(item, place)
    return twin && sameFields(twin, item) ? twin : item
  })
  return isBefore(list) ? before : list
}

/** A missing field is one that is undefined. */
function sameFields<Item extends object>(a: Item, b: Item): boolean {
  if (a === b) return true
  // No list of the fields is made: there may be fifty thousand pairs.
  for (const field in a) if (a[field] !== b[field]) return false
  for (const field in b) if (a[field] !== b[field]) return false
  return true
}
