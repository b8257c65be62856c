// Looks to choose from: those that come with the app, and up to six of the user's own.
import { now } from '#common/clock.ts'
import { keepChoice, readStoredJson } from '#common/storage/storage.ts'
import type { LookSettings } from '#common/types/look.ts'
import { DEFAULT_ACCENT } from '#ui/look/colors.ts'
import type { LiveWallId } from '#ui/look/live-walls.ts'
import type { DeskThingId } from '#ui/look/things.ts'

/** What a look consists of. Choosing a look leaves all other settings as they are. */
export type LookParts = Pick<LookSettings, 'wall' | 'theme' | 'accent' | 'things'>

export interface SavedLook {
  id: string
  name: string
  parts: LookParts
}

const KEY = 'quenrix.looks.v1'
const MOST = 6

/**
 * Builds a look with a live wallpaper, the kind that all the built-in looks but the first one
 * have.
 */
const moving = (
  id: string,
  name: string,
  wall: LiveWallId,
  theme: string,
  accent: string,
  things: DeskThingId[],
): SavedLook => ({ id, name, parts: { wall: { kind: 'live', id: wall }, theme, accent, things } })

export const BUILT_IN_LOOKS: readonly SavedLook[] = [
  {
    id: 'came',
    name: 'As it comes',
    parts: { wall: { kind: 'preset', id: 'quenrix' }, theme: 'violet', accent: DEFAULT_ACCENT, things: [] },
  },
  moving('night', 'Night desk', 'stars', 'midnight', '#5fb4f5', ['clock', 'price']),
  moving('gold', 'Gold room', 'ember', 'charcoal', '#e8c15a', ['coin', 'balance']),
  moving('below', 'Below', 'sea', 'forest', '#4fd8a0', ['playing', 'clock']),
  moving('north', 'North', 'aurora', 'midnight', '#8fe3f0', ['clock']),
  moving('chain', 'On chain', 'chain', 'violet', '#f5873d', ['clicker', 'coin']),
  moving('flat', 'Flat Earth', 'flat', 'midnight', '#e8c15a', ['clock']),
]

/**
 * Picks exactly these four fields, because callers may pass a complete `LookSettings`, which fits
 * the type too. Without this, a saved look would also carry `dim` or `fit`, and wearing it would
 * change them. The list is copied so that the two looks don't share one array.
 */
const lookParts = ({ wall, theme, accent, things }: LookParts): LookParts => ({
  wall,
  theme,
  accent,
  things: [...things],
})

export const wearLook = (look: LookSettings, parts: LookParts): LookSettings => ({ ...look, ...lookParts(parts) })

/**
 * The case of the accent and the order of the things don't count: `['clock', 'price']` equals
 * `['price', 'clock']`. Copies are sorted, since `sort` would reorder the look's own list.
 */
export const sameLookParts = (a: LookParts, b: LookParts): boolean =>
  JSON.stringify(a.wall) === JSON.stringify(b.wall) &&
  a.theme === b.theme &&
  a.accent.toLowerCase() === b.accent.toLowerCase() &&
  JSON.stringify([...a.things].sort()) === JSON.stringify([...b.things].sort())

function isLookParts(value: unknown): value is LookParts {
  // The empty object lets null and undefined be taken apart without an error. As `typeof null` is
  // also 'object', the wallpaper needs its own test for null.
  const { wall, theme, accent, things } = (value ?? {}) as Record<string, unknown>
  return (
    typeof wall === 'object' &&
    wall !== null &&
    typeof theme === 'string' &&
    typeof accent === 'string' &&
    Array.isArray(things)
  )
}

/**
 * Returns a list of one look or none, so that `flatMap` drops a broken entry and keeps the others.
 */
function readLook(value: unknown): SavedLook[] {
  const { id, name, parts } = (value ?? {}) as Record<string, unknown>
  if (typeof id !== 'string' || typeof name !== 'string' || !isLookParts(parts)) return []
  // Control characters become spaces before the trim, so a name made of nothing else ends up empty
  // and turns into "Mine".
  const plain = name
    .replace(/\p{Cc}/gu, ' ')
    .trim()
    .slice(0, 30)
  return [{ id: id.slice(0, 40), name: plain || 'Mine', parts }]
}

/** The user's own looks, the oldest first. */
export function loadSavedLooks(): SavedLook[] {
  const stored = readStoredJson(KEY)
  // Broken entries go before the cut, so they don't use up any of the six places.
  return Array.isArray(stored) ? stored.flatMap(readLook).slice(-MOST) : []
}

/**
 * Cuts from the front, where the oldest looks are, and returns what it stored, so the caller can
 * show it without reading again.
 */
function keep(looks: readonly SavedLook[]): SavedLook[] {
  const kept = looks.slice(-MOST)
  keepChoice(KEY, kept)
  return kept
}

/** Stores the current look as "Mine 2", for instance. A seventh look replaces the oldest. */
export function saveCurrentLook(look: LookParts, time = now()): SavedLook[] {
  const saved = loadSavedLooks()
  const names = new Set(saved.map(({ name }) => name))
  // Finds the lowest free number instead of counting the looks: with "Mine 1" and "Mine 3" saved,
  // the next is "Mine 2".
  let count = 1
  while (names.has(`Mine ${count}`)) count++
  return keep([...saved, { id: `mine${time}`, name: `Mine ${count}`, parts: lookParts(look) }])
}

export const forgetLook = (id: string): SavedLook[] => keep(loadSavedLooks().filter((look) => look.id !== id))
