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
  const known = new Map(before.map((item) => [keyOf(item), item]))
  const list = after.map((item) => {
    const twin = known.get(keyOf(item))
    return twin && sameFields(twin, item) ? twin : item
  })
  return isBefore(list) ? before : list
}

function sameFields<Item extends object>(a: Item, b: Item): boolean {
  if (a === b) return true
  const fields = Object.keys({ ...a, ...b }) as (keyof Item)[]
  return fields.every((field) => a[field] === b[field])
}
