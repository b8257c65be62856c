import { useState } from 'react'
import type { AssetItem } from '../items/item.ts'

export interface Picking {
  on: boolean
  /** By key. */
  picked: ReadonlyMap<string, AssetItem>
  toggleMode: () => void
  toggle: (item: AssetItem) => void
  /** Picks more items, and keeps those that are picked. */
  add: (items: readonly AssetItem[]) => void
  /** Replaces the picked items with others. */
  pick: (items: readonly AssetItem[]) => void
}

/** Picks several pieces, to do something with all of them. They stay picked when the tab changes. */
export function usePicking(): Picking {
  const [on, setOn] = useState(false)
  const [picked, setPicked] = useState<ReadonlyMap<string, AssetItem>>(new Map())
  const byKey = (items: readonly AssetItem[]) => items.map((item) => [item.key, item] as const)
  return {
    on,
    picked,
    toggleMode: () => {
      setOn(!on)
      setPicked(new Map())
    },
    toggle: (item) =>
      setPicked((before) => {
        const next = new Map(before)
        if (!next.delete(item.key)) next.set(item.key, item)
        return next
      }),
    add: (items) => setPicked((before) => new Map([...before, ...byKey(items)])),
    pick: (items) => setPicked(new Map(byKey(items))),
  }
}
