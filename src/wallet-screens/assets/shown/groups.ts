// Groups items by collection, and divides the groups into rows for a long list.
import type { AssetItem } from '../items/item.ts'

const OPEN_AT_MOST = 24
const DRAWN_AT_MOST = 300

export interface Group {
  label: string
  items: readonly AssetItem[]
  /** The group's items again, divided by wallet. */
  wallets: readonly (readonly [sourceId: string, items: readonly AssetItem[]])[]
}

function grouped(items: readonly AssetItem[], keyOf: (item: AssetItem) => string): Map<string, AssetItem[]> {
  const groups = new Map<string, AssetItem[]>()
  for (const item of items) {
    const key = keyOf(item)
    const group = groups.get(key)
    if (group) group.push(item)
    else groups.set(key, [item])
  }
  return groups
}

// The groups of each list of items. The home screen and the assets page share them.
const members = new WeakMap<readonly AssetItem[], ReadonlyMap<string, readonly AssetItem[]>>()
const groups = new WeakMap<readonly AssetItem[], Group[]>()

export function byLabel(items: readonly AssetItem[]): ReadonlyMap<string, readonly AssetItem[]> {
  const known = members.get(items) ?? grouped(items, ({ collection }) => collection)
  members.set(items, known)
  return known
}

/** Groups the items by collection, the largest group first. */
export function groupsOf(items: readonly AssetItem[]): Group[] {
  const known =
    groups.get(items) ??
    [...byLabel(items)]
      .map(([label, all]) => ({ label, items: all, wallets: [...grouped(all, ({ sourceId }) => sourceId)] }))
      .sort((a, b) => b.items.length - a.items.length)
  groups.set(items, known)
  return known
}

/** Whether a group is open. Until the user opens or closes it, that depends on its size. */
const isOpen = ({ label, items }: Group, chosen: Readonly<Record<string, boolean>>): boolean =>
  chosen[label] ?? items.length <= OPEN_AT_MOST

export type AssetRow = { key: string; group: Group } & (
  | { kind: 'head'; open: boolean }
  /** A row with the collection's description, and with tools to pick, buy and filter its pieces. */
  | { kind: 'tools' }
  | { kind: 'wallet'; sourceId: string; count: number }
  | { kind: 'tiles'; items: readonly AssetItem[] }
  /** A row with a button to show all `count` items, since only some of them are shown. */
  | { kind: 'more'; sourceId: string; count: number }
)

/** The key for the pieces that one wallet holds of one collection. */
export const partKey = (label: string, sourceId: string): string => `${label}|${sourceId}`

interface Drawn {
  /** The groups that the user opened (true) or closed (false), by label. */
  chosen: Readonly<Record<string, boolean>>
  /** The long lists of pieces that the user wants to see in full, by `partKey`. */
  whole: ReadonlySet<string>
  columns: number
  withTools: boolean
}

/** The rows to draw, with `columns` tiles side by side. */
export function rowsOf(groups: readonly Group[], { chosen, whole, columns, withTools }: Drawn): AssetRow[] {
  return groups.flatMap((group): AssetRow[] => {
    const { label, wallets } = group
    const open = isOpen(group, chosen)
    const rows: AssetRow[] = [{ kind: 'head', key: label, group, open }]
    if (!open) return rows
    if (withTools) rows.push({ kind: 'tools', key: `${label}|tools`, group })
    for (const [sourceId, items] of wallets) {
      const key = partKey(label, sourceId)
      if (wallets.length > 1) rows.push({ kind: 'wallet', key, group, sourceId, count: items.length })
      const drawn = whole.has(key) ? items : items.slice(0, DRAWN_AT_MOST)
      for (let at = 0; at < drawn.length; at += columns)
        rows.push({ kind: 'tiles', key: `${key}|${drawn[at]?.key}`, group, items: drawn.slice(at, at + columns) })
      if (drawn.length < items.length)
        rows.push({ kind: 'more', key: `${key}|more`, group, sourceId, count: items.length })
    }
    return rows
  })
}
