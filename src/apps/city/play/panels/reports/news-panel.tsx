import type { CityGame } from '../../game.ts'
import { newsAge, newsWord } from './news-words.ts'
import styles from './reports.module.css'

const SHOWN = 30

/** What the papers say today, and what happened lately. */
export function NewsPanel({ game: { sim, reports } }: { game: CityGame }) {
  const lately = sim.events.slice(-SHOWN).reverse()
  return (
    <>
      <h3>Today</h3>
      <ul className={styles.headlines}>
        {reports.headlines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
      {lately.length > 0 && <h3>Lately</h3>}
      <ul className={styles.events}>
        {lately.map(({ t, kind, text }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same may happen twice in a week.
          <li key={at}>
            <small>{newsAge(sim.tick - t)}</small>
            <em>{newsWord(kind)}</em>
            <span>{text}</span>
          </li>
        ))}
      </ul>
    </>
  )
}
