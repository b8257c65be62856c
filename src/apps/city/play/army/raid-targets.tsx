/*
 * Lists the player's own city and those nearby, and sends the army to the one chosen. Nearby
 * cities are read through `readNearCities`, and `stakesOf` decides for each whether a raid is
 * offered beside practice. Practice starts at once, but a raid first swaps the buttons for a
 * statement of the stakes. Both end in `march`, which clears the screen and hands the target to
 * `raid`.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { plainErrorText } from '#common/errors.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import { FlagView } from '#games/nations/flag-view.tsx'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { RaidTarget } from '../../raids/set-out.ts'
import { districtDirection, formatCityCount } from '../../words.ts'
import type { CityGame } from '../game.ts'
import { leaderName } from '../top/use-realm.ts'
import styles from './army.module.css'
import { isOfClan, type NearCity, readNearCities, stakesOf } from './near-cities.ts'

/** How often to read the nearby cities again: a neighbor may have founded one. */
const EVERY_MS = 30_000

/** The cities that the army can march on: the player's own, to practise, and those nearby. */
export function RaidTargets({ game, standing }: { game: CityGame; standing: number }) {
  const { sim, me, nation, change, raid } = game
  const { parcel } = sim
  // The parcel and the player form the key, so a change of either reads another list. An empty
  // list is not treated as a special state here, because it has its own line below.
  const near = useRead([parcel, me] as const, ([plot, who]) => readNearCities(plot, who), {
    isEmpty: () => false,
    every: EVERY_MS,
  })
  // The parcel of the city whose stakes are on show. As there is just one, asking about a second
  // city closes the question about the first.
  const [asked, setAsked] = useState<string | null>(null)
  const own = sim.name || `Plot ${parcel}`

  // Closes the question, the panel and the tray before the raid starts, so that the map is in
  // view. Nothing here waits for the raid to end.
  const march = (target: RaidTarget) => {
    // Repeats the check that disables the buttons, so no path through this function can set out
    // with an empty army.
    if (standing === 0) return
    setAsked(null)
    change((now) => ({ ...now, panel: null, tray: null }))
    void raid(target)
  }
  const isIdle = standing === 0
  const clan = near.data?.clan ?? null
  return (
    <ul className={styles.targets}>
      <Target sign={<CityIcon name="city" size={24} />} name={own} line="Your own city: see how it holds">
        <Button disabled={isIdle} onClick={() => march({ parcel, name: own, dx: 0, dy: 0, here: true, stakes: false })}>
          Practice
        </Button>
      </Target>
      {near.state === 'loading' && (
        <li>
          <Spinner label="Finding the cities near…" />
        </li>
      )}
      {near.state === 'failed' && (
        <li className="quiet">The cities near could not be read ({withoutStop(plainErrorText(near.error))}).</li>
      )}
      {near.data?.cities.length === 0 && (
        <li className="quiet">No other city within two districts has been saved on chain yet.</li>
      )}
      {near.data?.cities.map((city) => {
        const name = city.city.name || `Plot ${city.parcel}`
        // The stakes are left out on purpose: each button adds its own `stakes`, false for
        // practice and true only after the question has been answered with March.
        const target = { parcel: city.parcel, name, dx: city.dx, dy: city.dy, here: false }
        // A player without a nation counts as being at peace, which gives 'none' and hides the
        // Raid button. Only when both sides are in 'hard' mode does the text mention the deed.
        const stakes = stakesOf(city, clan, nation?.mode ?? 'peace')
        const flag = city.nation?.flag
        const sign = flag ? (
          <FlagView flag={flag} h={18} title={city.nation?.name} />
        ) : (
          <CityIcon name="city" size={24} />
        )
        return (
          <Target key={city.parcel} sign={sign} name={name} line={aboutCity(city, clan)}>
            {asked === city.parcel ? (
              <Stakes>
                <p>{stakesText(standing, stakes === 'deed')}</p>
                <Buttons>
                  <Button onClick={() => setAsked(null)}>Not now</Button>
                  <Button kind="main" disabled={isIdle} onClick={() => march({ ...target, stakes: true })}>
                    March
                  </Button>
                </Buttons>
              </Stakes>
            ) : (
              <>
                <Button disabled={isIdle} onClick={() => march({ ...target, stakes: false })}>
                  Practice
                </Button>
                {stakes !== 'none' && (
                  <Button disabled={isIdle} onClick={() => setAsked(city.parcel)}>
                    Raid
                  </Button>
                )}
              </>
            )}
          </Target>
        )
      })}
    </ul>
  )
}

/**
 * Says what is at stake, and asks whether to march. It is taller than the buttons that it replaces, so it scrolls into
 * view.
 */
function Stakes({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  // Runs once, when the question appears; asking again mounts it afresh and scrolls again. With
  // 'nearest' the list does not move if the box is already in view.
  useEffect(() => void box.current?.scrollIntoView({ block: 'nearest' }), [])
  return (
    <div ref={box} className={styles.confirm}>
      {children}
    </div>
  )
}

interface TargetProps {
  sign: ReactNode
  name: string
  line: string
  children: ReactNode
}

const Target = ({ sign, name, line, children }: TargetProps) => (
  <li className={styles.target}>
    {sign}
    <p>
      <b>{name}</b>
      <small>{line}</small>
    </p>
    <span className={styles.keys}>{children}</span>
  </li>
)

/**
 * Added straight after a nation's name, so each text brings its own separator and peace adds
 * nothing.
 */
const MODES = { peace: '', geo: ' · Geopolitics', hard: ' · party mode' } as const

/**
 * Builds the line under a city's name. Ownership is tried in order: the player's own city, then
 * the nation, then the person. A clan mate in a nation at peace reads as tag, 'Your clan', nation,
 * people and direction.
 */
function aboutCity(city: NearCity, clan: string | null): string {
  const { mine, nation, holder, number, name, dx, dy } = city
  const tag = city.clan?.tag ? `[${city.clan.tag}] ` : ''
  const ally = isOfClan(city, clan) ? 'Your clan · ' : ''
  // Without a number the holder is called 'a neighbor', even if a name was read.
  const person = number === null ? 'a neighbor' : leaderName({ number, name, addr: holder })
  const whose = mine ? 'Yours' : nation ? nation.name + MODES[nation.mode] : person
  return `${tag}${ally}${whose} · ${formatCityCount(city.city.pop)} people · ${districtDirection(dx, dy)}`
}

/**
 * The deed clause is placed inside the sentence about winning, so it has to begin with a comma and
 * end without a stop.
 */
function stakesText(standing: number, isDeed: boolean): string {
  const deed = isDeed
    ? ', and its deed too, if it is locked: the city becomes yours once the network has replayed the raid'
    : ''
  return `All ${formatCityCount(standing)} of your troops march. Win, and you take a tenth of its city money${deed}; troops that fall are lost. A raid not finished in 15 minutes counts as lost, with every troop that marched.`
}
