// Keeps what was made from the city's pictures. All of it is forgotten once, when the sheets of pictures have loaded,
// because they bring better ones.

const kept = new Set<Map<string, unknown>>()

export function keptUntilAtlas<Value>(): Map<string, Value> {
  const cache = new Map<string, Value>()
  kept.add(cache)
  return cache
}

export function forgetAll(): void {
  for (const cache of kept) cache.clear()
}
