/*
 * Puts the main figures of the dashboard on one page: earnings, people, transactions and apps over
 * the chosen range, then nodes, market and other activity. It only derives and shows numbers, and
 * sends nothing. The daily series is the preferred source. Where it is missing, some figures fall
 * back to the totals in the answer, and comparisons with the time before are given up.
 */
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import type { DashAnswer } from '../answers.ts'
import { AppsChart } from '../charts/apps-chart.tsx'
import { DayChart } from '../charts/day-chart.tsx'
import { compactCount, groupedCount, type Range, satsInDollars, sumOf } from '../formats.ts'
import { allBefore, EARNED_COLOR, lastOf, sumBefore } from '../numbers.ts'
import { ChangeBadge, Hero, Panel, Tile, Tiles } from '../parts.tsx'
import styles from './pages.module.css'

interface OverviewProps {
  answer: DashAnswer
  /**
   * A number of days, which is also the key into `peopleIn`.
   */
  range: Range
  nameOf: (id: string) => string
}

/** The first page: the most important numbers about earnings, people and apps. */
export function Overview({ answer: { series, activity, money }, range, nameOf }: OverviewProps) {
  const usd = useBsvPrice()?.usd
  // Earnings and dates fall back to `money.days` together and are cut to the same range, so each
  // value keeps its own day in the chart.
  const earned = lastOf(series?.earned ?? money.days.map(({ sats }) => sats), range)
  const days = lastOf(series?.days ?? money.days.map(({ day }) => day), range)
  // Without the series there is nothing to compare with. Null says so, where a 0 would claim that
  // nothing was earned before.
  const before = series ? sumBefore(series.earned, range) : null
  // Can be empty, so the dot after it is shown only when there is both a worth and an earlier sum.
  const worth = satsInDollars(sumOf(earned), usd)
  const vs = `vs the ${range} days before`
  const { people, nodes, market, oramel, things } = activity
  // With no series this is empty, and the transactions tile then shows 0.
  const apps = series?.apps ?? []
  // Each app's daily counts are cut to the range and added up, and then the apps are added
  // together. Over 7 days, one app with 10 a day and another with 5 give 70 + 35 = 105.
  const made = sumOf(apps.map(({ tx }) => sumOf(lastOf(tx, range))))
  // The tile for this debt is left out when nothing is owed.
  const owed = money.owed.two
  const inDays = `in ${range} days`
  // Without the series, the tiles for people and for minted numbers show the monthly figures
  // whatever range is chosen. The people tile then says 30 days, so its label still fits its
  // number.
  return (
    <>
      <Hero label={`Earned in the last ${range} days`} value={groupedCount(sumOf(earned))} unit="sats">
        <span>
          {worth}
          {worth && before !== null && ' · '}
          <ChangeBadge now={sumOf(earned)} before={before} vs={vs} />
        </span>
      </Hero>
      <Tiles>
        <Tile
          label="People"
          value={groupedCount(series ? series.peopleIn[range] : people.active.month)}
          sub={`signed something in ${series ? range : 30} days`}
        />
        <Tile label="Transactions" value={compactCount(made)} sub={`made by people ${inDays}`}>
          <ChangeBadge now={made} before={allBefore(apps, range)} vs={vs} />
        </Tile>
        <Tile
          label="Numbers minted"
          value={groupedCount(series ? sumOf(lastOf(series.numbers, range)) : people.numbers.month)}
          sub={`${groupedCount(people.numbers.all)} in all`}
        />
        {owed > 0 && (
          <Tile label="Still owed to #2" value={groupedCount(owed)} sub={`sats ${satsInDollars(owed, usd)}`.trim()} />
        )}
      </Tiles>
      <div className={styles.pair}>
        <Panel title="Earned" line="sats a day">
          <DayChart
            days={days}
            lines={[{ id: 'earned', name: 'Earned', color: EARNED_COLOR, values: earned }]}
            height={180}
            unit="sats"
            label={`What the network earned a day, the last ${range} days`}
          />
        </Panel>
        <AppsChart series={series ?? null} range={range} height={240} nameOf={nameOf} />
      </div>
      <Tiles>
        <Tile
          label="Nodes online"
          value={groupedCount(nodes.online)}
          sub={`of ${groupedCount(nodes.all)} · ${groupedCount(nodes.paidWeek)} sats paid this week`}
        />
        <Tile
          label="Market this week"
          value={groupedCount(market.ordersWeek)}
          sub={`orders · ${groupedCount(market.volumeWeek)} sats · ${groupedCount(market.listings)} listings`}
        />
        <Tile
          label="Oramel"
          value={compactCount(oramel.answers)}
          sub={`answers · ${groupedCount(oramel.people)} people`}
        />
        <Tile
          label="Land and names"
          value={compactCount(things.land.all)}
          sub={`plots · ${groupedCount(things.names.all)} names · ${groupedCount(things.boards)} boards`}
        />
      </Tiles>
    </>
  )
}
