import { useState } from 'react'
import type { AssetItem } from '../items/item.ts'

export interface Picking {
  on: boolean
  /** The picked items, by their outpoint. */
  picked: ReadonlyMap<string, AssetItem>
  toggleMode: () => void
  toggle: (item: AssetItem) => void
  /** Picks these items as well. */
  add: (items: readonly AssetItem[]) => void
  pickOnly: (items: readonly AssetItem[]) => void
}

/** Holds the items that the user has picked in order to send or sell them together. */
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
    pickOnly: (items) => setPicked(new Map(byKey(items))),
  }
}
