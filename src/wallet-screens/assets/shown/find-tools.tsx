/*
 * Draws the search field, the filter menus and the row of buttons above a list of pieces. The
 * filters belong to the parent: each change sends a complete new `Filters` object through
 * `onFilters`. Local state holds just the typed text, until the parent catches up, and whether the
 * menus were opened.
 */
import { type ReactNode, startTransition, useOptimistic, useState } from 'react'
import { Select } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Icon } from '#ui/icon.tsx'
import { type Filters, filtersOn, NO_FILTERS } from './filters.ts'
import styles from './tools.module.css'

interface FindToolsProps {
  filters: Filters
  onFilters: (filters: Filters) => void
  labels: readonly string[]
  wallets: readonly (readonly [id: string, name: string])[]
  /** More buttons, shown after "Filter" and "Clear". */
  children: ReactNode
}

/** Finds pieces by words, collection and wallet. */
export function FindTools({ filters, onFilters, labels, wallets, children }: FindToolsProps) {
  // Nothing here sets this back to false, so the menus stay after "Clear".
  const [opened, setOpened] = useState(false)
  const { search, collection, sourceId } = filters
  // A typed letter shows at once. With thousands of pieces, the list follows a moment later.
  const [typed, setTyped] = useOptimistic(search)
  // The optimistic value has to be set inside the transition. It shows `text` while the slower
  // update runs, then gives way to `search` from the parent.
  const find = (text: string) =>
    startTransition(() => {
      setTyped(text)
      onFilters({ ...filters, search: text })
    })
  // With a single collection and a single wallet there is nothing to choose between.
  const canFilter = labels.length > 1 || wallets.length > 1
  // `filtersOn` leaves out the search text, so that is checked separately.
  const isSet = search !== '' || filtersOn(filters) > 0
  // A menu also appears when its filter is set from elsewhere, such as by choosing a trait in a
  // piece's details, so the user can see and undo it.
  const withCollections = labels.length > 1 && (opened || collection !== '')
  const withWallets = wallets.length > 1 && (opened || sourceId !== '')
  return (
    <>
      <Search label="Search names, collections, traits, wallets…" value={typed} onChange={find} />
      <div className={styles.row}>
        {canFilter && !opened && !collection && !sourceId && (
          <Pill onClick={() => setOpened(true)}>
            <Icon name="filter" size={16} />
            Filter
          </Pill>
        )}
        {isSet && <Pill onClick={() => onFilters(NO_FILTERS)}>Clear</Pill>}
        {children}
      </div>
      {(withCollections || withWallets) && (
        <div className={styles.selects}>
          {withCollections && (
            <Select
              label="Collection"
              hideLabel
              options={[['', 'All collections'], ...labels.map((label) => [label, label] as const)]}
              value={collection}
              onChange={(label) => onFilters({ ...filters, collection: label })}
            />
          )}
          {withWallets && (
            <Select
              label="Wallet"
              hideLabel
              options={[['', 'All wallets'], ...wallets]}
              value={sourceId}
              onChange={(id) => onFilters({ ...filters, sourceId: id })}
            />
          )}
        </div>
      )}
    </>
  )
}
