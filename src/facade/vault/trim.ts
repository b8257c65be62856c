import type { WalletContents } from '#common/types/wallet-file.ts'

/** How many entries of each asset list a saved wallet keeps. The others are read from the chain again. */
const MAX_SNAPSHOT_ITEMS = 2_000

const MAX_COLLECTIONS = 500
const MAX_PROTECTED = 4 * MAX_SNAPSHOT_ITEMS

/**
 * Shortens the asset lists of a wallet's contents, so that the file stays small. All coins are kept. Shortens a copy,
 * because the open wallet may write its whole lists into `contents` again while the key of the file is made.
 */
export function trimSnapshot(contents: WalletContents): WalletContents {
  const { snapshot } = contents
  if (!snapshot) return contents
  const cut = new Set(snapshot.cut)
  // Keep both ends of a list. The next read may only list the newest pieces, and strangers can send thousands of those.
  const keep = <Item extends { address?: string }>(items: Item[]): Item[] => {
    const half = MAX_SNAPSHOT_ITEMS / 2
    const extra = Math.max(0, items.length - MAX_SNAPSHOT_ITEMS)
    for (const item of items.slice(half, half + extra)) if (item.address) cut.add(item.address)
    return items.toSpliced(half, extra)
  }
  const trimmed = {
    ...snapshot,
    ordinals: keep(snapshot.ordinals),
    unknown: keep(snapshot.unknown),
    sigils: keep(snapshot.sigils),
    tokens: keep(snapshot.tokens),
    collections: snapshot.collections.slice(0, MAX_COLLECTIONS),
    protectedOutpoints: snapshot.protectedOutpoints.slice(0, MAX_PROTECTED),
    ...(cut.size > 0 && { cut: [...cut] }),
  }
  return { ...contents, snapshot: trimmed }
}
