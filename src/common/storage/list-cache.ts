// Lists and small choices, kept while the wallet is open, so that a screen shown again has them at once.
const MOST = 100

const lists = new Map<string, unknown>()
let term = 0

/** The caller has to know the type of what was stored. */
export const listCacheGet = <Value>(key: string): Value | undefined => lists.get(key) as Value | undefined

/** Keeps a value. If there are too many, the one that was stored longest ago goes. */
export function listCachePut(key: string, value: unknown): void {
  lists.delete(key)
  lists.set(key, value)
  const [oldest] = lists.keys()
  if (lists.size > MOST && oldest !== undefined) lists.delete(oldest)
}

/** Call this when the wallet is locked. `listCacheTerm` then changes, so a list that is still being read is not kept. */
export function listCacheClear(): void {
  lists.clear()
  term += 1
}

export const listCacheTerm = (): number => term
