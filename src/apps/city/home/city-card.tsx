import { now } from '#common/clock.ts'
import { useRead } from '#ui/use-read.ts'
import { CityIcon } from '../icons/city-icon.tsx'
import { ERA_ICONS } from '../icons/icons.ts'
import { type CitySummary, readCitySummary } from '../saves/device/copy.ts'
import { CITY_ERAS, type Era } from '../sim/rules/calendar.ts'
import { countNoun, formatAgo, formatCityCount } from '../words.ts'
import { type ChainGlance, chainGlance, eraOfYear } from './chain-glances.ts'
import styles from './home.module.css'

interface Lines {
  name: string
  era: Era | null
  facts?: string
  /**
   * The card's last line, like "saved on chain · played 5 min ago". `due` marks a city with changes that are not on
   * chain yet.
   */
  state: string
  due?: boolean
}

/**
 * What the card of a plot says. `chain` is what the city's last save on chain says, or null if there is none. It is
 * undefined while the save is being read, or if reading it failed: then the plot must not look empty.
 */
export function cardLines(
  kept: CitySummary | null,
  chain: ChainGlance | null | undefined,
  { error, at }: { error: string | null; at: number },
): Lines {
  if (kept) {
    const { name, pop, year, era, unsaved, onChain } = kept
    const saved = unsaved
      ? `${countNoun(unsaved, 'change')} not on chain`
      : onChain
        ? 'saved on chain'
        : 'not saved yet'
    return {
      name,
      era,
      due: unsaved > 0,
      state: `${saved} · played ${formatAgo(at - kept.at)}`,
      facts: `${formatCityCount(pop)} people · ${year} · ${CITY_ERAS[era].short}`,
    }
  }
  if (chain) {
    const { name, pop, year } = chain
    return { name, era: eraOfYear(year), state: `${formatCityCount(pop)} people · ${year} · on chain` }
  }
  if (chain === null) return { name: 'Not started', era: null, state: 'Open it to found a city' }
  const state = error === null ? 'Looking for a city on chain…' : 'Its saves could not be read just now.'
  return { name: 'Your plot', era: null, state }
}

/** The card of one of the player's plots, whether it has a city or not. */
export function CityCard({ parcel, onOpen }: { parcel: string; onOpen: (parcel: string) => void }) {
  const kept = readCitySummary(parcel)
  const chain = useRead(kept ? null : parcel, chainGlance, { isEmpty: () => false })
  const { name, era, facts, state, due } = cardLines(kept, chain.data, { error: chain.error, at: now() })
  return (
    <button type="button" className={styles.city} data-era={era ?? 'none'} onClick={() => onOpen(parcel)}>
      <span className={styles.badge}>
        <CityIcon name={era === null ? 'zones' : ERA_ICONS[era]} size={era === null ? 34 : 38} />
      </span>
      <span>
        <b>{name}</b>
        <small>{facts ? `Plot ${parcel} · ${facts}` : `Plot ${parcel}`}</small>
        <small className={due ? styles.due : undefined}>{state}</small>
      </span>
    </button>
  )
}
