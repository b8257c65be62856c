// Time: a tick is a week, and a city lives through four eras.

export const TICKS_PER_MONTH = 4
export const TICKS_PER_YEAR = 48
export const START_YEAR = 1880
/** Months of population and funds that a city remembers. */
export const HISTORY_MONTHS = 240

export type Era = 0 | 1 | 2 | 3
export type ByEra<Value = number> = readonly [Value, Value, Value, Value]

interface EraEntry {
  id: Era
  name: string
  short: string
  /** The earliest year of the era. If a city enters the era sooner, its calendar jumps ahead to this year. */
  from: number
  /** The building that ends the era. */
  landmark: string | null
}

export const CITY_ERAS: ByEra<EraEntry> = [
  { id: 0, name: 'The 1880s', short: '1880s', from: 1880, landmark: 'depot' },
  { id: 1, name: 'The 1910s', short: '1910s', from: 1910, landmark: 'airport' },
  { id: 2, name: 'The 1950s', short: '1950s', from: 1950, landmark: 'campus' },
  { id: 3, name: 'Today', short: 'today', from: 2000, landmark: null },
]

const ERAS: ByEra<Era> = [0, 1, 2, 3]

/** Makes an era of any value: 1.9 → 1, 7 → 3, "x" → 0. */
export function clampEra(value: unknown): Era {
  const number = Number(value)
  if (!Number.isFinite(number)) return 0
  return ERAS[Math.max(0, Math.min(3, Math.floor(number)))] ?? 0
}

/** An era's name within a sentence: "the 1910s", "Today". */
export const eraInSentence = (era: Era): string => CITY_ERAS[era].name.replace(/^The /, 'the ')
