import { type ReactNode, useRef, useState } from 'react'
import { CoinTradePanel } from '#pieces/coins/trade/coin-trade-panel.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Card } from '#ui/lists/card.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News } from '#ui/use-work.ts'
import { GivePoolPanel } from '../pools/give-pool.tsx'
import { PoolSharePanel } from '../pools/pool-shares.tsx'
import { StartPoolPanel } from '../pools/start-pool.tsx'
import type { CoinMaker, ElsewhereHolding } from '../reading/holdings.ts'
import { readMarket } from '../reading/markets.ts'
import type { CoinMarket } from '../reading/records.ts'
import { useLater } from '../use-later.ts'
import { ChartPanel } from './chart-panel.tsx'
import { goesToPool } from './coin-texts.ts'
import { ElsewhereNotice } from './elsewhere-notice.tsx'
import { CoinHead } from './head.tsx'
import { LadderPanel } from './ladder-panel.tsx'
import styles from './page.module.css'
import { type CoinTab, CoinTabs } from './tabs.tsx'
import { type PoolPanelName, VersionBanner } from './version-banner.tsx'

const EVERY_MS = 20_000
/**
 * How long after a payment to read the market again. Each list has two times, because the reader may take a moment to
 * notice the payment.
 */
const [AFTER_TRADE_MS, AFTER_POOL_MS] = [
  [3_000, 12_000],
  [4_000, 15_000],
] as const
const SWITCHED_MS = 400
/**
 * How many times to look again for the pool's panel after a switch to the maker's wallet. The panel takes a moment to
 * appear.
 */
const LOOKS_AFTER_SWITCH = 10
const FLASH = { duration: 700, iterations: 3 }

interface CoinMarketPageProps {
  token: string
  rate: number
  /** How much of the coin the wallet can spend, in the smallest unit. */
  held: bigint
  elsewhere: readonly ElsewhereHolding[]
  maker: CoinMaker | undefined
  onBack: () => void
  reloadHeld: () => void
  switchTo: (sourceId: string) => Promise<void>
  /** Says at the window's foot how an action went. */
  tell: (news: News) => void
}

/** The page of one coin: its price, chart, trades and pool. */
export function CoinMarketPage({ token, rate, onBack, ...mine }: CoinMarketPageProps) {
  const [frame, setFrame] = useState('')
  // Keep the tab here, and not in `Shown`: a link may open another coin on this page, and `Shown` is removed while that
  // coin is read.
  const [tab, setTab] = useState<CoinTab>('trades')
  const market = useRead(token, (asked) => readMarket(asked, frame), { version: frame, every: EVERY_MS })
  return (
    <>
      <Button kind="quiet" data-back className={styles.back} icon={<Icon name="back" size={16} />} onClick={onBack}>
        Markets
      </Button>
      {market.data ? (
        <Shown
          rate={rate}
          frame={frame}
          tab={tab}
          {...mine}
          onTab={setTab}
          market={market.data}
          onFrame={setFrame}
          readAgain={market.again}
        />
      ) : market.error ? (
        <ErrorLine text={market.error} />
      ) : (
        <Spinner label="Reading the market…" />
      )}
    </>
  )
}

interface ShownProps extends Omit<CoinMarketPageProps, 'token' | 'onBack'> {
  market: CoinMarket
  frame: string
  onFrame: (frame: string) => void
  tab: CoinTab
  onTab: (tab: CoinTab) => void
  readAgain: () => void
}

function Shown({ market, rate, held, readAgain, reloadHeld, switchTo, ...rest }: ShownProps) {
  const { frame, onFrame, tab, onTab, elsewhere, maker, tell } = rest
  const { pool, ladder } = market
  const runLater = useLater()
  const poolPanel = useRef<HTMLDivElement>(null)
  const isMaker = maker?.active ?? false
  const isOpen = pool?.open ?? false

  const changed = (waits: readonly number[]) => () => {
    for (const ms of waits)
      runLater(ms, () => {
        readAgain()
        // Have the wallet read its money again, so that it can spend what a sale or the pool has paid.
        void window.quenrix.wallet.refresh(undefined, { coins: 'moved' }).catch(() => {})
      })
    reloadHeld()
  }
  const showPanel = (looksLeft = 0) => {
    const [panel] = poolPanel.current?.children ?? []
    if (!panel && looksLeft > 0) runLater(SWITCHED_MS, () => showPanel(looksLeft - 1))
    panel?.scrollIntoView({ behavior: 'smooth', block: 'center' })
    for (const flash of panel?.getAnimations() ?? []) flash.cancel()
    panel?.animate({ outline: ['2px solid var(--copper)', '2px solid transparent'] }, FLASH)
  }
  const switched = () => {
    readAgain()
    runLater(SWITCHED_MS, () => showPanel(LOOKS_AFTER_SWITCH))
  }

  const panels: Readonly<Record<PoolPanelName, () => ReactNode>> = {
    start: () => (
      <StartPoolPanel
        market={market}
        rate={rate}
        held={held}
        isMaker={isMaker}
        tell={tell}
        onDone={changed(AFTER_POOL_MS)}
      />
    ),
    give: () => <GivePoolPanel market={market} tell={tell} onDone={changed(AFTER_POOL_MS)} />,
  }
  const first = goesToPool(market) ? null : ladder.graduated ? !isOpen && 'start' : isMaker && 'give'

  return (
    <div className={styles.page}>
      <CoinHead market={market} rate={rate} />
      <VersionBanner
        market={market}
        maker={maker}
        switchTo={switchTo}
        onShow={() => showPanel()}
        onSwitched={switched}
      />
      {held === 0n && elsewhere.length > 0 && (
        <ElsewhereNotice market={market} elsewhere={elsewhere} switchTo={switchTo} onSwitched={readAgain} />
      )}
      <div className={styles.columns}>
        <div className={styles.main}>
          <div className={styles.chartPlace}>
            <ChartPanel market={market} rate={rate} frame={frame} onFrame={onFrame} />
          </div>
          <div className={styles.tabsPlace}>
            <CoinTabs
              market={market}
              rate={rate}
              tab={tab}
              onTab={onTab}
              tell={tell}
              onBought={() => {
                readAgain()
                reloadHeld()
              }}
            />
          </div>
        </div>
        <div className={styles.side}>
          {first && (
            <div ref={poolPanel} className={styles.firstPlace}>
              {panels[first]()}
            </div>
          )}
          <div className={styles.swapPlace}>
            <Card>
              <CoinTradePanel m={market} rate={rate} held={held} tell={tell} onDone={changed(AFTER_TRADE_MS)} />
            </Card>
          </div>
          <div className={styles.restPlace}>
            {isOpen && (
              <PoolSharePanel market={market} rate={rate} held={held} tell={tell} onDone={changed(AFTER_POOL_MS)} />
            )}
            {!ladder.graduated && ladder.total > 0 && <LadderPanel market={market} rate={rate} />}
          </div>
        </div>
      </div>
    </div>
  )
}
