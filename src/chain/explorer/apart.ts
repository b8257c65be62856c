// Gives each wallet that is kept apart requests of its own: an explorer that sees two addresses in one request knows
// that they belong together.

/** How many addresses or txids one request may name. */
const PART_SIZE = 20

const SHARED = ''

/** For wallets that are kept apart: address or txid → the wallet's id. */
type ApartKeys = ReadonlyMap<string, string>

export function chunk<T>(list: readonly T[], size = PART_SIZE): T[][] {
  const slices: T[][] = []
  for (let i = 0; i < list.length; i += size) slices.push(list.slice(i, i + size))
  return slices
}

export type ApartLookup = () => ApartKeys | null | undefined

export class ApartGroups {
  private readonly lookup: ApartLookup
  /** Txid → id of the wallet that is kept apart, learned from the explorer's answers. */
  private readonly learned = new Map<string, string>()

  constructor(lookup: ApartLookup) {
    this.lookup = lookup
  }

  /** Groups the items: only those in the same group may share a request. */
  split<T>(items: readonly T[], keyOf: (item: T) => string): T[][] {
    const known = this.lookup()
    if (!known?.size && this.learned.size === 0) return [[...items]]
    const groups = new Map<string, T[]>()
    for (const item of items) {
      const key = keyOf(item)
      const owner = known?.get(key) ?? this.learned.get(key.toLowerCase()) ?? SHARED
      const group = groups.get(owner)
      if (group) group.push(item)
      else groups.set(owner, [item])
    }
    return [...groups.values()]
  }

  /**
   * Divides the items into requests. `split` is true if they belong to several groups; their order may then have
   * changed.
   */
  parts(items: readonly string[]): { parts: string[][]; split: boolean } {
    const groups = this.split(items, (item) => item)
    return { parts: groups.flatMap((group) => chunk(group)), split: groups.length > 1 }
  }

  /**
   * Remembers which transactions were found at an address of a wallet that is kept apart, so that requests about them
   * are kept apart, too.
   */
  learn(address: string, txids: readonly string[]): void {
    const owner = this.lookup()?.get(address)
    if (owner) for (const txid of txids) this.learned.set(txid.toLowerCase(), owner)
  }
}
