/*
 * Shows the coin market as a swap panel and a searchable table, both fed by one timed read of the
 * list. The rows pass through `shownCoins` with the current filter and search, and the table gets
 * the start of what remains. A new filter or search works the rows out again from the list already
 * read. Without rows, the list's place shows a text for an empty result, or the progress of the
 * first read. An error adds a notice above, so rows read earlier stay visible.
 */
import { useState } from 'react'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Empty } from '#ui/empty.tsx'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News } from '#ui/use-work.ts'
import { readMarkets } from '../reading/markets.ts'
import { FILTERS, FIRST_SHOWN, type Filter, shownCoins } from './coin-list.ts'
import { CoinTable } from './coin-table.tsx'
import styles from './list.module.css'
import { QuickSwap } from './quick-swap.tsx'

/**
 * The table and the swap panel share this read. After a swap, the panel also asks for one through
 * `readList`, without waiting for the next turn.
 */
const LIST_EVERY_MS = 20_000
/** Anybody can launch thousands of coins, and a table of them all would stop the page. */
const ROWS_MAX = 200

interface MarketsHomeProps {
  rate: number
  held: (token: string) => bigint
  /** Whether one of the user's wallets made the coin. */
  isMine: (token: string) => boolean
  onOpen: (token: string) => void
  /**
   * Called as soon as a swap is done, before the panel's delayed reads of the coin and the list.
   */
  onTraded: () => void
  tell: (news: News) => void
}

/** All coins, and a place to swap them. */
export function MarketsHome({ rate, held, isMine, onOpen, onTraded, tell }: MarketsHomeProps) {
  // Holds the filter and the search together. Each control spreads the old value, so that choosing
  // a filter keeps the search text and the reverse.
  const [shown, setShown] = useState(FIRST_SHOWN)
  const markets = useRead('coins', readMarkets, { every: LIST_EVERY_MS })
  // Filter the whole list here and cut it to `ROWS_MAX` only when rendering: otherwise a search
  // could not find a coin beyond the first 200. A coin counts as the user's if they made it or
  // hold any, even 1n.
  const rows = shownCoins(markets.data ?? [], shown, (token) => isMine(token) || held(token) > 0n)
  return (
    <div className={styles.home}>
      {markets.state !== 'failed' && (
        <QuickSwap
          rows={markets.data}
          rate={rate}
          held={held}
          onOpen={onOpen}
          onTraded={onTraded}
          tell={tell}
          readList={markets.again}
        />
      )}
      <section aria-label="All coins" className={styles.list}>
        <div className={styles.finders}>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot scroll sideways in every browser. */}
          <div role="group" aria-label="Which coins" className={styles.filters}>
            {Object.entries(FILTERS).map(([filter, name]) => (
              <Pill
                key={filter}
                pressed={shown.filter === filter}
                onClick={() => setShown({ ...shown, filter: filter as Filter })}
              >
                {name}
              </Pill>
            ))}
          </div>
          <Search label="Search a coin" value={shown.search} onChange={(search) => setShown({ ...shown, search })} />
        </div>
        {markets.error && (
          <Notice tone="warn">
            The market could not be read just now.{' '}
            <Pill disabled={markets.reading} onClick={markets.again}>
              Try again
            </Pill>
          </Notice>
        )}
        {rows.length > 0 ? (
          <>
            <CoinTable rows={rows.slice(0, ROWS_MAX)} rate={rate} shown={shown} onOpen={onOpen} onShow={setShown} />
            {rows.length > ROWS_MAX && <p>These are the first {ROWS_MAX}. Search to find any other coin.</p>}
          </>
        ) : markets.data ? (
          <Empty text={shown.filter === 'yours' ? 'None of the coins are yours yet.' : 'No coins here yet.'} />
        ) : (
          !markets.error && (
            <ReadView read={markets} loading="Reading the market…" shape="rows" empty={null}>
              {() => null}
            </ReadView>
          )
        )}
      </section>
    </div>
  )
}
