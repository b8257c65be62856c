// Two cards that the top bar opens: one about the next era, and one about how the city feels.

import { capitalised } from '#common/texts/short-text.ts'
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { ChipCard, type ChipCardPlace } from '../../leader/chip-card.tsx'
import { CITY_ERAS, clampEra } from '../../sim/rules/calendar.ts'
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import { joinWithAnd, withArticle } from '../../sim/texts.ts'
import { countNoun, ERA_PHRASES, formatCityCount, formatCityMoney } from '../../words.ts'
import { takeTool } from '../controls.ts'
import type { CityGame } from '../game.ts'
import { Meter } from '../parts/meter.tsx'
import styles from './cards.module.css'
import type { CitySpirits } from './reports.ts'

/**
 * Looks up the landmark of the current era and passes its figures to NextEra. An era without a
 * landmark gets the closing remark instead. Everything in `card` goes to ChipCard unchanged, and
 * its onClose is also used when the player places the landmark.
 */
export function EraCard({ game, ...card }: ChipCardPlace & { game: CityGame }) {
  // `city` is null in somebody else's city. That null is passed on as onPlace, so a visitor can
  // read the card but gets no button.
  const { sim, city, phone, change } = game
  const { name, landmark } = CITY_ERAS[sim.era]
  const entry = CIVIC_BY_KIND.get(landmark ?? '')
  return (
    <ChipCard id="era" label="The next era" {...card}>
      <h2>{name}</h2>
      {entry ? (
        <NextEra
          sim={sim}
          name={entry.name(sim.era).toLowerCase()}
          cost={entry.cost}
          need={entry.need ?? 0}
          isBuilt={sim.built.includes(entry.kind)}
          onPlace={
            city &&
            (() => {
              // Closes the card first, then puts the landmark in the player's hand as a build
              // tool. Nothing is built yet at this point.
              card.onClose()
              change((now) => takeTool(now, { k: 'build', kind: entry.kind }, phone))
            })
          }
        />
      ) : (
        <p>The last era. There is no landmark left to build: keep the city growing.</p>
      )}
    </ChipCard>
  )
}

interface NextEraProps {
  sim: CityGame['sim']
  /** The landmark's name. */
  name: string
  cost: number
  /**
   * People needed before the landmark can be placed; 0 if its entry sets no limit.
   */
  need: number
  /**
   * True as soon as the landmark's kind is in the city's `built` list, which swaps the button for
   * the remark that it is going up.
   */
  isBuilt: boolean
  /**
   * Null hides both the button to place the landmark and the disabled one that counts the missing
   * people.
   */
  onPlace: (() => void) | null
}

/**
 * Compares the population with the need. With 500 people of 2,000 the meter stands at 25 and a
 * disabled button counts 1,500 more to go; from 2,000 on, the button places the landmark. A need
 * of 0 fills the meter without dividing by it.
 */
function NextEra({ sim, name, cost, need, isBuilt, onPlace }: NextEraProps) {
  const { pop } = sim.stats
  const next = clampEra(sim.era + 1)
  // The phrase for era 3 is "today", which takes a singular verb, unlike "the 1910s".
  const comes = next === 3 ? 'comes' : 'come'
  return (
    <>
      <p>
        {capitalised(ERA_PHRASES[next])} {comes} when the city builds {withArticle(name)}. It needs{' '}
        {formatCityCount(need)} people and costs {formatCityMoney(cost)}.
      </p>
      <div className={styles.gauge}>
        <b>
          {formatCityCount(pop)} / {formatCityCount(need)}
        </b>
        <Meter
          label={`${formatCityCount(pop)} of ${formatCityCount(need)} people`}
          value={need ? Math.round((pop * 100) / need) : 100}
        />
      </div>
      {isBuilt && (
        <p>
          <b>The {name} is going up.</b> The new era comes when it is finished.
        </p>
      )}
      {!isBuilt &&
        onPlace &&
        (pop >= need ? (
          <Button kind="main" onClick={onPlace}>
            Place the {name}
          </Button>
        ) : (
          <Button disabled>{formatCityCount(need - pop)} more people to go</Button>
        ))}
    </>
  )
}

function unrestNote(unrest: number): string | undefined {
  // The highest limit must be tested first: an unrest of 75 would also pass the two lower ones. At
  // 55 the note is "protests", and below 30 there is none.
  if (unrest >= 70) return 'a riot could break out'
  if (unrest >= 50) return 'protests'
  return unrest >= 30 ? 'tempers rising' : undefined
}

/** Further remarks, each with a pictogram. */
function remarks(spirits: CitySpirits): (readonly [icon: string, text: string])[] {
  const { weather, shock, unrest, blamed, visitors, tourism, known, fun, lacking } = spirits
  // Begins with a comma because it continues the sentence about visitors, and it is left out when
  // they spent nothing.
  const spent = tourism > 0 ? `, who spent ${formatCityMoney(tourism)} last year` : ''
  const gaps = lacking.map(({ words, example }) => `${words} (${example})`).join(', ')
  // Each entry is a pair of icon and text, or false if its condition fails. The line about
  // visitors has a text either way, so the list never ends up empty.
  const lines: (readonly [string, string] | false | null)[] = [
    weather === 'snow' && ['snow', 'A blizzard: lines are down until it passes.'],
    weather === 'heat' && ['heat', 'A heat wave: the pumps work hard and tempers are short.'],
    shock >= 10 && ['alert', 'Still shaken by the last disaster.'],
    unrest >= 30 && blamed.length > 0 && ['protest', `The crowd blames ${joinWithAnd(blamed)}.`],
    visitors > 0
      ? ['people', `${countNoun(visitors, 'visitor')} a month${spent}.`]
      : ['people', 'No visitors yet: culture and fun bring them.'],
    known !== null && ['leisure', `The city is ${known}.`],
    fun < 90 && gaps !== '' && ['plus', `More to do: ${gaps}. Find them under Fun and culture.`],
  ]
  // Removes the entries whose conditions failed and keeps the rest in the order above.
  return lines.filter((line) => line !== false && line !== null)
}

export function SpiritsCard({ spirits, ...card }: ChipCardPlace & { spirits: CitySpirits }) {
  const { fun, variety, culture, bore, unrest } = spirits
  // Each row holds a name, a value, a tone and a note. The tone decides what a high value means:
  // from 50 up, a 'bad' row is marked as high, while a 'good' one never is. `as const` keeps the
  // tones as literal types instead of plain strings.
  const rows = [
    ['Things to do', fun, 'good', `${variety} of 7 kinds of fun`],
    ['Culture', culture, 'good', undefined],
    ['Boredom', bore, 'bad', undefined],
    ['Unrest', unrest, 'bad', unrestNote(unrest)],
  ] as const
  return (
    <ChipCard id="mood" label="How the city feels" {...card}>
      <h2>How the city feels</h2>
      <div className={styles.moods}>
        {rows.map(([name, value, tone, note]) => (
          <div key={name} data-high={tone === 'bad' && value >= 50}>
            <span>{name}</span>
            <Meter label={name} value={value} tone={tone} />
            <b>{value}</b>
            {note && <small>{note}</small>}
          </div>
        ))}
      </div>
      <ul className={styles.remarks}>
        {remarks(spirits).map(([icon, text]) => (
          <li key={text}>
            <CityIcon name={icon} size={20} />
            {text}
          </li>
        ))}
      </ul>
    </ChipCard>
  )
}
