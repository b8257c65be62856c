// How popular, strong and rich a head of state is. Shown on the leader's card over the city, and with nations.
import { type HeadOfState, OFFICE_TITLES, officeOf } from '#games/nations/head.ts'
import { CityIcon } from '../icons/city-icon.tsx'
import { countNoun, formatCityCount, formatCityMoney } from '../words.ts'
import { Gauge } from './gauge.tsx'
import styles from './leader.module.css'
import { PersonPicture } from './person-picture.tsx'

/**
 * Shows popularity as a bar, then power and treasury, which are there for every head. The raids
 * and the line about the next office appear just when the head has them.
 */
export function HeadStats({ head }: { head: HeadOfState }) {
  const { popularity, power, treasury, raids, next } = head
  // One raid of any outcome is enough: with 0 won, 1 lost, 0 held and 0 fell the sum is 1, and the
  // line reads "0 won · 0 held". Keep this a `const`, as `raids` is: TypeScript then knows
  // wherever `hasRaided` is true that `raids` is defined.
  const hasRaided = raids && raids.won + raids.lost + raids.held + raids.fell > 0
  return (
    <>
      <Gauge pct={popularity} label={`Popularity ${popularity}%`} />
      <p className={styles.stats}>
        <span title="Troops kept, and raids won and held">
          <CityIcon name="army" size={16} />
          Power {formatCityCount(power)}
        </span>
        <span title="Every city's money together">
          <CityIcon name="money" size={16} />
          Treasury {formatCityMoney(treasury)}
        </span>
        {hasRaided && (
          <span title="Raids for stakes the reader replayed">
            Raids {formatCityCount(raids.won)} won · {formatCityCount(raids.held)} held
          </span>
        )}
      </p>
      {next && (
        <small className={styles.next}>
          {OFFICE_TITLES[next.title]} at {countNoun(next.cities, 'city', 'cities')} and {formatCityCount(next.people)}{' '}
          people.
        </small>
      )}
    </>
  )
}

/**
 * The office is not passed in: `officeOf` works it out from `head`, and it decides both the title
 * and the line below it. A mayor "Runs a city" whatever `nation` says; for other offices a null
 * nation becomes "the realm".
 */
interface HeadBlockProps {
  picture: string | null
  who: string
  head: HeadOfState
  /** The nation's name; null if the leader has no nation. */
  nation: string | null
}

/** A leader's picture, office and figures. */
export const HeadBlock = ({ picture, who, head, nation }: HeadBlockProps) => (
  <div className={styles.block}>
    <div className={styles.person}>
      <PersonPicture picture={picture} size={44} />
      <p>
        <b>
          {OFFICE_TITLES[officeOf(head)]} <span>{who}</span>
        </b>
        <small>{officeOf(head) === 'mayor' ? 'Runs a city' : `Leads ${nation ?? 'the realm'}`}</small>
      </p>
    </div>
    <HeadStats head={head} />
  </div>
)
