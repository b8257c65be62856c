/*
 * Shows either all apps, with a shared chart, a tile each and the week's failures, or one app
 * alone with its own figures and charts. AppsPage holds which app is chosen and which measure is
 * counted, and the views below it get both through props. Daily lists are cut from the end to the
 * chosen range, so days and values must end on the same day. An app's position in the list gives
 * its colour and its rank.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import type { AppSeries, AppTrouble, DashAnswer } from '../answers.ts'
import { AppsChart } from '../charts/apps-chart.tsx'
import { DayChart, Sparkline } from '../charts/day-chart.tsx'
import { compactCount, dayLabel, groupedCount, localDateTime, type Range, sumOf } from '../formats.ts'
import { colorAt, isFailure, lastOf, type Measure, sumBefore, troublesOf } from '../numbers.ts'
import { ChangeBadge, Dot, Hero, Panel, Tile, Tiles } from '../parts.tsx'
import styles from './pages.module.css'

interface AppsPageProps {
  answer: DashAnswer
  range: Range
  nameOf: (id: string) => string
  openApp: (id: string) => void
}

/** The only app whose records are not signed: the click race. */
const UNSIGNED = 'clicker'
/**
 * The limit is for the list of all apps, and applies after summaries are filtered out, so they
 * take no places. The list for a single app is not cut.
 */
const SHOWN_TROUBLES = 12

/** How much every app is used, and what fails in it. Pressing an app shows it alone. */
export function AppsPage({ answer: { series, activity }, range, nameOf, openApp }: AppsPageProps) {
  // The id is kept and not the position, so the same app stays open if a new answer puts the apps
  // in another order.
  const [chosen, setChosen] = useState<string | null>(null)
  // The value and its setter are kept as a pair and handed to AppsChart whole, so that a change of
  // measure made there reaches the tiles too.
  const counted = useState<Measure>('tx')
  const [measure] = counted
  const apps = series?.apps ?? []
  // With nothing chosen, or an app that is not in this answer, the place is -1 and `app` is
  // undefined, so the page falls through to all apps.
  const place = apps.findIndex(({ id }) => id === chosen)
  const app = apps[place]
  if (series && app)
    return (
      <OneApp
        app={app}
        place={place}
        range={range}
        days={series.days}
        count={apps.length}
        name={nameOf(app.id)}
        troubles={troublesOf(activity.errors, app.id, nameOf(app.id))}
        onBack={() => setChosen(null)}
        onOpen={() => openApp(app.id)}
      />
    )
  return (
    <>
      <AppsChart series={series ?? null} range={range} height={300} nameOf={nameOf} counted={counted} />
      {apps.length > 0 && (
        <section className={styles.apps} aria-label="Every app: press one for its own chart">
          {apps.map((one, i) => (
            <button
              key={one.id}
              type="button"
              aria-label={`${nameOf(one.id)}: its own chart`}
              onClick={() => setChosen(one.id)}
            >
              <AppTile app={one} name={nameOf(one.id)} color={colorAt(i)} measure={measure} range={range} />
            </button>
          ))}
        </section>
      )}
      <Panel title="What failed this week">
        <Troubles troubles={activity.errors.filter(isFailure).slice(0, SHOWN_TROUBLES)} />
      </Panel>
    </>
  )
}

interface AppTileProps {
  app: AppSeries
  name: string
  color: string
  measure: Measure
  range: Range
}

function AppTile({ app, name, color, measure, range }: AppTileProps) {
  const made = sumOf(lastOf(app.tx, range))
  // This number is looked up for the range and not summed from the daily list, where one person
  // may count on several days.
  const people = groupedCount(app.peopleIn[range])
  const label = (
    <>
      <Dot color={color} /> {name}
    </>
  )
  // The small line follows the chosen measure, while `made` is always transactions. That is why
  // the people tile has no change badge.
  const line = <Sparkline values={lastOf(app[measure], range)} color={color} />
  if (measure === 'people')
    return (
      <Tile label={label} value={people} sub="people">
        {line}
      </Tile>
    )
  const signed = app.id === UNSIGNED ? 'clicks are unsigned' : `${people} people`
  return (
    <Tile label={label} value={compactCount(made)} sub={`transactions · ${signed}`}>
      <ChangeBadge now={made} before={sumBefore(app.tx, range)} />
      {line}
    </Tile>
  )
}

interface OneAppProps {
  app: AppSeries
  /** The app's rank over the last 90 days, from 0. */
  place: number
  count: number
  name: string
  days: readonly string[]
  range: Range
  troubles: readonly AppTrouble[]
  onBack: () => void
  onOpen: () => void
}

function OneApp({ app, place, count, name, days, range, troubles, onBack, onOpen }: OneAppProps) {
  // All three lists are cut by the same range, so one index means the same day in each. The
  // busiest day and the charts depend on it.
  const shown = lastOf(days, range)
  const made = lastOf(app.tx, range)
  const people = lastOf(app.people, range)
  // Null means there are fewer than twice `range` days of data. The 90-day total then stands in
  // for the change badge.
  const before = sumBefore(app.tx, range)
  // The 0 matters for an empty list, where Math.max alone would give -Infinity. The busiest day
  // then has no date and its label is "". If two days tie, the earlier one is named: for 3, 9, 9
  // it is the second.
  const most = Math.max(0, ...made)
  // The colour comes from the same place as in the list of tiles, so an app looks alike in both
  // views.
  const color = colorAt(place)
  return (
    <>
      <div className={styles.top}>
        <Button kind="quiet" icon={<Icon name="back" size={18} />} onClick={onBack}>
          All apps
        </Button>
        <Button kind="plain" onClick={onOpen}>
          Open {name}
        </Button>
      </div>
      <Hero
        label={
          <>
            <Dot color={color} /> {name}, the last {range} days
          </>
        }
        value={groupedCount(sumOf(made))}
        unit="transactions"
      >
        {before === null ? (
          <small>{groupedCount(app.total)} in the last 90 days</small>
        ) : (
          <ChangeBadge now={sumOf(made)} before={before} vs={`vs the ${range} days before`} />
        )}
      </Hero>
      <Tiles>
        <Tile
          label="People"
          value={groupedCount(app.peopleIn[range])}
          sub={app.id === UNSIGNED ? 'clicks are signed by nobody' : `signed in ${range} days`}
        />
        <Tile
          label="Busiest day"
          value={compactCount(most)}
          sub={dayLabel(shown[Math.max(0, made.indexOf(most))] ?? '', 'full')}
        />
        <Tile label="Place" value={`#${place + 1}`} sub={`of ${count} apps, by the last 90 days`} />
        <Tile
          label="Problems this week"
          value={groupedCount(sumOf(troubles.map((trouble) => trouble.count)))}
          sub={troubles.length > 0 ? 'below' : 'none seen'}
        />
      </Tiles>
      <Panel title="Transactions" line="a day">
        <DayChart
          days={shown}
          lines={[{ id: app.id, name, color, values: made }]}
          height={240}
          unit="transactions"
          label={`${name}: transactions a day, the last ${range} days`}
        />
      </Panel>
      {sumOf(people) > 0 && (
        <Panel title="People" line="a day">
          <DayChart
            days={shown}
            lines={[{ id: 'people', name: 'People', color, values: people }]}
            height={160}
            unit="people"
            label={`${name}: people a day, the last ${range} days`}
          />
        </Panel>
      )}
      {troubles.length > 0 && (
        <Panel title="What failed in it this week">
          <Troubles troubles={troubles} />
        </Panel>
      )}
    </>
  )
}

/**
 * The key joins app, place and message, so entries must differ in at least one of them. It uses
 * the whole message, because two long ones may share the 160 characters shown, and leaves out the
 * count, so a row stays the same when its count grows.
 */
const Troubles = ({ troubles }: { troubles: readonly AppTrouble[] }) =>
  troubles.length === 0 ? (
    <p className="quiet">Nothing failed this week.</p>
  ) : (
    <ul className={styles.troubles}>
      {troubles.map(({ app, place, message, count, last_seen }) => (
        <li key={`${app}\n${place}\n${message}`}>
          <b>{groupedCount(count)}×</b>
          <span>
            <b>{[app || 'wallet', place].filter(Boolean).join(' · ')}</b>
            <span>{message.slice(0, 160)}</span>
            <small className="quiet">{localDateTime(last_seen)}</small>
          </span>
        </li>
      ))}
    </ul>
  )
