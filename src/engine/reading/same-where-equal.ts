/**
 * Returns the new list, but with the old objects wherever nothing has changed, or the old list itself if nothing has
 * changed at all. That way, screens only redraw what is new.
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

/** Whether two records have the same values. A missing field counts as undefined. */
function sameFields<Item extends object>(a: Item, b: Item): boolean {
  if (a === b) return true
  // Compare the fields without making lists of them: there may be fifty thousand pairs of records.
  for (const field in a) if (a[field] !== b[field]) return false
  for (const field in b) if (a[field] !== b[field]) return false
  return true
}
