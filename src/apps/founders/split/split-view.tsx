/*
 * Draws the page about the money between #1 and #2 from one SplitRecord. The wording and figures
 * come from helpers that take the record and the viewer, and the components here mostly lay them
 * out. The income list, the fresh start and the payments share one `books` object, and with it one
 * busy state and one last error. When an action brings back a new record, it goes up through
 * `onSplit`, and the page changes once the parent passes that record down again.
 */
import type { ReactNode } from 'react'
import { capitalised } from '#common/texts/short-text.ts'
import { AheadLine } from '../charts/ahead-line.tsx'
import { entryDayLabel } from '../formats.ts'
import { Panel, PartsBar, Tile } from '../parts.tsx'
import { TxLink } from './entry-rows.tsx'
import { FreshBlock } from './forms/fresh-block.tsx'
import { type Share, sharesOf, splitHeadline, splitTiles } from './headline.ts'
import { IncomeList } from './income-list.tsx'
import { Moves } from './moves.tsx'
import type { SplitRecord, Viewer } from './record.ts'
import { sourceRows } from './sources.ts'
import styles from './split.module.css'
import { useBooks } from './use-books.ts'

interface SplitViewProps {
  split: SplitRecord
  viewer: Viewer
  /**
   * Gets the whole new record after the reader has changed the books.
   */
  onSplit: (split: SplitRecord) => void
  /**
   * Reads the books again where the answer to an action is not enough, such as after a fresh
   * start.
   */
  reload: () => void
  /** Shown below the head. */
  between: ReactNode
}

/** The money between #1 and #2, worded for the founder who is looking. */
export function SplitView({ split, viewer, onSplit, reload, between }: SplitViewProps) {
  // Called once for the whole page. Each call has its own busy flag, so separate calls in the
  // blocks below would let two actions run at the same time.
  const books = useBooks({ onSplit, reload })
  const { title, sub, notes } = splitHeadline(split, viewer)
  const shares = sharesOf(split, viewer)
  // With fewer than two points there is no line to draw yet, and after a fresh start the reader of
  // the page is told why. This can also be null or undefined, which React shows as nothing.
  const isNewLine = split.line.length < 2 && split.chain.fresh
  // In the story, the entry `now` shows "Now" in place of its day, so the same word is cut from
  // the start of its text: "Now: #2 holds more" becomes "#2 holds more". The income list belongs
  // to the Zorta row only, and is missing when that row is.
  return (
    <section className={styles.split} aria-label="The split between #1 and #2">
      <section className={styles.head}>
        <small>The split</small>
        <h2>{title}</h2>
        <p>{sub}</p>
        {notes.map((note) => (
          <p key={note}>{note}</p>
        ))}
        {shares && <ShareBar shares={shares} />}
        <div className={styles.tiles}>
          {splitTiles(split, viewer).map((tile) => (
            <Tile key={tile.label} {...tile} />
          ))}
        </div>
      </section>
      {between}
      <Panel title="Where it came from, and who has it">
        {sourceRows(split, viewer).map(({ id, name, total, note, parts, write, lines }) => (
          <section key={id} className={styles.source}>
            <h3>
              {name} <span>{total}</span>
            </h3>
            {parts.length > 0 && <PartsBar parts={parts} label={name} write={write} />}
            {note && <p className="quiet">{note}</p>}
            {lines.map((line) => (
              <p key={line} className="quiet">
                {line}
              </p>
            ))}
            {id === 'zorta' && <IncomeList income={split.income} viewer={viewer} books={books} />}
          </section>
        ))}
      </Panel>
      <Panel title="The chain's money, step by step">
        <AheadLine line={split.line} viewer={viewer} />
        {isNewLine && <p className="quiet">The line begins today, at even. It draws from tomorrow.</p>}
        <ol className={styles.story}>
          {split.story.map(({ what, says, txid, ...when }) => (
            <li key={`${what} ${when.ts} ${says}`} data-bold={what === 'now' || what === 'fresh' || undefined}>
              <small>{what === 'now' ? 'Now' : entryDayLabel(when)}</small>
              <span>
                {what === 'now' ? capitalised(says.replace(/^Now: /, '')) : says} {txid && <TxLink txid={txid} />}
              </span>
            </li>
          ))}
        </ol>
        <FreshBlock split={split} viewer={viewer} books={books} />
      </Panel>
      <Moves split={split} viewer={viewer} books={books} reload={reload} />
    </section>
  )
}

/**
 * A narrower part of the bar has no room for its label. The label is still in the part's title and
 * in the text for screen readers.
 */
const LABEL_FROM_PERCENT = 14

/**
 * Expects #1 first and #2 second, since the names below the bar are taken by position. A founder
 * with 0% gets no part in the bar but is still named below it. The names are hidden from screen
 * readers because the bar's own label already says them.
 */
const ShareBar = ({ shares }: { shares: readonly Share[] }) => {
  const [one, two] = shares
  return (
    <>
      <div
        className={styles.shares}
        role="img"
        aria-label={`${shares.map(({ name, label }) => `${name} has ${label} of everything shared`).join('; ')}. Even is 50%.`}
      >
        {shares
          .filter(({ percent }) => percent > 0)
          .map(({ seat, name, label, percent, color }) => (
            <b
              key={seat}
              title={`${name}: ${label} of everything shared`}
              style={{ width: `${percent}%`, background: color }}
            >
              {percent >= LABEL_FROM_PERCENT && label}
            </b>
          ))}
      </div>
      <p className={styles.names} aria-hidden="true">
        <span style={{ color: one?.color }}>{one?.name}</span>
        <small>even is the middle</small>
        <span style={{ color: two?.color }}>{two?.name}</span>
      </p>
    </>
  )
}
