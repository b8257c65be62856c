// First pages of lists, kept while the wallet is open, so that a list shown again comes up at once.
const MOST = 100

const lists = new Map<string, unknown>()
let term = 0

/** Whoever put it there knows its type. */
export const listCacheGet = <Value>(key: string): Value | undefined => lists.get(key) as Value | undefined

/** The list that was stored longest ago makes room. */
export function listCachePut(key: string, value: unknown): void {
  lists.delete(key)
  lists.set(key, value)
  const [oldest] = lists.keys()
  if (lists.size > MOST && oldest !== undefined) lists.delete(oldest)
}

/** For a lock: whoever waits for a list then sees by `listCacheTerm` that it is nobody's any more. */
export function listCacheClear(): void {
  lists.clear()
  term += 1
}

export const listCacheTerm = (): number => term
