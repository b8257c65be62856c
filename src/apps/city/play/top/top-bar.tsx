// The city at a glance, over the map: money, date, people, era, mood, its leader, and how fast time goes.
import { type ReactNode, useRef, useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { HeadOfStateCard, LeaderButton } from '../../leader/leader.tsx'
import type { CitySpeed } from '../../saves/device/copy.ts'
import { cityDate } from '../../sim/city.ts'
import { formatCityCount, formatCityDate } from '../../words.ts'
import { CITY_DIALOGS } from '../dialogs.tsx'
import type { CityGame } from '../game.ts'
import type { SaveLine } from '../saving/save-line.ts'
import { EraCard, SpiritsCard } from './cards.tsx'
import { CityName, EraChip, Funds, MoodChip, SaveText, Speeds } from './chips.tsx'
import styles from './top-bar.module.css'

interface TopBarProps {
  game: CityGame
  /**
   * The chosen speed, shown as the pressed button among the speeds.
   */
  speed: CitySpeed
  /** Null in somebody else's city, where time stands still. */
  onSpeed: ((speed: CitySpeed) => void) | null
  /**
   * What to say about the city's saves on chain. This bar shows it on a wide screen; on a phone, the title bar does.
   */
  save: SaveLine
}

/**
 * 'era' and 'mood' must equal the data-card values on their chips, since toggle finds a chip by
 * that attribute.
 */
type CardName = 'era' | 'mood' | 'leader'

/**
 * Builds the shared parts once, then lays them out in one of two orders, for a phone or for a wide
 * screen. The card that is open is the only state held here; all figures come from `game`. On a
 * phone the city's name, the save text and the buttons to walk and save are left out, since the
 * title bar has them.
 */
export function TopBar({ game, speed, onSpeed, save }: TopBarProps) {
  const { sim, phone, reports, leader } = game
  const { spirits, approval, approvalParts } = reports
  // Points at the header, which is both where chips are searched for and the origin for a card's
  // left edge.
  const bar = useRef<HTMLElement>(null)
  // One value for all cards, so opening one replaces another and two can never be open together.
  const [card, setCard] = useState<{ name: CardName; left: number } | null>(null)
  const close = () => setCard(null)
  const toggle = (name: CardName) => {
    const chip = bar.current?.querySelector(`[data-card="${name}"]`)
    // Turns positions in the viewport into an offset within the bar: a chip at 340 in a bar that
    // starts at 20 gives 320. It is measured when the chip is pressed. A missing element counts as
    // 0.
    const left = (chip?.getBoundingClientRect().left ?? 0) - (bar.current?.getBoundingClientRect().left ?? 0)
    // Pressing the chip of the open card closes it; pressing a different one moves on to that card
    // with its own offset.
    setCard((open) => (open?.name === name ? null : { name, left }))
  }
  // Without a leader this stays empty, and neither the leader's button nor the card appears.
  // Otherwise the same object is spread into both, so they show the same leader, city and
  // approval.
  const head = leader && { leader, city: sim.name, approval }
  // Cards get no offset on a phone, even though toggle has measured one.
  const left = phone ? undefined : card?.left
  const date = formatCityDate(cityDate(sim))
  const people = formatCityCount(sim.stats.pop)

  // Gives a chip its open state and its handler, so that both follow from the one `card` value.
  const chip = (name: CardName) => ({ isOpen: card?.name === name, onToggle: () => toggle(name) })
  // Spirits are null under the first charter, so such a city has no mood chip. The mood card below
  // checks for them as well.
  const mood = spirits && <MoodChip spirits={spirits} {...chip('mood')} />
  const eras = <EraChip era={sim.era} {...chip('era')} />
  const speeds = <Speeds speed={speed} onSpeed={onSpeed} />
  const ruler = head && (
    <LeaderButton {...head} phone={phone} open={card?.name === 'leader'} onToggle={() => toggle('leader')} />
  )
  // The cards are siblings of the header, not children, so they lie outside the element that
  // toggle searches and measures.
  return (
    <>
      <header ref={bar} className={styles.top} data-covers="top">
        {phone ? (
          <>
            <Funds game={game} />
            <span className={styles.fact} title="Date and population">
              {date}
              <small>{people}</small>
            </span>
            <span className={styles.gap} />
            {mood}
            {eras}
            {ruler}
            {speeds}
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
            {ruler}
            <Fact icon="calendar" title="Date">
              {date}
            </Fact>
            <Funds game={game} />
            <Fact icon="people" title="Population">
              {people}
            </Fact>
            {eras}
            {mood}
            {speeds}
            <span className={styles.gap} />
            <SaveText line={save} />
            <WideKeys game={game} isDue={save.tone === 'dirty'} />
          </>
        )}
      </header>
      {card?.name === 'era' && <EraCard game={game} left={left} onClose={close} />}
      {card?.name === 'mood' && spirits && <SpiritsCard spirits={spirits} left={left} onClose={close} />}
      {card?.name === 'leader' && head && (
        <HeadOfStateCard {...head} parts={approvalParts} left={left} onClose={close} />
      )}
    </>
  )
}

/**
 * A figure with a pictogram that cannot be pressed, used in the wide layout only.
 */
const Fact = ({ icon, title, children }: { icon: string; title: string; children: ReactNode }) => (
  <span className={styles.read} title={title}>
    <CityIcon name={icon} size={18} />
    {children}
  </span>
)

/** The buttons for walking and saving on a wide screen, with words. */
function WideKeys({ game, isDue }: { game: CityGame; isDue: boolean }) {
  // `city` is null in somebody else's city, which leaves out the save button but not the one for
  // walking. While `city.saving` is set, the save button is disabled, so a second save cannot be
  // started from it.
  const { city, open, save } = game
  // The entry for the street may be absent, and then its button is not drawn.
  const { street } = CITY_DIALOGS
  return (
    <>
      {street && (
        <button
          type="button"
          className={styles.chip}
          title="Walk the streets"
          onClick={() => open(street(null), { alone: true })}
        >
          <CityIcon name="walk" size={18} />
          <span className={styles.word}>Street</span>
        </button>
      )}
      {city && (
        <Button
          className={styles.chain}
          data-due={isDue}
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
