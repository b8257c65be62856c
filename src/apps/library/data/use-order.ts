// Which wallet's pieces the user is looking at, and in which order. Both are kept on this device.
import { useMemo, useState } from 'react'
import { readStored, readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { isAtHand, type LibraryItem } from './items.ts'
import { LIBRARY_SORTS, type LibrarySort, sortedItems } from './shown.ts'

/**
 * Both keys hold JSON, written by changeSort and changeScope below and read once, when useOrder
 * first runs.
 */
const SORT_KEY = 'quenrix.library.sort'
const SCOPE_KEY = 'quenrix.library.scope'
export const SORTS = Object.entries(LIBRARY_SORTS) as [LibrarySort, string][]
export const ALL_WALLETS = 'all'

/**
 * Looking the stored value up in SORTS means that nothing stored, or an id that is not a known
 * sort, gives 'new'.
 */
const storedSort = (): LibrarySort => SORTS.find(([id]) => id === readStoredJson(SORT_KEY))?.[0] ?? 'new'
const storedScope = (): string => (readStored(SCOPE_KEY) ? String(readStoredJson(SCOPE_KEY)) : ALL_WALLETS)

export type Order = ReturnType<typeof useOrder>

export function useOrder(items: readonly LibraryItem[]) {
  const [sort, setSort] = useState(storedSort)
  const [chosen, setChosen] = useState(storedScope)
  // Items without a sourceId add nothing, and each wallet is listed once, in the order its first
  // piece appears.
  const walletIds = useMemo(() => [...new Set(items.flatMap(({ sourceId }) => sourceId ?? []))], [items])
  // The choice stays in state while no item comes from that wallet, such as before the items have
  // loaded. Until one does, all wallets are shown, and then the choice applies again.
  const scope = walletIds.includes(chosen) ? chosen : ALL_WALLETS
  const inScope = useMemo(
    () => (scope === ALL_WALLETS ? items : items.filter((item) => !isAtHand(item) || item.sourceId === scope)),
    [items, scope],
  )
  const sorted = useMemo(() => sortedItems(inScope, sort), [inScope, sort])
  return {
    walletIds,
    /** A wallet's id, or `ALL_WALLETS`. */
    scope,
    sort,
    inScope,
    sorted,
    changeScope(next: string) {
      setChosen(next)
      writeStoredJson(SCOPE_KEY, next)
    },
    changeSort(next: LibrarySort) {
      setSort(next)
      writeStoredJson(SORT_KEY, next)
    },
  }
}
