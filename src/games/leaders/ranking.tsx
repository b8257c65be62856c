// The top players of a board: their faces, a medal for the first three, and the medals that each has won.
import { groupDigits } from '#common/texts/numbers.ts'
import { personAt } from '#people/known-person.ts'
import { Face } from '#ui/people/face.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import { MEDAL_NAMES, MedalPicture, type MedalPlace } from '../pixels/medal.tsx'
import styles from './ranking.module.css'

export interface RankedPlayer {
  addr: string
  name: string
  score: string
  /** A small line below the score, such as "on the slope". */
  extra?: string
  /** How many gold, silver and bronze medals the player has won. */
  medals?: readonly number[]
}

interface RankingProps {
  label: string
  players: readonly RankedPlayer[]
  /** The user's own address. */
  me: string | null
  /** The text before the number of medals, such as "×". */
  times?: string
}

const PLACES: readonly MedalPlace[] = [1, 2, 3]

export function Ranking({ label, players, me, times }: RankingProps) {
  const faces = useFaces()
  const holders = useHolders()
  return (
    <ol aria-label={label} className={styles.ranking}>
      {players.map(({ addr, name, score, extra, medals }, at) => {
        const medal = PLACES.find((place) => place === at + 1)
        const person = personAt(addr, faces, holders)
        return (
          <li key={addr} aria-current={addr === me || undefined}>
            <span className={styles.place}>
              {medal ? <MedalPicture place={medal} title={MEDAL_NAMES[medal]} /> : `${at + 1}.`}
            </span>
            <Face pic={person?.pic ?? null} name={name} who={addr} ring={person?.ring} size={32} />
            <span className={styles.who}>
              <b>{name}</b>
              <Medals won={medals} times={times} />
            </span>
            <span className={styles.far}>
              {score}
              {extra && <small>{extra}</small>}
            </span>
          </li>
        )
      })}
    </ol>
  )
}

interface MedalsProps {
  won?: readonly number[]
  times?: string
}

/** The medals that somebody has won: each kind once, with the number if there are several. */
export const Medals = ({ won = [], times = '' }: MedalsProps) =>
  PLACES.map((place) => {
    const count = won[place - 1] ?? 0
    return (
      count > 0 && (
        <span key={place} className={styles.won}>
          <MedalPicture place={place} title={`${groupDigits(count)} ${MEDAL_NAMES[place].toLowerCase()}`} />
          {count > 1 && times + groupDigits(count)}
        </span>
      )
    )
  })
