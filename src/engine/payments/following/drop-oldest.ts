/** Drops entries older than a time, then the oldest beyond `most`: a map keeps the order of insertion. */
export function dropOldest<Entry extends { at: number }>(map: Map<string, Entry>, most: number, since: number): void {
  for (const [key, { at }] of map) if (at < since) map.delete(key)
  for (const key of map.keys()) {
    if (map.size <= most) return
    map.delete(key)
  }
}
