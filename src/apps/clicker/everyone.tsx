/*
 * Shows what everybody clicks: a ranked list of up to eight words with bars, then up to ten recent
 * clicks as pills. The board comes in as a prop, and null means that it has not arrived yet, so a
 * waiting line stands in for both sections. Nothing is stored here: a pressed pill hands its word
 * to `onSay`, which the rows of the list receive too.
 */
import { Pill } from '#ui/controls/pill.tsx'
import type { ClickBoard } from './board.ts'
import styles from './clicker.module.css'
import { isSameWord } from './rules/race.ts'
import { distanceText, walkedKm } from './rules/trip.ts'
import { countText, unitText } from './rules/words.ts'
import { WordList, WordRow } from './word-row.tsx'

interface EveryoneProps {
  board: ClickBoard | null
  word: string
  onSay: (word: string) => void
}

const clicksLine = ({ clicks, lastMinute }: ClickBoard): string =>
  [
    `${unitText(clicks, 'click')} on the chain`,
    lastMinute ? `, ${countText(lastMinute)} in the last minute` : '',
    clicks > 0 ? `; every word together has walked ${distanceText(walkedKm(clicks))}` : '',
  ].join('')

/** The words that everybody clicks, with their counts, and the latest clicks. */
export function Everyone({ board, word, onSay }: EveryoneProps) {
  if (!board) return <section className={styles.part}>Asking the network…</section>
  // The first word's count makes the full bar, so `words` has to come with the highest count
  // first. With counts of 200 and 50, the second bar gets 100 * 50 / 200 = 25, and no bar gets
  // less than 2. A missing or zero count becomes 1, so that nothing is divided by 0.
  const top = board.words[0]?.n || 1
  return (
    <>
      <section className={styles.part}>
        <h2>Everyone</h2>
        <small className="quiet">{clicksLine(board)}</small>
        <WordList>
          {board.words.slice(0, 8).map((entry, i) => (
            <WordRow
              key={entry.word}
              {...entry}
              place={i + 1}
              part={Math.max(2, (100 * entry.n) / top)}
              isOwn={isSameWord(entry.word, word)}
              line={distanceText(walkedKm(entry.n))}
              onSay={onSay}
            />
          ))}
        </WordList>
      </section>
      {board.latest.length > 0 && (
        <section className={styles.part}>
          <h2 className={styles.live}>Just clicked</h2>
          <div className={styles.chips}>
            {board.latest.slice(0, 10).map(({ word: said, txid }) => (
              <Pill key={txid} title="Say this one too" onClick={() => onSay(said)}>
                {said}
              </Pill>
            ))}
          </div>
        </section>
      )}
    </>
  )
}
