import { useState } from 'react'
import { CoinTradePanel } from '#pieces/coins/trade/coin-trade-panel.tsx'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Select } from '#ui/controls/field.tsx'
import { Icon } from '#ui/icon.tsx'
import { Card } from '#ui/lists/card.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News } from '#ui/use-work.ts'
import { coinPicture, readMarket } from '../reading/markets.ts'
import type { MarketCoinRow } from '../reading/records.ts'
import { useLater } from '../use-later.ts'
import { busiestCoin } from './coin-list.ts'
import styles from './list.module.css'

const COIN_AGAIN_MS = 3_000
const LIST_AGAIN_MS = 4_000
/** How often to read the price again, because a swap at an outdated price may be refused. */
const COIN_EVERY_MS = 20_000

interface QuickSwapProps {
  /** The coins in the reader's order; undefined until they are read. */
  rows: readonly MarketCoinRow[] | undefined
  rate: number
  held: (token: string) => bigint
  onOpen: (token: string) => void
  onTraded: () => void
  /** Shows how an order ended if its panel was closed in the meantime. */
  tell: (news: News) => void
  readList: () => void
}

/** Buys and sells any coin of the list. In a narrow window, the panel is a single line until the user opens it. */
export function QuickSwap({ rows, rate, held, onOpen, onTraded, tell, readList }: QuickSwapProps) {
  const [chosen, setChosen] = useState('')
  const [open, setOpen] = useState(false)
  const runLater = useLater()
  const market = useRead(chosen || null, (token) => readMarket(token), { every: COIN_EVERY_MS })

  // Choose the busiest coin once. If another coin is the busiest later, the panel must not switch to it.
  const first = chosen ? undefined : busiestCoin(rows ?? [])
  if (first) setChosen(first.token)
  const row = rows?.find(({ token }) => token === chosen)
  // A newer list may leave the coin out while the user is about to swap it.
  const coin = row ?? (rows && market.data?.coin)

  if (!coin) return <Card className={styles.swap}>{rows?.length === 0 ? 'No coins yet.' : 'Reading the coin…'}</Card>
  const traded = () => {
    runLater(COIN_AGAIN_MS, market.again)
    runLater(LIST_AGAIN_MS, readList)
    onTraded()
  }
  return (
    <Card className={styles.swap}>
      <header>
        <button type="button" className={styles.fold} aria-expanded={open} onClick={() => setOpen(!open)}>
          <CoinMark src={coinPicture(coin)} letter={coin.symbol} size={36} />
          <b>Swap</b>
          <small>
            ${coin.symbol} · {coin.name}
          </small>
          <Icon name="open" size={16} />
        </button>
        <h2>Swap</h2>
        <Button kind="quiet" onClick={() => onOpen(coin.token)}>
          Its market ›
        </Button>
      </header>
      <div className={open ? styles.swapBody : `${styles.swapBody} ${styles.folded}`}>
        <Select
          label="Which coin"
          options={[...(row ? [] : [coin]), ...(rows ?? [])].map(({ token, symbol, name }) => [
            token,
            `$${symbol} · ${name}`,
          ])}
          value={coin.token}
          onChange={setChosen}
        />
        {market.data ? (
          <CoinTradePanel m={market.data} rate={rate} tell={tell} held={held(coin.token)} onDone={traded} compactHead />
        ) : market.error ? (
          <ErrorLine text={market.error} />
        ) : (
          <p>Reading the coin…</p>
        )}
      </div>
    </Card>
  )
}
