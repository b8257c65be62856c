import { CityIcon } from '../icons/city-icon.tsx'
import type { CitySpeed } from '../saves/device/copy.ts'
import { cityDate } from '../sim/city.ts'
import type { CityState } from '../sim/state.ts'
import { formatCityCount, formatCityDate, formatCityMoneyShort } from '../words.ts'
import { CITY_SPEEDS } from './pace.ts'
import styles from './play.module.css'

interface CityBarProps {
  sim: CityState
  speed: CitySpeed
  /** Null where time stands still: in somebody else's city. */
  onSpeed: ((speed: CitySpeed) => void) | null
}

/** What a mayor looks at most, over the map: the treasury, the date, the people, and how fast time goes. */
export const CityBar = ({ sim, speed, onSpeed }: CityBarProps) => (
  <div className={styles.bar}>
    <span className={styles.funds} title="Treasury" data-red={sim.funds < 0}>
      <CityIcon name="money" size={18} />
      <b>{formatCityMoneyShort(sim.funds)}</b>
    </span>
    <span className={styles.fact}>
      <b>{formatCityDate(cityDate(sim))}</b>
      <small>{formatCityCount(sim.stats.pop)} people</small>
    </span>
    <fieldset className={styles.speeds} aria-label="Speed">
      {CITY_SPEEDS.map(({ id, icon, name }) => (
        <button
          key={id}
          type="button"
          aria-label={name}
          title={name}
          aria-pressed={id === speed}
          disabled={!onSpeed && id !== 'pause'}
          onClick={() => onSpeed?.(id)}
        >
          <CityIcon name={icon} size={18} />
        </button>
      ))}
    </fieldset>
  </div>
)
