// The districts around a city, as the reader knows them.
import { count, flag, listOf, number, or, orNull, type Read, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { formatCityCount } from '../../words.ts'

const Plots = or(listOf(text), [])

const District = record({
  /** How far east (`dx`) and south (`dy`) of the city's own district this one lies, in districts. */
  dx: number,
  dy: number,
  height: count,
  /** Whether the reader has read the district's block. */
  read: or(flag, false),
  parcels: or(count, 0),
  founded: or(count, 0),
  mine: or(count, 0),
  /** Plots that nobody holds, and those of the user. */
  free: Plots,
  yours: Plots,
  /** Who holds the district's first plot. */
  seat: orNull(record({ mine: or(flag, false), holder: or(text, '') })),
  biome: orNull(text),
  underwater: or(flag, false),
  vykes: or(flag, false),
})
export type AroundDistrict = Read<typeof District>

const Around = record({ districts: listOf(District), unread: (value: unknown) => Boolean(value) })

export const REACH = 2

export function readAround(parcel: string, me: string | null, signal: AbortSignal): Promise<Read<typeof Around>> {
  const [height] = parcel.split('.')
  const whose = me ? `&for=${encodeURIComponent(me)}` : ''
  // Ask only the first of the reader's hosts, because the others don't know the land.
  return askReader(`/api/velmora/around/${height}?r=${REACH}${whose}`, Around, { first: true, signal })
}

export type Holding = 'unread' | 'yours' | 'part' | 'held' | 'free'

/** Who holds a district. If only others hold plots there, it counts as held, even if some of it is free. */
export function holdingOf({ read, mine, founded, free }: AroundDistrict): Holding {
  if (!read) return 'unread'
  if (mine > 0) return mine === founded && free.length === 0 ? 'yours' : 'part'
  return founded === 0 && free.length > 0 ? 'free' : 'held'
}

export interface PlotPrice {
  free: boolean
  sats: number | null
  usd: number | null
}

/**
 * What this many plots cost, as a button says it: "$0.70 (2,800,000 sats)" or "free for your seat"; "" until the price
 * is known.
 */
export function priceText({ free, sats, usd }: PlotPrice, plots: number): string {
  if (free) return 'free for your seat'
  if (sats === null) return ''
  const all = `${formatCityCount(sats * plots)} sats`
  return usd === null ? all : `$${(usd * plots).toFixed(2)} (${all})`
}
