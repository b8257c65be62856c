/*
 * Draws one lane for each word on the board, with its runner placed by the distance its clicks
 * have walked. Marks and runners share one scale, so a runner stands at a mark's line when it has
 * walked that far. A press on a word hands it to the caller, and a sentence above the lanes tells
 * how far the user's own word has come.
 */
import type { ClickBoard } from '../board.ts'
import styles from '../clicker.module.css'
import { PlaceMark, Runner } from '../marks/marks.tsx'
import { isSameWord, type Standing } from '../rules/race.ts'
import { distanceText, lanePosition, MILESTONES, milestoneReached, nextMilestone, walkedKm } from '../rules/trip.ts'
import { countText, unitText } from '../rules/words.ts'
import lanes from './race-lanes.module.css'

interface RaceLanesProps {
  racers: readonly Standing[]
  mine: ClickBoard['mine']
  word: string
  onSay: (word: string) => void
}

/**
 * The scale is logarithmic: the Moon, at 384,400 km, already lies at 48.57%. Two decimals keep
 * close positions apart.
 */
const percent = (km: number) => `${(100 * lanePosition(km)).toFixed(2)}%`
const LABELLED = MILESTONES.filter(({ label }) => label)
/**
 * The place in this list decides the height of a label: neighbours alternate between 0px and 42px.
 * The lookup with `indexOf` works because `filter` keeps the same objects.
 */
const ON_PHONE = LABELLED.filter(({ onPhone }) => onPhone)

/** Shows the board's words and the user's own as runners on the way from home to Alpha Centauri. */
export function RaceLanes({ racers, mine, word, onSay }: RaceLanesProps) {
  return (
    <section className={`${styles.part} ${lanes.race}`} aria-label="The race">
      <h2>The race</h2>
      <small className="quiet">Every click is a step, two and a half feet, whatever the word.</small>
      <Way mine={mine} word={word} />
      <div className={lanes.marks}>
        {LABELLED.map((mark) => (
          <span
            key={mark.name}
            style={{ left: percent(mark.km), '--low': `${42 * (ON_PHONE.indexOf(mark) % 2)}px` } as object}
            data-phone={mark.onPhone}
            title={`${mark.name}: ${distanceText(mark.km)}`}
          >
            <PlaceMark of={mark} size={24} />
            {mark.label}
          </span>
        ))}
      </div>
      {racers.length === 0 && <p>No words yet. Click one and it starts walking.</p>}
      <ol>
        {racers.map((racer, i) => {
          // The text, the position and the tooltip all use this value, so they agree. For example,
          // 1,000 clicks are 0.762 km.
          const km = walkedKm(racer.n)
          return (
            <li key={racer.word} className={lanes.lane} data-own={isSameWord(racer.word, mine?.word) || undefined}>
              <button type="button" title="Say this one too" onClick={() => onSay(racer.word)}>
                {racer.word}
              </button>
              <span>{distanceText(km)}</span>
              <span className={lanes.track}>
                {MILESTONES.map((mark) => (
                  <i key={mark.name} style={{ left: percent(mark.km) }} />
                ))}
                <span
                  className={lanes.runner}
                  style={{ left: percent(km) }}
                  title={`${racer.word}: ${distanceText(km)}, ${unitText(racer.n, 'click')}`}
                >
                  <Runner step={i} size={40} />
                </span>
              </span>
            </li>
          )
        })}
      </ol>
    </section>
  )
}

function Way({ mine, word }: Pick<RaceLanesProps, 'mine' | 'word'>) {
  // Without a counted word there is only a hint to click the typed one, or nothing if none is
  // typed.
  if (!mine) return word ? <p>Click {word} to put it in the race.</p> : null
  const km = walkedKm(mine.n)
  const reached = milestoneReached(km)
  // A mark at exactly this distance counts as reached, and the next one is strictly further. After
  // 10,000 clicks, or 7.62 km, "Across town" is reached and "The next town over" is 42.38 km away.
  // Below 0.4 km nothing is reached; from Alpha Centauri on, nothing is next.
  const next = nextMilestone(km)
  return (
    <p>
      <b>{mine.word}</b> has walked {distanceText(km)}.{reached && ` Reached: ${reached.name}.`}
      {next ? ` Next: ${next.name}, ${distanceText(next.km - km)} to go.` : ' Further than anything on the map.'}
      {mine.place !== undefined && mine.place > 0 && ` Place ${countText(mine.place)}.`}
    </p>
  )
}
