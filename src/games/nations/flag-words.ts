// The patterns, emblems and colours that people can choose for a flag, and the flag that they begin with.
import { hashUtf16 } from '#common/seeded.ts'
import { FLAG_FIELD_COLORS, type FlagEmblem, type FlagField, type FlagSpec } from './nation.ts'

/**
 * `defaultFlag` picks by hash modulo the length, so adding, removing or moving a colour changes
 * the flags that it makes.
 */
export const FLAG_PALETTE = [
  { color: '#c8102e', name: 'red' },
  { color: '#7a1e2c', name: 'maroon' },
  { color: '#e8702a', name: 'orange' },
  { color: '#f2c230', name: 'gold' },
  { color: '#1e7b3c', name: 'green' },
  { color: '#0f7c7c', name: 'teal' },
  { color: '#4fa3e0', name: 'sky' },
  { color: '#1f4e9c', name: 'blue' },
  { color: '#14213d', name: 'navy' },
  { color: '#5b2c83', name: 'purple' },
  { color: '#7a4a23', name: 'brown' },
  { color: '#ffffff', name: 'white' },
  { color: '#9aa0a6', name: 'silver' },
  { color: '#111111', name: 'black' },
] as const

interface FieldWords {
  readonly name: string
  /** What each of the flag's colours is for. */
  readonly slots: readonly string[]
}

/**
 * The slots follow the order of a flag's `colors`, which is also the order in which the cloth is
 * drawn: for `hoist`, the third colour fills the triangle.
 */
export const FLAG_FIELD_WORDS: Readonly<Record<FlagField, FieldWords>> = {
  plain: { name: 'Plain', slots: ['Cloth'] },
  h2: { name: 'Two bands across', slots: ['Top', 'Bottom'] },
  h3: { name: 'Three bands across', slots: ['Top', 'Middle', 'Bottom'] },
  v2: { name: 'Two bands down', slots: ['Hoist', 'Fly'] },
  v3: { name: 'Three bands down', slots: ['Hoist', 'Middle', 'Fly'] },
  cross: { name: 'Cross', slots: ['Cloth', 'Cross'] },
  saltire: { name: 'Diagonal cross', slots: ['Cloth', 'Cross'] },
  canton: { name: 'Canton', slots: ['Cloth', 'Canton'] },
  border: { name: 'Border', slots: ['Cloth', 'Border'] },
  hoist: { name: 'Triangle', slots: ['Top', 'Bottom', 'Triangle'] },
  diagonal: { name: 'Divided', slots: ['Upper', 'Lower'] },
  quarters: { name: 'Quarters', slots: ['First', 'Second'] },
}

export const EMBLEM_WORDS: Readonly<Record<FlagEmblem, string>> = {
  star: 'Star',
  stars: 'Three stars',
  sun: 'Sun',
  moon: 'Moon',
  circle: 'Circle',
  diamond: 'Diamond',
  cross: 'Cross',
}

/**
 * Plain, v2, border and diagonal can be chosen but are not given at first. The length and order of
 * this list and the next decide which flag a text gets.
 */
const FIRST_FIELDS = ['v3', 'h3', 'cross', 'canton', 'hoist', 'h2', 'saltire', 'quarters'] as const
const FIRST_EMBLEMS = ['star', 'sun', 'circle', 'stars'] as const
const WHITE = '#ffffff'
const GOLD = '#f2c230'

/** Makes a flag from a text, such as an address. The same text always gives the same flag. */
export function defaultFlag(seed: string): FlagSpec {
  const text = seed || 'nation'
  const hash = hashUtf16(text)
  const field = FIRST_FIELDS[hash % FIRST_FIELDS.length] ?? 'v3'
  // A set, so that no colour comes twice; it also keeps the order in which they were added.
  const colors = new Set<string>()
  // A repeated colour leaves the size as it was, so the loop tries the next number: if `text/1`
  // gives the colour of `text/0`, `text/2` is hashed for the second place. This ends only while a
  // field needs no more colours than the palette has.
  for (let i = 0; colors.size < FLAG_FIELD_COLORS[field]; i++)
    colors.add(FLAG_PALETTE[(hashUtf16(`${text}/${i}`) >>> 3) % FLAG_PALETTE.length]?.color ?? WHITE)
  // The field depends on the lowest three bits of the hash, so the emblem takes higher ones and
  // varies independently. A hash of 77 gives 77 % 8 = 5, 'h2', and 77 >>> 5 = 2, 'circle'.
  const emblem = FIRST_EMBLEMS[(hash >>> 5) % FIRST_EMBLEMS.length] ?? 'star'
  const [first] = colors
  return { field, colors: [...colors], emblem, emblemColor: first === WHITE ? GOLD : WHITE }
}
