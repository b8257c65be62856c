// Names of people and capitals for the screens, and a line that sums up what somebody holds.
import type { RealmView } from '#games/nations/realm.ts'
import { calledAt } from '#people/called-at.ts'
import { type CitySummary, readCitySummary } from '../../saves/device/copy.ts'
import { countNoun } from '../../words.ts'

/**
 * "#203 Lena" or "#203". For somebody without a number, the name that is known, such as "$lena", or the start and end
 * of their address.
 */
export function realmWho({ number, name, addr }: Pick<RealmView, 'number' | 'name' | 'addr'>): string {
  if (number === null) return calledAt(addr) ?? `${addr.slice(0, 6)}…${addr.slice(-4)}`
  return name ? `#${number} ${name}` : `#${number}`
}

type Summaries = (plot: string) => Pick<CitySummary, 'name'> | null

/** The name of the city on a plot, as the network or this device knows it; null if neither does. */
export const capitalName = (plot: string, view: RealmView, onDevice: Summaries = readCitySummary): string | null =>
  view.realm.cities.find(({ parcel }) => parcel === plot)?.name || onDevice(plot)?.name || null

/** "3 cities · 17,642 people · 2 districts" */
export const realmCounts = ({ realm: { cities, people, seats } }: RealmView): string =>
  [
    countNoun(cities.length, 'city', 'cities'),
    countNoun(people, 'person', 'people'),
    countNoun(seats.length, 'district'),
  ].join(' · ')

/** The district at which the land map opens; null for a realm without Seats (the first plots of districts). */
export function realmOnMap({ nation, realm: { seats } }: Pick<RealmView, 'nation' | 'realm'>): number | null {
  const [first = null] = seats
  return first !== null && nation?.capital ? Number(nation.capital.split('.')[0]) : first
}
