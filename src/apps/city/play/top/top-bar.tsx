// The city at a glance, over the map: money, date, people, era, mood, its leader, and how fast time goes.
import { type ReactNode, useRef, useState } from 'react'
import { FlagView } from '#games/nations/flag-view.tsx'
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { HeadOfStateCard, LeaderButton } from '../../leader/leader.tsx'
import type { CitySpeed } from '../../saves/device/copy.ts'
import { cityDate } from '../../sim/city.ts'
import { ERA_SHORT, formatCityCount, formatCityDate, formatCityMoney, formatCityMoneyShort } from '../../words.ts'
import { openPanel } from '../controls.ts'
import { CITY_DIALOGS } from '../dialogs.tsx'
import type { CityGame } from '../game.ts'
import { CITY_SPEEDS } from '../pace.ts'
import type { SaveLine } from '../save-line.ts'
import { EraCard, SpiritsCard } from './cards.tsx'
import type { CitySpirits } from './reports.ts'
import styles from './top-bar.module.css'

interface TopBarProps {
  game: CityGame
  speed: CitySpeed
  /** Null where time stands still: in somebody else's city. */
  onSpeed: ((speed: CitySpeed) => void) | null
  /** What is on chain: a wide screen has it here, a phone in its title bar. */
  save: SaveLine
}

type CardName = 'era' | 'mood' | 'leader'

export function TopBar({ game, speed, onSpeed, save }: TopBarProps) {
  const { sim, phone, reports, leader } = game
  const { spirits, approval, approvalParts } = reports
  const bar = useRef<HTMLElement>(null)
  const [card, setCard] = useState<{ name: CardName; left: number } | null>(null)
  const close = () => setCard(null)
  const toggle = (name: CardName) => {
    const chip = bar.current?.querySelector(name === 'leader' ? '[data-leader]' : `[data-card="${name}"]`)
    const left = (chip?.getBoundingClientRect().left ?? 0) - (bar.current?.getBoundingClientRect().left ?? 0)
    setCard((open) => (open?.name === name ? null : { name, left }))
  }
  const head = leader && { leader, city: sim.name, approval }
  const left = phone ? undefined : card?.left
  const date = formatCityDate(cityDate(sim))
  const people = formatCityCount(sim.stats.pop)

  const chips = {
    funds: <Funds game={game} />,
    mood: spirits && <MoodChip spirits={spirits} isOpen={card?.name === 'mood'} onToggle={() => toggle('mood')} />,
    era: (
      <button
        type="button"
        className={styles.chip}
        title="What the next era needs"
        aria-expanded={card?.name === 'era'}
        data-card="era"
        onClick={() => toggle('era')}
      >
        <CityIcon name="hourglass" size={18} />
        {ERA_SHORT[sim.era]}
      </button>
    ),
    leader: head && (
      <LeaderButton {...head} phone={phone} open={card?.name === 'leader'} onToggle={() => toggle('leader')} />
    ),
    speeds: <Speeds speed={speed} onSpeed={onSpeed} />,
  }
  const row = (
    <header ref={bar} className={styles.top} data-covers="top">
      {phone ? (
        <>
          {chips.funds}
          <span className={styles.fact} title="Date and population">
            {date}
            <small>{people}</small>
          </span>
          <span className={styles.gap} />
          {chips.mood}
          {chips.era}
          {chips.leader}
          {chips.speeds}
        </>
      ) : (
        <>
          <button
            type="button"
            className={styles.chip}
            title="Back to your cities"
            aria-label="Back to your cities"
            onClick={() => game.leave()}
          >
            <CityIcon name="back" size={18} />
            <span className={styles.word}>Cities</span>
          </button>
          <CityName game={game} />
          {chips.leader}
          <Fact icon="calendar" title="Date">
            {date}
          </Fact>
          {chips.funds}
          <Fact icon="people" title="Population">
            {people}
          </Fact>
          {chips.era}
          {chips.mood}
          {chips.speeds}
          <span className={styles.gap} />
          <SaveText line={save} />
          <WideKeys game={game} />
        </>
      )}
    </header>
  )
  return (
    <>
      {row}
      {card?.name === 'era' && <EraCard game={game} left={left} onClose={close} />}
      {card?.name === 'mood' && spirits && <SpiritsCard spirits={spirits} left={left} onClose={close} />}
      {card?.name === 'leader' && head && (
        <HeadOfStateCard {...head} parts={approvalParts} left={left} onClose={close} />
      )}
    </>
  )
}

const Fact = ({ icon, title, children }: { icon: string; title: string; children: ReactNode }) => (
  <span className={styles.read} title={title}>
    <CityIcon name={icon} size={18} />
    {children}
  </span>
)

/** Below this the treasury asks for more. */
const LOW_FUNDS = 1_000

function Funds({ game }: { game: CityGame }) {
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

interface MoodChipProps {
  spirits: CitySpirits
  isOpen: boolean
  onToggle: () => void
}

function MoodChip({ spirits, isOpen, onToggle }: MoodChipProps) {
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

const speedTip = (name: string, weeks: number) =>
  weeks ? `${name}: ${weeks} ${weeks === 1 ? 'week' : 'weeks'} a second` : name

const Speeds = ({ speed, onSpeed }: Pick<TopBarProps, 'speed' | 'onSpeed'>) => (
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

/** The city's name under its nation's flag; its mayor can change it. */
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
    {text}
  </small>
)

/** Walking and saving, in words. */
function WideKeys({ game }: { game: CityGame }) {
  const { city, open, save } = game
  const { street } = CITY_DIALOGS
  return (
    <>
      {street && (
        <button type="button" className={styles.chip} title="Walk the streets" onClick={() => open(street(null))}>
          <CityIcon name="walk" size={18} />
          <span className={styles.word}>Street</span>
        </button>
      )}
      {city && (
        <Button
          className={styles.chain}
          title="Save the city on chain"
          icon={<CityIcon name="chain" size={18} />}
          disabled={city.saving !== null}
          onClick={save}
        >
          {city.saving ? 'Saving…' : 'Save to chain'}
        </Button>
      )}
    </>
  )
}
