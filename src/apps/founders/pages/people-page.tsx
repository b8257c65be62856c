/*
 * Lays out the founders' page about people from one `PeopleNumbers` object and the chosen range of
 * days. Totals come from the `all` fields, figures for the range go through `inRange`, and daily
 * series are cut with `lastOf`. The component keeps no state and fetches nothing, so a new range
 * or new numbers simply render it again. The chart and the list below it are fed from the same
 * `lines`, which keeps their names, colours and sums in step.
 */
import { Facts } from '#ui/lists/facts.tsx'
import type { PeopleNumbers } from '../answers.ts'
import { DayChart } from '../charts/day-chart.tsx'
import { groupedCount, inRange, type Range, sumOf } from '../formats.ts'
import { lastOf } from '../numbers.ts'
import { Hero, KeyList, Panel, PartsBar, Tile, Tiles } from '../parts.tsx'
import styles from './pages.module.css'

/**
 * The first item of each row must be a key of `series`, because `PeoplePage` looks the daily
 * values up by it. The order here is also the order of the chart's lines and of the list under it.
 */
const JOINING = [
  ['numbers', 'Quenrix numbers', '#3987e5'],
  ['accounts', 'Web accounts', '#d95926'],
  ['owners', 'Brevhold owners', '#c98500'],
] as const

/** Shows how many people have joined the network, how they joined, and where they are now. */
export function PeoplePage({ people, range }: { people: PeopleNumbers; range: Range }) {
  // `towns` can be missing while the other numbers are there; the Towns panel then shows a note
  // instead of its facts.
  const { users, brevhold, series, towns } = people
  // Serves both as running text and as part of a row's label: with a range of 7 the row is called
  // "New owners in 7 days".
  const inDays = `in ${range} days`
  // The values are cut with the same range as `series.days`, so that points and days match in the
  // chart. The list sums these cut values: daily counts of 2, 0 and 5 within the range show as 7.
  const lines = JOINING.map(([id, name, color]) => ({ id, name, color, values: lastOf(series[id], range) }))
  const { how } = brevhold
  return (
    <>
      <Hero label="Quenrix numbers, all told" value={groupedCount(users.numbers.all)}>
        <span>
          {groupedCount(inRange(users.numbers, range))} new in the last {range} days · {groupedCount(users.signers.all)}{' '}
          keys have signed something
        </span>
      </Hero>
      <Tiles>
        <Tile
          label="Web accounts"
          value={groupedCount(users.accounts.all)}
          sub={`${groupedCount(inRange(users.accounts, range))} new ${inDays} · ${groupedCount(users.linked)} linked to a number`}
        />
        <Tile
          label="Signed something"
          value={groupedCount(inRange(users.active, range))}
          sub={`different keys, the last ${range} days`}
        />
        <Tile
          label="Brevhold owners"
          value={groupedCount(brevhold.owners.all)}
          sub={`${groupedCount(inRange(brevhold.owners, range))} new ${inDays}`}
        />
      </Tiles>
      <Panel title="Joining" line={`a day, the last ${range} days`}>
        <DayChart
          days={lastOf(series.days, range)}
          lines={lines}
          height={200}
          label={`Quenrix numbers minted, web accounts made and Brevhold owners, a day, the last ${range} days`}
        />
        <KeyList parts={lines.map(({ name, color, values }) => ({ name, color, n: sumOf(values) }))} />
        <p className="quiet">
          One web account works in Varnok, in Ombrick and in Brevhold. A Quenrix number is minted on the chain.
        </p>
      </Panel>
      <div className={styles.pair}>
        <Panel title="Brevhold" line="the game for life">
          <b className={styles.large}>{groupedCount(brevhold.owners.all)}</b>
          <PartsBar
            label="How they came to own it"
            parts={[
              { name: 'Bought by card', n: how.card, color: '#199e70' },
              { name: 'Bought with coins', n: how.coin, color: '#d95926' },
              { name: 'Gift codes', n: how.gift, color: '#9085e9' },
              { name: 'Given', n: how.given, color: '#6f6585' },
            ]}
          />
          <Facts
            rows={{
              [`New owners ${inDays}`]: groupedCount(inRange(brevhold.owners, range)),
              'Gift codes used': groupedCount(brevhold.gifts),
              'Tovenra (the label maker) owned': groupedCount(brevhold.tovenra),
            }}
          />
        </Panel>
        <Panel title="Towns" line="and who's in them">
          {towns ? (
            <>
              <Facts rows={townFacts(towns)} />
              <p className="quiet">The Ravid is the main town. The family's own world isn't counted here.</p>
            </>
          ) : (
            <p className="quiet">The towns aren't counted yet. Read the numbers again in a moment.</p>
          )}
        </Panel>
      </div>
    </>
  )
}

/**
 * Each key is a row's label, so two rows with the same label would become one. The row for hidden
 * towns exists only above 0: spreading `false` adds nothing to the object. The caller has to check
 * for missing towns first, since the fields are read without a guard.
 */
const townFacts = (towns: NonNullable<PeopleNumbers['towns']>) => ({
  'In the Ravid right now': `${groupedCount(towns.main.citizens)} signed in · ${groupedCount(towns.main.visitors)} looking around`,
  'In other towns right now': groupedCount(towns.others),
  'Towns founded': groupedCount(towns.all),
  'Open · invite only': `${groupedCount(towns.open)} · ${groupedCount(towns.invite)}`,
  'New this week · this month': `${groupedCount(towns.week)} · ${groupedCount(towns.month)}`,
  ...(towns.hidden > 0 && { 'Taken off the list': groupedCount(towns.hidden) }),
})
