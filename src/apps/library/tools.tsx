/*
 * Lays out the search field, the wallet and order menus and the button that looks again. The
 * choices live in `order` and the search in the parent; only the text being typed is held here.
 */
import { startTransition, useState } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { PillSelect } from '#ui/controls/pill-select.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Icon } from '#ui/icon.tsx'
import type { LibraryItem } from './data/items.ts'
import { ALL_WALLETS, type Order, SORTS } from './data/use-order.ts'
import styles from './library.module.css'

interface ToolsProps {
  items: readonly LibraryItem[]
  order: Order
  search: string
  onSearch: (text: string) => void
  onLookAgain: () => void
}

/** The tools at the top of the Library: search, wallets, order, and the button "Look again". */
export function Tools({ items, order, search, onSearch, onLookAgain }: ToolsProps) {
  // The wallet menu appears from two wallets on, since with one there is nothing to choose
  // between.
  const { walletIds } = order
  return (
    <div className={styles.top}>
      <Find search={search} onSearch={onSearch} />
      <div className={styles.tools}>
        {walletIds.length > 1 && (
          <PillSelect
            label="Showing"
            options={[
              [ALL_WALLETS, 'all your wallets'],
              ...walletIds.map((id) => [id, walletName(items, id)] as const),
            ]}
            value={order.scope}
            onChange={order.changeScope}
          />
        )}
        <PillSelect label="Order" options={SORTS} value={order.sort} onChange={order.changeSort} />
        <IconButton label="Look again" onClick={onLookAgain}>
          <Icon name="resync" size={18} />
        </IconButton>
      </div>
    </div>
  )
}

/** Shows typed letters at once; the list follows when the page has time. */
function Find({ search, onSearch }: { search: string; onSearch: (text: string) => void }) {
  // `search` only seeds the field; from then on the field shows its own text.
  const [text, setText] = useState(search)
  return (
    <Search
      label="Search the Library"
      placeholder="search names, tags, collections and types"
      value={text}
      onChange={(next) => {
        // Set outside the transition, because a controlled input must be updated urgently or
        // typing would lag.
        setText(next)
        startTransition(() => onSearch(next))
      }}
    />
  )
}

/**
 * The name is read from the first item of that wallet, so a wallet without items is called "a
 * wallet".
 */
const walletName = (items: readonly LibraryItem[], id: string): string =>
  items.find(({ sourceId }) => sourceId === id)?.wallet || 'a wallet'
