// Keeps what was made from pictures only until the sheets arrive, because the sheets bring better pictures.

const kept = new Set<Map<string, unknown>>()

export function keptUntilAtlas<Value>(): Map<string, Value> {
  const cache = new Map<string, Value>()
  kept.add(cache)
  return cache
}

export function forgetAll(): void {
  for (const cache of kept) cache.clear()
}
