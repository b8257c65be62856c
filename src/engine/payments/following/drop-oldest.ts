/** Drops entries from before `since`, then the oldest until `most` are left: a map keeps its entries in order. */
export function dropOldest<Entry extends { at: number }>(map: Map<string, Entry>, most: number, since: number): void {
  for (const [key, { at }] of map) if (at < since) map.delete(key)
  for (const key of map.keys()) {
    if (map.size <= most) return
    map.delete(key)
  }
}
