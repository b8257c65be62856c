// The market's first page: a search, buttons for the market's other pages, categories, and what is for sale.
import type { ReactNode } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { CARDS_CATEGORY } from '#people/market/cards.ts'
import { MARKET_CATEGORIES, type MarketListing } from '#people/market/listing.ts'
import { ORDINALS_CATEGORY } from '#people/market/ordinals.ts'
import type { Filter } from '#people/market/reading.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Empty } from '#ui/empty.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { ReadView } from '#ui/read-view.tsx'
import type { News, Work } from '#ui/use-work.ts'
import styles from '../market.module.css'
import { OrdinalListings } from '../ordinals/ordinal-listings.tsx'
import { Tile } from './tile.tsx'
import type { Listings } from './use-listings.ts'

/**
 * Stands for "no category" among the tabs only. In the filter that is null, so the name is
 * translated in both directions.
 */
const ALL = 'all'
/**
 * Tab keys with their labels. The tabs' order follows the order of these entries, and a market
 * category with the same key as an earlier entry would replace its label.
 */
const CATEGORIES: Readonly<Record<string, string>> = {
  [ALL]: ALL,
  [ORDINALS_CATEGORY]: 'ordinals for sale',
  ...Object.fromEntries(MARKET_CATEGORIES.map((name) => [name, name])),
}

interface FrontProps {
  /** The user's identity address, once it is known. */
  me: string | null
  /**
   * Owned by the parent. The search and the tabs each replace one part and keep the other, so a
   * search survives a change of category.
   */
  filter: Filter
  onFilter: (filter: Filter) => void
  listings: Listings
  /**
   * Shared by the ordinals and the other listings.
   */
  work: Work
  tell: (news: News) => void
  /** The buttons that lead to the market's other pages. */
  places: ReactNode
  open: (listing: MarketListing) => void
  sell: () => void
}

/**
 * One category is special: for ordinals, OrdinalListings takes the place of the usual tiles and
 * gets the search text itself, so the listings prop is not drawn then. The search, the tabs and
 * the sell button stay whichever list is shown.
 */
export function Front({ me, filter, onFilter, listings, work, tell, places, open, sell }: FrontProps) {
  // Decides both the upright tiles and the wording of the sell button.
  const sellsCards = filter.category === CARDS_CATEGORY
  return (
    <div className={styles.stall}>
      <Page label="Market">
        <div className={styles.head}>
          <div className={styles.awning} />
          <Search
            label="search the market"
            value={filter.search}
            onChange={(search) => onFilter({ ...filter, search })}
          />
          {places}
          <Tabs
            small
            label="Categories"
            options={CATEGORIES}
            value={filter.category ?? ALL}
            onChange={(name) => onFilter({ ...filter, category: name === ALL ? null : name })}
          />
        </div>
        <AdSlot slot="market-top" />
        {filter.category === ORDINALS_CATEGORY ? (
          <OrdinalListings me={me} work={work} tell={tell} search={filter.search} />
        ) : (
          <Things listings={listings} work={work} open={open} isCards={sellsCards} />
        )}
        <div className={styles.below} />
      </Page>
      <Button kind="main" className={styles.sell} icon={<Icon name="add" size={20} />} onClick={sell}>
        {sellsCards ? 'Sell a card' : 'Sell something'}
      </Button>
    </div>
  )
}

interface ThingsProps extends Pick<FrontProps, 'listings' | 'work' | 'open'> {
  /** Whether the things are trading cards, whose pictures are upright. */
  isCards: boolean
}

/**
 * The tiles with their loading and empty states. The button for more stands outside ReadView, so
 * it depends only on how many are left, not on the state of the read.
 */
function Things({ listings, work, open, isCards }: ThingsProps) {
  // The rows are what is shown now, and left is how many more there are. Running showMore through
  // work makes the button busy until it is done.
  const { read, rows, left, showMore } = listings
  return (
    <>
      <ReadView read={read} loading="Reading the market…" empty={<Nothing />}>
        {() =>
          rows.length === 0 ? (
            <Nothing />
          ) : (
            <ul className={`${styles.tiles} ${isCards ? styles.cards : ''}`} aria-label="For sale">
              {rows.map((listing) => (
                <li key={listing.txid}>
                  <Tile listing={listing} open={open} />
                </li>
              ))}
            </ul>
          )
        }
      </ReadView>
      {left > 0 && (
        <Button busy={work.busy} onClick={() => work.run(showMore)}>
          Show more ({groupDigits(left)} left)
        </Button>
      )}
    </>
  )
}

/**
 * Used in two cases: when ReadView itself finds the answer empty, and when the read gave something
 * but no rows remain to show.
 */
const Nothing = () => <Empty text="Nothing for sale yet. Sell the first thing." />
