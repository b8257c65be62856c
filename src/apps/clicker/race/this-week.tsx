/*
 * Polls the race of the week and shows its first five words, a duel with a chosen rival, and last
 * week's winner. The typed word and the rival go through a short delay before they become a
 * question to the network, and the latest answer stays on screen until the next one comes. What is
 * shown can therefore belong to an earlier question, so the answer's words are compared with the
 * current ones before they are used.
 */
import { useEffect, useState } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { later } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useRead } from '#ui/use-read.ts'
import styles from '../clicker.module.css'
import { barPercent, headToHeadLine, isSameWord, lastWeekLine, raceYouLine, type WeekRace } from '../rules/race.ts'
import { countText, timeLeftText } from '../rules/words.ts'
import { WordList, WordRow } from '../word-row.tsx'
import { askWeek } from './ask-week.ts'

const RIVAL_KEY = 'quenrix.clicker.rival'

interface ThisWeekProps {
  word: string
  onSay: (word: string) => void
}

/**
 * The race of this week, where you can pick one word to race against. Shows nothing until the network has answered
 * once.
 */
export function ThisWeek({ word, onSay }: ThisWeekProps) {
  // Passed as a function so that storage is read only on the first render, not on each one.
  const [rival, setRival] = useState(() => readStored(RIVAL_KEY) ?? '')
  // `void` drops the result, because React would take a returned value for the effect's clean-up.
  useEffect(() => void writeStored(RIVAL_KEY, rival || null), [rival])
  const [asked, ask] = useState({ word, rival })
  // The result of `later` serves as the clean-up, so a further change within 400 ms replaces the
  // waiting question. Typing "gm" quickly asks once, not for "g" as well.
  useEffect(() => later(400, () => ask({ word, rival })), [word, rival])
  // Asks with the delayed values, not the live ones, so the answer matches the key it is read
  // under.
  const { data: race } = useRead(asked, () => askWeek(asked.word, asked.rival), { every: 10_000 })
  // Holds the latest answer for the time when a new question has none yet. Without it, the whole
  // section would vanish after a change of word or rival.
  const [last, keep] = useState<WeekRace | null>(null)
  useEffect(() => {
    if (race) keep(race)
  }, [race])
  const shown = race ?? last
  if (!shown) return null
  // The 1 gives the bars a valid full length even when the standing is empty.
  const most = Math.max(1, ...shown.standing.map(({ n }) => n))
  const you = raceYouLine(shown, word)
  return (
    <section className={styles.part} aria-label="This week's race">
      <h2>This week</h2>
      <small className="quiet">
        A race a week, Monday to Monday. {timeLeftText(shown.week.left)}. {countText(shown.clicks)}{' '}
        {shown.clicks === 1 ? 'click' : 'clicks'} so far.
      </small>
      {you && <p>{you}</p>}
      <WordList>
        {shown.standing.slice(0, 5).map((entry, i) => {
          // Compared with the live word, so the highlight follows the typing at once. The user's
          // own word gets no button to race it.
          const isOwn = isSameWord(entry.word, word)
          const isRival = isSameWord(entry.word, rival)
          return (
            <WordRow
              key={entry.word}
              {...entry}
              place={i + 1}
              part={barPercent(entry.n, most)}
              isOwn={isOwn}
              onSay={onSay}
            >
              {word && !isOwn && (
                <Pill
                  pressed={isRival}
                  title={`${word} against ${entry.word}, head to head`}
                  onClick={() => setRival(isRival ? '' : entry.word)}
                >
                  {isRival ? 'Racing it' : 'Race it'}
                </Pill>
              )}
            </WordRow>
          )
        })}
      </WordList>
      <Duel race={shown} word={word} rival={rival} onEnd={() => setRival('')} />
      {shown.last && <LastWeek {...shown.last} />}
    </section>
  )
}

function Duel({ race, word, rival, onEnd }: { race: WeekRace; word: string; rival: string; onEnd: () => void }) {
  const { mine, rival: other } = race
  // After a change of word or rival, the kept answer still names the old pair. The duel stays
  // hidden until an answer for the new pair arrives.
  if (!rival || !mine || !other || !isSameWord(mine.word, word) || !isSameWord(other.word, rival)) return null
  // Typing the rival as one's own word would set it against itself.
  if (isSameWord(word, rival)) return null
  // The bars are measured against the larger of these two, not the week's leader: 30 against 40
  // gives 75% and 100%.
  const most = Math.max(1, mine.n, other.n)
  return (
    <div className={styles.duel}>
      <WordList label={`${mine.word} against ${other.word}`}>
        <WordRow word={mine.word} n={mine.n} part={barPercent(mine.n, most)} isOwn />
        <WordRow word={other.word} n={other.n} part={barPercent(other.n, most)} isOwn={false} />
      </WordList>
      <p>
        <small className="quiet">{headToHeadLine(mine, other)}</small>
        <Button kind="quiet" onClick={onEnd}>
          End it
        </Button>
      </p>
    </div>
  )
}

/**
 * The fallback inside the click handler is there for the type checker, which forgets in a callback
 * that `txid` was already tested.
 */
const LastWeek = (last: NonNullable<WeekRace['last']>) => (
  <small className="quiet">
    {lastWeekLine(last)}{' '}
    {last.txid ? (
      <button type="button" className={styles.link} onClick={() => openExternalUrl(explorerTxUrl(last.txid ?? ''))}>
        Written on chain
      </button>
    ) : (
      'It is being written to the chain.'
    )}
  </small>
)
