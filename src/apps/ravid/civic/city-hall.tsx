import type { CSSProperties } from 'react'
import { now } from '#common/clock.ts'
import { Button } from '#ui/controls/button.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './civic.module.css'
import type { CivicLinks } from './civic-dialog.tsx'
import { pollPage, readTownPolls, readTowns, sortPolls, type Town, type TownPoll, townPage } from './reading.ts'
import { pollWords, townWords } from './texts.ts'

export const CityHall = (links: CivicLinks) => (
  <>
    <TownBoard {...links} />
    <PollsBoard {...links} />
  </>
)

function TownBoard({ openPage }: CivicLinks) {
  const board = useRead('towns', readTowns, { isEmpty: ({ towns }) => towns.length === 0 })
  return (
    <section>
      <h3>
        The town board <small>{board.data?.towns.length}</small>
      </h3>
      <ReadView read={board} shape="rows" loading="Reading the board…" empty="No towns are open to visitors yet.">
        {({ towns, icons }) =>
          towns.map((town) => (
            <TownCard
              key={town.slug}
              town={town}
              icons={icons}
              onVisit={() => openPage(townPage(town.slug), town.name)}
            />
          ))
        }
      </ReadView>
      <Button kind="quiet" className={styles.begin} onClick={() => openPage(townPage(), 'Brevhold towns')}>
        Start a town of your own ↗
      </Button>
    </section>
  )
}

interface TownCardProps {
  readonly town: Town
  readonly icons: ReadonlyMap<string, string>
  readonly onVisit: () => void
}

/** Shows a town, with a row of icons for what was built there. Bare land gets a seedling. */
const TownCard = ({ town, icons, onVisit }: TownCardProps) => (
  <article className={town.plan.length > 0 ? styles.town : `${styles.town} ${styles.bare}`}>
    <p aria-hidden="true">{town.plan.map((key) => icons.get(key)).join(' ') || '🌱'}</p>
    <span>
      <b>{startOf(town.name)}</b>
      <small>{townWords(town)}</small>
    </span>
    <Button title={`${town.name}, a town in Brevhold, open to visitors`} onClick={onVisit}>
      Visit ↗
    </Button>
  </article>
)

function PollsBoard({ openPage, openApp }: CivicLinks) {
  const polls = useRead('polls', readTownPolls)
  const show = (list: readonly TownPoll[]) =>
    list.map((poll) => (
      <PollCard key={poll.txid} poll={poll} onOpen={() => openPage(pollPage(poll.txid), poll.question)} />
    ))
  return (
    <section>
      <ReadView read={polls} shape="rows" loading="Opening the doors…" empty="Nothing open to vote on right now.">
        {(all) => {
          const { open, soon, closed } = sortPolls(all)
          return (
            <>
              <h3>
                Open now <small>{open.length}</small>
              </h3>
              {open.length > 0 ? show(open) : <p className="quiet">Nothing open to vote on right now.</p>}
              {soon.length > 0 && (
                <h3>
                  Opening soon <small>{soon.length}</small>
                </h3>
              )}
              {show(soon)}
              {closed.length > 0 && <h3>Lately closed</h3>}
              {show(closed)}
            </>
          )
        }}
      </ReadView>
      <Button onClick={() => openApp('vote')}>Ask the network something in Pravel</Button>
    </section>
  )
}

function PollCard({ poll, onOpen }: { poll: TownPoll; onOpen: () => void }) {
  const { question, options, counts, status } = poll
  const top = Math.max(1, ...(counts ?? []))
  return (
    <article className={styles.poll}>
      <b>{startOf(question)}</b>
      <ul>
        {options.map((option, at) => {
          const votes = counts?.[at]
          const part = `${Math.round(((votes ?? 0) / top) * 100)}%`
          return (
            <li key={option} style={{ '--part': part } as CSSProperties}>
              <span>{startOf(option)}</span>
              {votes !== undefined && <b>{votes}</b>}
            </li>
          )
        })}
      </ul>
      <footer>
        <small>{pollWords(poll, now())}</small>
        <Button onClick={onOpen}>{status === 'open' ? 'Vote on Pravel ↗' : 'See it on Pravel ↗'}</Button>
      </footer>
    </article>
  )
}
