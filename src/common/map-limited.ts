/**
 * Runs `work` on every item of a list, at most `limit` at a time, and returns the results in the list's order. If one
 * item fails, no further ones are started, and the whole call fails.
 */
export async function mapLimited<Item, Result>(
  items: readonly Item[],
  limit: number,
  work: (item: Item, index: number) => Promise<Result>,
  onProgress?: (done: number, total: number) => void,
): Promise<Result[]> {
  const results: Result[] = []
  const waiting = items.entries()
  let done = 0
  let failed = false
  const worker = async () => {
    // The workers share one iterator: each takes the next item.
    for (const [index, item] of waiting) {
      try {
        results[index] = await work(item, index)
      } catch (error) {
        failed = true
        throw error
      }
      if (failed) return
      onProgress?.(++done, items.length)
    }
  }
  await Promise.all(Array.from({ length: Math.max(1, Math.min(limit, items.length)) }, worker))
  return results
}
