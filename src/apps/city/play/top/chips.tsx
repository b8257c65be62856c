// The parts of a city's top bar and title bar, on a phone and on a wide screen.
import { FlagView } from '#games/nations/flag-view.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { CitySpeed } from '../../saves/device/copy.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import { ERA_SHORT, formatCityMoney, formatCityMoneyShort } from '../../words.ts'
import { openPanel } from '../controls.ts'
import { CITY_DIALOGS } from '../dialogs.tsx'
import type { CityGame } from '../game.ts'
import { CITY_SPEEDS } from '../pace.ts'
import type { SaveLine } from '../saving/save-line.ts'
import type { CitySpirits } from './reports.ts'
import styles from './top-bar.module.css'

/** The button for the treasury stands out if the player's own city has fewer dollars than this. */
const LOW_FUNDS = 1_000

/** The button with the treasury. It opens the dialog for adding money or, in somebody else's city, the budget. */
export function Funds({ game }: { game: CityGame }) {
  const { sim, city, phone, change, open } = game
  const { funds } = sim
  const add = city && CITY_DIALOGS.funds
  const money = (phone ? formatCityMoneyShort : formatCityMoney)(funds)
  return (
    <button
      type="button"
      className={styles.funds}
      data-state={funds < 0 ? 'red' : add && funds < LOW_FUNDS ? 'low' : undefined}
      title={add ? 'Add funds: $1 is 1 sat' : 'Funds: open the budget'}
      aria-label={`Funds ${money}${add ? ': add funds' : ''}`}
      onClick={() => (add ? open(add) : change((now) => openPanel(now, 'budget')))}
    >
      <CityIcon name={phone && add ? 'plus' : 'money'} size={phone ? 16 : 20} />
      {money}
      {!phone && add && <CityIcon name="plus" size={12} />}
    </button>
  )
}

function moodIcon({ unrest, bore }: CitySpirits): string {
  if (unrest >= 50 || bore >= 60) return 'mood-bad'
  return unrest >= 25 || bore >= 35 ? 'mood-meh' : 'mood'
}

interface ChipProps {
  /** Whether the card of this chip is open. */
  isOpen: boolean
  onToggle: () => void
}

export function MoodChip({ spirits, isOpen, onToggle }: ChipProps & { spirits: CitySpirits }) {
  const { fun, unrest, weather } = spirits
  return (
    <button
      type="button"
      className={styles.chip}
      title={`How the city feels: fun ${fun}, unrest ${unrest}`}
      aria-label={`How the city feels: fun ${fun} of 100, unrest ${unrest}`}
      aria-expanded={isOpen}
      data-card="mood"
      data-hot={unrest >= 50}
      onClick={onToggle}
    >
      <CityIcon name={moodIcon(spirits)} size={22} />
      {weather && <CityIcon name={weather} size={16} />}
    </button>
  )
}

export const EraChip = ({ era, isOpen, onToggle }: ChipProps & { era: Era }) => (
  <button
    type="button"
    className={styles.chip}
    title="What the next era needs"
    aria-expanded={isOpen}
    data-card="era"
    onClick={onToggle}
  >
    <CityIcon name="hourglass" size={18} />
    {ERA_SHORT[era]}
  </button>
)

const speedTip = (name: string, weeks: number) =>
  weeks ? `${name}: ${weeks} ${weeks === 1 ? 'week' : 'weeks'} a second` : name

interface SpeedsProps {
  speed: CitySpeed
  /** Null in somebody else's city, where time stands still. */
  onSpeed: ((speed: CitySpeed) => void) | null
}

export const Speeds = ({ speed, onSpeed }: SpeedsProps) => (
  <fieldset className={styles.speeds} aria-label="Speed">
    {CITY_SPEEDS.map(({ id, icon, name, weeks }) => (
      <button
        key={id}
        type="button"
        aria-label={name}
        title={speedTip(name, weeks)}
        aria-pressed={id === speed}
        disabled={!onSpeed && id !== 'pause'}
        onClick={() => onSpeed?.(id)}
      >
        <CityIcon name={icon} size={18} />
      </button>
    ))}
  </fieldset>
)

/** The city's name beside its nation's flag. The city's own mayor can press the name to change it. */
export function CityName({ game }: { game: CityGame }) {
  const { sim, city, nation, phone, open } = game
  const { rename } = CITY_DIALOGS
  const name = sim.name || 'Unnamed'
  const shown = (
    <>
      {nation && <FlagView flag={nation.flag} h={phone ? 13 : 14} title={`A city of ${nation.name}`} />}
      <b>{name}</b>
    </>
  )
  if (!city || !rename) return <span className={styles.name}>{shown}</span>
  return (
    <button type="button" className={styles.name} title="Rename the city" onClick={() => open(rename)}>
      {shown}
      <CityIcon name="pencil" size={14} />
    </button>
  )
}

export const SaveText = ({ line: { tone, text } }: { line: SaveLine }) => (
  <small className={styles.save} data-tone={tone} title={text}>
    {tone === 'busy' && <Spinner size={10} />}
    {text}
  </small>
)
