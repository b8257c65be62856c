/**
 * Drops the entries from before `since`, then the oldest ones until no more than `most` are left. The map must hold the
 * oldest first.
 */
export function dropOldest<Entry extends { at: number }>(map: Map<string, Entry>, most: number, since: number): void {
  for (const [key, { at }] of map) if (at < since) map.delete(key)
  for (const key of map.keys()) {
    if (map.size <= most) return
    map.delete(key)
  }
}
