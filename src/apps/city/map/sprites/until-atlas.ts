// What is made of pictures is kept only until the sheets arrive: from then on there are better ones.

const kept = new Set<Map<string, unknown>>()

export function keptUntilAtlas<Value>(): Map<string, Value> {
  const cache = new Map<string, Value>()
  kept.add(cache)
  return cache
}

export function forgetAll(): void {
  for (const cache of kept) cache.clear()
}
