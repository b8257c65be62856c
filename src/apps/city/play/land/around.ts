// The districts around a city, as the reader knows them.
import { count, flag, listOf, number, or, orNull, type Read, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { formatCityCount } from '../../words.ts'

const Plots = or(listOf(text), [])

const District = record({
  /** Districts to the east and to the south. */
  dx: number,
  dy: number,
  height: count,
  /** Whether the reader has read its block. */
  read: or(flag, false),
  parcels: or(count, 0),
  founded: or(count, 0),
  mine: or(count, 0),
  /** Plots that nobody holds, and those of the user. */
  free: Plots,
  yours: Plots,
  /** Who holds its first plot. */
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
  // The first host alone knows the land.
  return askReader(`/api/velmora/around/${height}?r=${REACH}${whose}`, Around, { first: true, signal })
}

export type Holding = 'unread' | 'yours' | 'part' | 'held' | 'free'

/** Whose a district is; one that somebody holds a plot of counts as held, though more of it is free. */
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

/** What so many plots cost, for a button: "$0.70 (2,800,000 sats)"; "" while nobody knows. */
export function priceText({ free, sats, usd }: PlotPrice, plots: number): string {
  if (free) return 'free for your seat'
  if (sats === null) return ''
  const all = `${formatCityCount(sats * plots)} sats`
  return usd === null ? all : `$${(usd * plots).toFixed(2)} (${all})`
}
