// Sundrel: the market of the network's coins.
import { useState } from 'react'
import type { At } from '#common/open-app.ts'
import { setSignerIdentity } from '#people/signer.ts'
import { readSatsPerUsd } from '#reader/rate.ts'
import { useSatsPerUsd } from '#ui/coins/bsv-price.ts'
import { Choices } from '#ui/controls/choices.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import { useAt } from '#ui/use-at.ts'
import { type Read, useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import styles from './coins.module.css'
import { LaunchForm } from './launch/launch-form.tsx'
import { MarketsHome } from './list/markets-home.tsx'
import { Tape } from './list/tape.tsx'
import { CoinMarketPage } from './page/coin-market-page.tsx'
import { type Holdings, readHoldings, readMakers } from './reading/holdings.ts'
import { readMarkets } from './reading/markets.ts'
import { TOKEN_ID } from './reading/records.ts'

const TAPE_EVERY_MS = 30_000
const HOLDINGS_EVERY_MS = 60_000

/**
 * Chooses between three views: the launch form, the page of one coin, and the list. The tab is
 * checked first, so an open coin shows only under "market". The rate, holdings and messages live
 * here because the views share them and replace one another.
 */
export default function Coins({ at }: { at?: At | null }) {
  const [tab, setTab] = useState<'market' | 'launch'>('market')
  // The token of the coin whose page is open, or null for the list.
  const [open, setOpen] = useState<string | null>(null)
  // Kept here because the form is unmounted when the user changes tabs, while its launch goes on.
  const [launching, setLaunching] = useState(false)
  const { tell, news } = useToldWork()
  const signer = useSigner()?.address ?? null
  const rate = useSatsPerUsd(useRead('rate', readSatsPerUsd).data)
  const tape = useRead('tape', readMarkets, { every: TAPE_EVERY_MS })
  // The callback passes the previous holdings to the next read. It refers to the constant being
  // declared, so it must not run before `useRead` has returned, and TypeScript needs the written
  // type to resolve the circle.
  const holdings: Read<Holdings> = useRead(signer, () => readHoldings(holdings.data), { every: HOLDINGS_EVERY_MS })
  const makers = useRead(signer, readMakers).data

  // Clears the last message as well, so that it does not linger over another view. Without a token
  // the open coin is closed, which is how the back button and a finished launch reach the list.
  const show = (next: typeof tab, token: string | null = null) => {
    tell(null)
    setTab(next)
    setOpen(token)
  }

  // Text that does not have the form of a token is ignored, and the current view stays.
  useAt(at, (token) => {
    if (TOKEN_ID.test(token)) show('market', token)
  })

  // Gives 0n both for a coin that is not held and while the holdings are still unread, so callers
  // cannot tell the two apart.
  const held = (token: string) => holdings.data?.held.get(token) ?? 0n
  return (
    <>
      <AppTop title="Sundrel" />
      <Page>
        <div className={styles.app}>
          <Tape rows={tape.state === 'failed' ? [] : tape.data} rate={rate} />
          <header className={styles.brand}>
            <p>swap, trade and launch coins</p>
            <Choices
              label="Market or launch"
              options={{ market: 'Market', launch: 'Launch' }}
              value={tab}
              onChange={show}
            />
          </header>
          {tab === 'launch' ? (
            <LaunchForm
              rate={rate}
              busy={launching}
              onBusy={setLaunching}
              onLaunched={() => show('market')}
              tell={tell}
            />
          ) : open ? (
            <CoinMarketPage
              token={open}
              rate={rate}
              held={held(open)}
              elsewhere={holdings.data?.elsewhere.get(open) ?? []}
              maker={makers?.get(open)}
              onBack={() => show('market')}
              reloadHeld={holdings.again}
              tell={tell}
              // This changes `signer`. The holdings and the coins that the user made are then read again.
              switchTo={async (sourceId) => void (await setSignerIdentity(sourceId))}
            />
          ) : (
            <MarketsHome
              rate={rate}
              held={held}
              isMine={(token) => makers?.has(token) ?? false}
              onOpen={(token) => show('market', token)}
              onTraded={holdings.again}
              tell={tell}
            />
          )}
        </div>
      </Page>
      <Told {...news} />
    </>
  )
}
