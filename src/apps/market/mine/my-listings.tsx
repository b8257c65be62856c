// What the user has for sale, in all markets, in one place.
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { ownListings as ownTokenListings } from '#chain/tokens/own-listings.ts'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { readSales } from '#people/market/reading.ts'
import { oneLine } from '#people/market/texts.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { ownListings } from '#pieces/listings/own-listings.ts'
import { useSalesOver } from '#pieces/listings/use-sales-over.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Card } from '#ui/lists/card.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useOnline } from '#ui/page/use-online.ts'
import { useIdentity } from '#ui/people/use-people.ts'
import { type Read, useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import styles from './mine.module.css'
import { readAdsOf } from './own-ads.ts'
import { SaleRow } from './sale-row.tsx'
import {
  adSale,
  isUnchanged,
  listingSale,
  pieceSale,
  priceIn,
  readNumbersForSale,
  type Sale,
  takeBackAll,
  tokenSale,
} from './sales.ts'

const MOST_SHOWN = 200
/** How long the network takes to show a changed record. */
const SHOWN_MS = 6_000
/** How often to read again, for what was posted in another window. */
const EVERY_MS = 20_000
const ALL = 'all'

/** The names of the two buttons: for things under a lock on chain, and for posts. */
const LOCKED = { change: 'Change price', remove: 'Take back' }
const POSTED = { change: 'Edit', remove: 'Delete' }

interface Question {
  question: string
  yes: string
  key: string
  act: () => Promise<string>
}

export default function MyListings() {
  const pieces = usePieces()
  const tokens = useSyncExternalStore(ownTokenListings.subscribe, ownTokenListings.all)
  const over = useSalesOver([...pieces, ...tokens])
  const me = useIdentity()
  const market = useRead(me, readSales, { every: EVERY_MS })
  const ads = useRead(me, readAdsOf, { every: EVERY_MS })
  const [gone, setGone] = useState<ReadonlySet<string>>(new Set())
  const [busy, setBusy] = useState<string | null>(null)
  const { tell, news } = useToldWork()
  const [editing, edit] = useState<string | null>(null)
  const [asked, ask] = useState<Question | null>(null)
  const reload = useLaterOnce(() => {
    market.again()
    ads.again()
  })

  const run = async (key: string, act: () => Promise<string>): Promise<void> => {
    if (busy !== null) return
    setBusy(key)
    tell(null)
    try {
      tell({ tone: 'good', text: await act() })
      edit(null)
    } catch (error) {
      tell({ tone: 'bad', text: messageOf(error) })
      // The thing may just have been sold, so ask the chain again.
      over.again()
    } finally {
      setBusy(null)
    }
  }

  const rows = (sales: readonly Sale[], names: typeof LOCKED) => (
    <ul className={styles.rows}>
      {sales.map((sale) => (
        <SaleRow
          key={sale.key}
          sale={sale}
          names={names}
          over={names === LOCKED ? over.overAt(sale.key) : undefined}
          busy={busy}
          isOpen={editing === sale.key}
          onOpen={(open) => edit(open ? sale.key : null)}
          onSave={(typed, title) =>
            run(sale.key, async () => {
              if (isUnchanged(sale, typed, title)) return `${sale.title} stays as it is.`
              const said = await sale.change(typed === null ? 0 : priceIn(sale, typed), title.trim() || sale.title)
              if (names === POSTED) reload()
              return said
            })
          }
          onForget={(ended) => {
            sale.forget?.(ended)
            setGone((before) => new Set([...before, sale.key]))
          }}
          onRemove={() =>
            ask({
              question: `${names.remove}: ${oneLine(sale.title)}?`,
              yes: names.remove,
              key: sale.key,
              act: async () => {
                const said = await sale.remove()
                setGone((before) => new Set([...before, sale.key]))
                return said
              },
            })
          }
        />
      ))}
    </ul>
  )
  const left = (sales: readonly Sale[]) => sales.filter(({ key }) => !gone.has(key))
  // While a price is being changed, the device's list has the piece twice, with the old and with the new price. Show
  // only the old one.
  const changing = pieces.find(({ lock }) => lock === busy)
  const shown = pieces.filter(({ lock, coin }) => !gone.has(lock) && (lock === busy || coin !== changing?.coin))
  const forSale = shown.filter(({ lock }) => !over.overAt(lock))
  const count = groupDigits(forSale.length)
  const first = shown.length > MOST_SHOWN ? ` The first ${MOST_SHOWN} of ${groupDigits(shown.length)} are shown.` : ''

  return (
    <>
      <AppTop title="My listings" />
      <Page label="My listings">
        <div className={styles.page}>
          <header>
            <p>
              Everything you have for sale, in every market. A new price on a number, piece or token is one transaction:
              it never comes off sale in between.
            </p>
          </header>
          {forSale.length > 1 && (
            <Card className={styles.all}>
              <b>{count} numbers and pieces for sale</b>
              <Pill
                disabled={busy !== null}
                onClick={() =>
                  ask({
                    question: `Take back all ${count}?`,
                    yes: `Take back all ${count}`,
                    key: ALL,
                    act: () => takeBackAll(forSale),
                  })
                }
              >
                {busy === ALL ? 'Taking them back…' : `Take back all ${count}`}
              </Pill>
              {busy === ALL && <Progress />}
            </Card>
          )}
          <Section
            name="Numbers and pieces"
            hint={`Locked for sale on chain; buyable here and on any 1Sat market.${first}`}
            sales={shown.slice(0, MOST_SHOWN).map(pieceSale)}
          >
            {(sales) => rows(sales, LOCKED)}
          </Section>
          <Section name="Tokens" hint="Your token listings, made from this wallet." sales={tokens.map(tokenSale)}>
            {(sales) => rows(sales, LOCKED)}
          </Section>
          <Section
            name="Market"
            hint="Goods, files and services."
            sales={market.data && left(market.data.map(listingSale))}
            read={market}
          >
            {(sales) => rows(sales, POSTED)}
          </Section>
          <Section
            name="Dwelm List"
            hint="Your classified ads."
            sales={ads.data && left(ads.data.map(adSale))}
            read={ads}
          >
            {(sales) => rows(sales, POSTED)}
          </Section>
        </div>
      </Page>
      {asked && (
        <Ask
          question={asked.question}
          line={asked.key === ALL && 'They come off sale everywhere and go back in your wallet.'}
          yes={asked.yes}
          onYes={() => {
            ask(null)
            void run(asked.key, asked.act)
          }}
          onClose={() => ask(null)}
        />
      )}
      <Told {...news} />
    </>
  )
}

/** Returns the listings on this device's list, followed by user numbers that only the reader knows to be for sale. */
function usePieces() {
  const own = useSyncExternalStore(ownListings.subscribe, ownListings.all)
  const read = useRead('numbers', readNumbersForSale)
  // The outpoints of all pieces that were on this device's list while the page was open. When a piece leaves the list,
  // the reader may still name its old listing for a while. Don't show that.
  const [known, setKnown] = useState<ReadonlySet<string>>(new Set())
  useEffect(() => {
    const locks = own.flatMap(({ lock, coin }) => [outpointKey(lock), outpointKey(coin)])
    setKnown((before) => (locks.every((lock) => before.has(lock)) ? before : new Set([...before, ...locks])))
  }, [own])
  return [...own, ...(read.data ?? []).filter(({ lock }) => !known.has(lock))]
}

/** Returns a function that runs `act` after a while. Another call restarts the wait; closing the window cancels it. */
function useLaterOnce(act: () => void): () => void {
  const [round, setRound] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round waits once.
  useEffect(() => (round > 0 ? later(SHOWN_MS, act) : undefined), [round])
  return () => setRound((last) => last + 1)
}

/** Shows what the wallet says while it takes many things back. */
function Progress() {
  const [said, say] = useState('')
  useEffect(
    () => window.quenrix.onProgress((step) => 'said' in step && step.phase === 'bulk' && step.said && say(step.said)),
    [],
  )
  return <small role="status">{said}</small>
}

interface SectionProps {
  name: string
  hint: string
  /** undefined until the sales are read. */
  sales: readonly Sale[] | undefined
  read?: Read<unknown>
  children: (sales: readonly Sale[]) => ReactNode
}

function Section({ name, hint, sales, read, children }: SectionProps) {
  const online = useOnline()
  return (
    <section aria-label={name}>
      <h2>{name}</h2>
      <p>{hint}</p>
      {read?.error ? (
        <>
          <ErrorLine text={read.error} />
          <Button busy={read.reading} onClick={read.again}>
            Try again
          </Button>
        </>
      ) : (
        !sales && (
          <p role="status" className={styles.none}>
            Reading…
          </p>
        )
      )}
      {sales &&
        (sales.length > 0
          ? children(sales)
          : !read?.error && (
              <p className={styles.none}>
                {online ? 'Nothing for sale here.' : 'There is no connection, so this could not be read.'}
              </p>
            ))}
    </section>
  )
}
