/*
 * Tells the user how a coin gets its pool and offers the steps open to them until it has one. Two
 * facts steer it: `goesToPool` picks the version, and `graduated` picks between starting a pool
 * and giving one. The buttons change nothing in the pool; they scroll to a panel or switch
 * wallets, and a switch leads on to the same panel. The long texts come from two plain functions
 * at the end.
 */
import { Pill } from '#ui/controls/pill.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Details } from '#ui/lists/details.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import type { CoinMaker } from '../reading/holdings.ts'
import type { CoinMarket } from '../reading/records.ts'
import { goesToPool } from './coin-texts.ts'
import styles from './page.module.css'

/**
 * 'start' belongs to a ladder that has sold out, 'give' to one that is still selling.
 */
export type PoolPanelName = 'start' | 'give'

interface VersionBannerProps {
  market: CoinMarket
  /**
   * Undefined is taken to mean that the user didn't make the coin. A maker that isn't `active`
   * gets the button to switch.
   */
  maker: CoinMaker | undefined
  /** Scrolls to a panel. */
  onShow: (panel: PoolPanelName) => void
  /** Makes the maker's wallet the active one. */
  switchTo: (sourceId: string) => Promise<void>
  onSwitched: (panel: PoolPanelName) => void
}

/**
 * Says whether the coin's pool will open by itself. If not, shows what the user can do to open it. Shows nothing once
 * the pool is open.
 */
export function VersionBanner({ market, maker, onShow, switchTo, onSwitched }: VersionBannerProps) {
  const { graduated } = market.ladder
  const panel = graduated ? 'start' : 'give'
  // `onSwitched` runs only after the switch has succeeded. If `switchTo` throws, the panel is not
  // announced.
  const change = useAction(async (sourceId: string) => {
    await switchTo(sourceId)
    onSwitched(panel)
  })
  // This return has to stay below `useAction`: React needs the same hooks in the same order on
  // every render, also when the pool opens between two of them.
  if (market.pool?.open) return null
  const isTwo = goesToPool(market)
  const { symbol } = market.coin
  // Anyone may start the pool of a ladder that has sold out. Before that, the panel is offered
  // only while the maker's wallet is active; with another wallet active, the maker sees just the
  // button to switch.
  const canShow = graduated || maker?.active
  return (
    <aside className={styles.banner}>
      <Details
        name={
          <>
            <Badge>{isTwo ? 'Version 2' : 'Version 1'}</Badge>{' '}
            {isTwo ? 'Its pool opens by itself.' : 'Its pool has to be opened by hand.'}
          </>
        }
      >
        <p>{isTwo ? opensByItself(market) : opensByHand(market, maker !== undefined)}</p>
      </Details>
      {!isTwo && (canShow || maker) && (
        <div className={styles.ways}>
          {canShow && (
            <Pill onClick={() => onShow(panel)}>
              {graduated ? `Start $${symbol}'s pool` : `Give $${symbol} a pool`}
            </Pill>
          )}
          {maker && !maker.active && (
            <Pill disabled={change.busy} onClick={() => change.run(maker.sourceId)}>
              {change.busy ? 'Switching…' : `You made it with ${maker.label}: switch to it`}
            </Pill>
          )}
        </div>
      )}
      <ErrorLine text={change.error} />
    </aside>
  )
}

const opensByItself = ({ coin, ladder }: CoinMarket): string =>
  `A fifth of $${coin.symbol} is held in its pot. ${
    ladder.graduated
      ? 'Its ladder has sold out, so the house is opening its pool from the pot (less 1% each to #1 and #2) and those coins; it shows here within a few minutes.'
      : 'When its ladder sells out, the pot (less 1% each to #1 and #2) and those coins become its pool, and none of the pot goes to its maker.'
  }`

/**
 * The cases narrow in order: a sold-out ladder first, then a coin without `desk`, whose maker must
 * wait for the sell-out, and last a coin that can get a pool now, worded for its maker or for
 * others.
 */
function opensByHand({ coin, ladder }: CoinMarket, isMine: boolean): string {
  const before = `$${coin.symbol} launched before pools, so `
  if (ladder.graduated)
    return `${before}when its ladder sold out its pot went to its maker and no pool opened. Anyone can start it with BSV and $${coin.symbol} of their own, and hold its shares; then anyone can add to it. Until then it trades by listing.`
  const now = `${before}when its ladder sells out its pot goes to its maker and no pool opens by itself. `
  if (!coin.desk) return `${now}Its maker can open its pool by hand once it sells out.`
  return isMine
    ? `${now}You made it: give it a pool now (about a fifth of its ladder held in its pot), and its pool opens by itself when the rest sells.`
    : `${now}Its maker can give it a pool now, so it opens by itself when the ladder sells out.`
}
