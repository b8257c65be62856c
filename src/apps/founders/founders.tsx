// Shows the founders what the network earns, who uses it and what fails in it. Also shows the house, the wallet that
// pays for putting people's records on chain.
import { type ReactNode, useState } from 'react'
import { keepChoice, readStoredJson } from '#common/storage/storage.ts'
import { capitalised } from '#common/texts/short-text.ts'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { type Read, useRead } from '#ui/use-read.ts'
import type { AppEntry } from '../app.ts'
import { Dash, type DashAnswer, order } from './answers.ts'
import { type Range, timeZoneFields } from './formats.ts'
import styles from './founders.module.css'
import { AppsPage } from './pages/apps-page.tsx'
import { HallsPage } from './pages/halls-page.tsx'
import { HousePage } from './pages/house-page.tsx'
import { MoneyPage } from './pages/money-page.tsx'
import { Overview } from './pages/overview.tsx'
import { PeoplePage } from './pages/people-page.tsx'
import { RangeBar } from './range-bar.tsx'
import type { SplitRecord } from './split/record.ts'

/**
 * The keys are also what is stored as the last page, so renaming one sends whoever had it open
 * back to the overview. A key added here needs an entry in `pages` too, or the types fail.
 */
const PAGES = {
  overview: 'Overview',
  people: 'People',
  apps: 'Apps',
  money: 'Money',
  house: 'House',
  halls: 'Halls',
} as const
type PageName = keyof typeof PAGES

const PAGE_KEY = 'quenrix.founders.page'
const RANGE_KEY = 'quenrix.founders.range'
const EVERY_MS = 60_000

/**
 * The stored value may be missing or name a page that no longer exists. Object.hasOwn also turns
 * away inherited names such as "toString", which `in` would accept.
 */
const storedPage = (): PageName => {
  const kept = readStoredJson(PAGE_KEY)
  return typeof kept === 'string' && Object.hasOwn(PAGES, kept) ? (kept as PageName) : 'overview'
}
/**
 * The comparison is strict, so a stored 45 or the text "7" gives 30 days.
 */
const storedRange = (): Range => ([7, 30, 90] as const).find((range) => range === readStoredJson(RANGE_KEY)) ?? 30

interface FoundersProps {
  apps: () => readonly AppEntry[]
  openApp: (id: string) => void
}

/**
 * One read of `dash` serves the overview, people, apps and money pages, so switching between them
 * keeps the same numbers and range. The house and halls pages are given nothing from it.
 */
export default function Founders({ apps, openApp }: FoundersProps) {
  const [page, setPage] = useState(storedPage)
  const [range, setRange] = useState(storedRange)
  const dash = useRead('dash', () => order('/admin/dash', Dash, timeZoneFields), { every: EVERY_MS })
  /**
   * The record of the founders' money that came back from the user's latest change. It is shown instead of the one in
   * `dash` until `dash` is read again.
   */
  const [written, setWritten] = useState<{ in: DashAnswer | undefined; split: SplitRecord } | null>(null)
  // The written record counts only while `dash.data` is the very object it was written against. A
  // read that brings a new object ends the match, and the split in `dash` is shown again. Before
  // the first answer both sides are undefined, and the result is null.
  const split = (written?.in === dash.data && written?.split) || (dash.data?.split ?? null)
  const names = new Map(apps().map(({ id, name }) => [id, name]))
  const nameOf = (id: string) => names.get(id) ?? capitalised(id)

  // The range bar stands outside Numbers, so the range and the button to read again stay in reach
  // while there is no answer to show.
  const inDays = (show: (answer: DashAnswer) => ReactNode) => (
    <>
      <RangeBar
        range={range}
        busy={dash.reading}
        onRange={(next) => {
          keepChoice(RANGE_KEY, next)
          setRange(next)
        }}
        onAgain={dash.again}
      />
      <Numbers dash={dash}>{show}</Numbers>
    </>
  )
  // Each entry is a function, so only the chosen page is built. They are called directly and not
  // rendered as components, so they must not use hooks: the order of hooks would change with the
  // page.
  const pages: Record<PageName, () => ReactNode> = {
    overview: () => inDays((answer) => <Overview answer={answer} range={range} nameOf={nameOf} />),
    people: () =>
      inDays(({ people }) =>
        people ? (
          <PeoplePage people={people} range={range} />
        ) : (
          <p className="quiet">The people's numbers come with the network's next update.</p>
        ),
      ),
    apps: () => inDays((answer) => <AppsPage answer={answer} range={range} nameOf={nameOf} openApp={openApp} />),
    money: () =>
      inDays((answer) => (
        <MoneyPage
          answer={answer}
          range={range}
          split={split}
          onSplit={(next) => {
            setWritten({ in: dash.data, split: next })
            // Read everything again. A read that began before the change would show the old record.
            dash.again()
          }}
          reload={dash.again}
        />
      )),
    house: () => <HousePage />,
    halls: () => <HallsPage />,
  }
  return (
    <>
      <AppTop title={<>Founders {dash.data && <Badge>#{dash.data.seat}</Badge>}</>} />
      <Page>
        <div className={styles.founders}>
          <Tabs
            small
            label="Pages of the books"
            options={PAGES}
            value={page}
            onChange={(next) => {
              keepChoice(PAGE_KEY, next)
              setPage(next)
            }}
          />
          {pages[page]()}
        </div>
      </Page>
    </>
  )
}

/**
 * The children are drawn even when `series` is null, so each page shown through here must cope
 * without daily numbers.
 */
const Numbers = ({ dash, children }: { dash: Read<DashAnswer>; children: (answer: DashAnswer) => ReactNode }) => (
  <ReadView read={dash} loading="Reading the network’s numbers…" empty={null}>
    {(answer) => (
      <>
        {!answer.series && (
          <Notice>The day-by-day charts come with the network’s next update; the totals are below.</Notice>
        )}
        {children(answer)}
      </>
    )}
  </ReadView>
)
