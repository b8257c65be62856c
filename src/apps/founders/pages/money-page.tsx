/*
 * Lays out the network's earnings for the founders: the split, the totals by period, the daily
 * chart, the debts, the income by what was paid for, and the payouts. It makes no orders of its
 * own. The numbers come in with the answer and the split, and `reload` and `onSplit` are handed on
 * to the parts that can change them. The dollar price is read separately, so the amounts in sats
 * don't depend on it.
 */
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import type { DashAnswer } from '../answers.ts'
import { DayChart } from '../charts/day-chart.tsx'
import { MoneyInChart } from '../charts/money-in-chart.tsx'
import { groupedCount, localDateTime, type Range, satsInDollars } from '../formats.ts'
import { EARNED_COLOR, lastOf } from '../numbers.ts'
import { Panel, Tile, Tiles } from '../parts.tsx'
import { TxLink } from '../split/entry-rows.tsx'
import type { SplitRecord } from '../split/record.ts'
import { SplitView } from '../split/split-view.tsx'
import { Owed } from './owed.tsx'
import styles from './pages.module.css'

interface MoneyPageProps {
  answer: DashAnswer
  /**
   * How many days the charts go back. The tiles have fixed periods and don't follow it.
   */
  range: Range
  /**
   * While this is null, the split and the chart of incoming money inside it are left out, and the
   * rest of the page still shows.
   */
  split: SplitRecord | null
  onSplit: (split: SplitRecord) => void
  reload: () => void
}

/**
 * The keys are those of `total`, so a new period needs an entry here, a total in the answer and a
 * place in the list that orders the tiles.
 */
const PERIODS = { day: 'Today', week: 'This week', month: '30 days', all: 'All counted' } as const

/** What the network earned, how that was divided, and what the founders owe each other. */
export function MoneyPage({ answer, range, split, onSplit, reload }: MoneyPageProps) {
  // Undefined while no price is known. The incoming-money chart prefers the split's own rate and
  // falls back to this price: at 50 dollars a coin, 100,000,000 / 50 gives 2,000,000 sats to the
  // dollar. The check on `usd` before dividing keeps a missing or zero price from producing a
  // rate.
  const usd = useBsvPrice()?.usd
  // Only seat 2 views the split as the second founder, and any other seat gets the first one's
  // view. Seat 2 also isn't shown the note about the old plan. `series` may be missing, and the
  // daily chart then takes both its dates and its values from `money.days`, so the two still match
  // day for day.
  const { seat, series, money } = answer
  const { total, forwards, owed, streams, payouts } = money
  // Made into an array because it is used twice: the note appears if any amount is above 0, but it
  // prints the first amount for all three seats, so it relies on the amounts being equal.
  const old = [...owed.oldPlan.values()]
  // The first entry is presented as the latest, so `forwards` has to come newest first. With an
  // empty list this is undefined and the brackets are left out.
  const [last] = forwards
  // In the table of streams, the cells follow the order in which the object passed to
  // `Object.entries` is written, and the headings are a separate list. Moving a column means
  // changing both, and adding one also means raising the `colSpan` of 7 in the row for an empty
  // table.
  return (
    <>
      {split && (
        <SplitView
          split={split}
          onSplit={onSplit}
          reload={reload}
          viewer={seat === 2 ? 2 : 1}
          between={
            <MoneyInChart
              funnels={split.funnels}
              range={range}
              satsPerUsd={split.rate?.satsPerUsd || (usd && SATS_PER_BSV / usd) || undefined}
            />
          }
        />
      )}
      <Tiles>
        {(['day', 'week', 'month', 'all'] as const).map((period) => (
          <Tile
            key={period}
            label={PERIODS[period]}
            value={groupedCount(total[period])}
            sub={`sats ${satsInDollars(total[period], usd)}`.trim()}
          />
        ))}
      </Tiles>
      <Panel title="Earned" line="sats a day">
        <DayChart
          days={lastOf(series?.days ?? money.days.map(({ day }) => day), range)}
          lines={[
            {
              id: 'earned',
              name: 'Earned',
              color: EARNED_COLOR,
              values: lastOf(series?.earned ?? money.days.map(({ sats }) => sats), range),
            },
          ]}
          height={200}
          unit="sats"
          label={`What the network earned a day, the last ${range} days`}
        />
        <p className="quiet">
          Every payment is split as it is made: 45% to #1, 45% to #2, 10% to the house
          {owed.over > 0 && ", with #2's 45% going to #1 until #2's advance is made up"}. Wallets from before pay the
          till, and the house passes it on within the minute
          {last && ` (last: ${groupedCount(last.total)} sats, ${localDateTime(last.ts)})`}.
        </p>
      </Panel>
      <Owed answer={answer} reload={reload} />
      {seat !== 2 && old.some((sats) => sats > 0) && (
        <p className="quiet">
          Under the old plan (to October 8), #3, #4 and #5 were each owed {groupedCount(old[0])} sats, mostly mint cuts.
          Not paid.
        </p>
      )}
      <Panel title="By what was paid for">
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard. */}
        <div className={styles.wide} tabIndex={0}>
          <table>
            <thead>
              <tr>
                {['Paid for', '30 days', 'All counted', 'To #1', 'To #2', 'House', 'Payments'].map((name) => (
                  <th key={name}>{name}</th>
                ))}
              </tr>
            </thead>
            <tbody>
              {streams.map(({ id, name, month, all, one, two, house, payments }) => (
                <tr key={id}>
                  <th>{name}</th>
                  {Object.entries({ month, all, one, two, house, payments }).map(([column, sats]) => (
                    <td key={column}>{groupedCount(sats)}</td>
                  ))}
                </tr>
              ))}
              {streams.length === 0 && (
                <tr>
                  <td colSpan={7}>The ledger is being filled from the chain; give it a few minutes.</td>
                </tr>
              )}
            </tbody>
          </table>
        </div>
      </Panel>
      {payouts.length > 0 && (
        <Panel title="Paid to #2">
          <ul className={styles.payouts}>
            {payouts.map(({ txid, sats, ts }) => (
              <li key={txid}>
                <b>{groupedCount(sats)} sats</b> <small className="quiet">{localDateTime(ts)}</small>{' '}
                <TxLink txid={txid} letters={10} />
              </li>
            ))}
          </ul>
        </Panel>
      )}
    </>
  )
}
