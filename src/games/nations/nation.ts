// A nation as its holder proclaimed it. Anybody can write such a record, so every field is checked.
import { printed } from '#common/json.ts'
import {
  as,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  text,
  yes,
} from '#common/shape.ts'

/** How a flag's cloth is divided, and how many colours that takes. */
export const FLAG_FIELD_COLORS = {
  plain: 1,
  h2: 2,
  h3: 3,
  v2: 2,
  v3: 3,
  cross: 2,
  saltire: 2,
  canton: 2,
  border: 2,
  hoist: 3,
  diagonal: 2,
  quarters: 2,
} as const
export type FlagField = keyof typeof FLAG_FIELD_COLORS
export const FLAG_FIELDS = Object.keys(FLAG_FIELD_COLORS) as readonly FlagField[]

export const FLAG_EMBLEMS = ['star', 'stars', 'sun', 'moon', 'circle', 'diamond', 'cross'] as const
export type FlagEmblem = (typeof FLAG_EMBLEMS)[number]

export interface FlagSpec {
  readonly field: FlagField
  /** As many colours as the flag's field needs. */
  readonly colors: readonly string[]
  readonly emblem?: FlagEmblem
  readonly emblemColor?: string
}

/** "#rrggbb", in lower case. */
export const Color = as(text, (value) => (/^#[0-9a-f]{6}$/i.test(value) ? value.toLowerCase() : MISFIT))

export const FlagShape: Shape<FlagSpec> = (value) => {
  const flag = record({
    field: oneOf(...FLAG_FIELDS),
    colors: (list: unknown) => (Array.isArray(list) ? list.map(Color).filter((color) => color !== MISFIT) : MISFIT),
    emblem: maybe(oneOf(...FLAG_EMBLEMS)),
    emblemColor: or(Color, '#ffffff'),
  })(value)
  if (flag === MISFIT) return MISFIT
  const { field, emblem, emblemColor } = flag
  const colors = flag.colors.slice(0, FLAG_FIELD_COLORS[field])
  if (colors.length < FLAG_FIELD_COLORS[field]) return MISFIT
  return emblem ? { field, colors, emblem, emblemColor } : { field, colors }
}

// Invisible characters, and characters that change the direction of the text after them.
const UNSEEN = /[\p{Cc}\u200e\u200f\u202a-\u202e\u2066-\u2069]/gu

/**
 * Cleans a stranger's text: at most `most` characters on one line. Line breaks and tabs are removed, and any other
 * white space becomes a single blank.
 */
const cleanText = (value: unknown, most: number): string =>
  printed(value).replace(UNSEEN, '').replace(/\s+/g, ' ').trim().slice(0, most)

const wordsUpTo =
  (most: number, least: number): Shape<string> =>
  (value) => {
    const words = cleanText(value, most)
    return words.length < least ? MISFIT : words
  }

/**
 * What a raid on a nation's cities can take: in "peace" nothing, in "geo" money, in "hard" (party mode) the deed as
 * well.
 */
export const NATION_MODES = ['peace', 'geo', 'hard'] as const
export type NationMode = (typeof NATION_MODES)[number]

export const modeRisksRaids = (mode: NationMode): boolean => mode !== 'peace'

/** Anything that is not a known mode counts as peace. */
const Mode: Shape<NationMode> = or(oneOf(...NATION_MODES), 'peace' as const)
const MaybeMode: Shape<NationMode | undefined> = (value) =>
  value === undefined || value === null ? undefined : Mode(value)

export const NationShape = record({
  txid: maybe(text),
  ts: maybe(number),
  author: maybe(text),
  name: wordsUpTo(40, 2),
  motto: orNull(wordsUpTo(80, 1)),
  flag: orNull(FlagShape),
  /** The plot of the nation's capital, "<district>.<index>". */
  capital: orNull(as(text, (plot) => (/^\d{1,8}\.\d{1,6}$/.test(plot) ? plot : MISFIT))),
  /** The colour of the nation's land on the map. */
  color: orNull(Color),
  mode: Mode,
  /** When the nation changes to the safer mode in `stepsTo`, in Unix seconds. */
  peaceAt: maybe(number),
  stepsTo: MaybeMode,
  /**
   * A mode that the holder has chosen, but that the network has not opened yet. It begins as soon as the network opens
   * it.
   */
  chosen: MaybeMode,
  /** Set if the nation was written on this device and the network does not return it yet. */
  pending: maybe(yes),
})
export type Nation = Read<typeof NationShape>

/** The district in which a nation's capital lies; null when it has none. */
export const capitalDistrict = ({ capital }: Pick<Nation, 'capital'>): number | null =>
  capital === null ? null : Number(capital.split('.')[0])

/** The colour of a nation on the map. */
export function nationColor({ color, flag }: Pick<Nation, 'color' | 'flag'>): string {
  const colors = flag?.colors ?? []
  return color ?? colors.find((one) => one !== '#ffffff' && one !== '#111111') ?? colors[0] ?? '#9aa0a6'
}
