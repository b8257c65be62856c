// Lists and small choices, kept while the wallet is unlocked, so that a screen shown again has them at once.
const MOST = 100

const lists = new Map<string, unknown>()
let term = 0

/** Returns the value stored under a key. Its type is not checked. */
export const listCacheGet = <Value>(key: string): Value | undefined => lists.get(key) as Value | undefined

/** Keeps a value. If there are too many, the one that was stored longest ago goes. */
export function listCachePut(key: string, value: unknown): void {
  lists.delete(key)
  lists.set(key, value)
  const [oldest] = lists.keys()
  if (lists.size > MOST && oldest !== undefined) lists.delete(oldest)
}

/**
 * Removes everything when the wallet is locked. Don't store a list if `listCacheTerm` has changed since you began to
 * read it: the wallet was locked in between.
 */
export function listCacheClear(): void {
  lists.clear()
  term += 1
}

export const listCacheTerm = (): number => term
