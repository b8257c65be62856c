// The way that the player went through the halls of a house, and the words for it.
import { counted } from '#common/texts/numbers.ts'
import type { SumarisLevel } from '../data/level.ts'
import { buildHall, type HallPlace, type InsideHall } from './hall.ts'
import type { InsideStart } from './starts.ts'

/** The halls from the house's first one to the player's current one. Going back removes the last one. */
export type Trail = readonly [HallPlace, ...HallPlace[]]

export type Levels = Readonly<Record<string, SumarisLevel>>

export const placeOf = (trail: Trail): HallPlace => trail.at(-1) ?? trail[0]

const NUMBERS = ['the lobby', 'one door in', 'two doors in', 'three doors in']

/**
 * Describes how far the player has gone: "two doors in · 2 of 3 · 41 things". Doors between pages of the same level
 * don't count.
 */
export function placeWords(trail: Trail, { page, pages, slots }: InsideHall): string {
  const deep = trail.slice(1).filter((one) => one.page === 1).length
  const part = pages > 1 ? [`${page} of ${pages}`] : []
  return [NUMBERS[deep] ?? `${deep} doors in`, ...part, counted(slots.length, 'thing')].join(' · ')
}

/** Names the halls on the player's way: "Varnok › Ridge walkers". */
export function trailWords(appName: string, trail: Trail, levels: Levels): string {
  const titles = trail
    .filter(({ at }, n) => n === 0 || trail[n - 1]?.at !== at)
    .map(({ at }) => levels[at]?.title ?? '…')
  return [appName, ...titles].filter((title, n, all) => title !== all[n - 1]).join(' › ')
}

/** The sign over the way back. */
function backWords(trail: Trail, levels: Levels): string {
  const before = trail.at(-2)
  if (!before) return 'Out to the city'
  if (before.at === placeOf(trail).at) return 'Back'
  return `Back to ${levels[before.at]?.title ?? 'the last hall'}`
}

/** The hall that the player is in; null until its level has been read. */
export function hallOf(trail: Trail, levels: Levels, appName: string, start: InsideStart): InsideHall | null {
  const { at, page } = placeOf(trail)
  const level = levels[at]
  if (!level) return null
  return buildHall(level, page, {
    back: backWords(trail, levels),
    ...(trail.length === 1 && { lobby: appName }),
    ...(at === start.at && start.also && { also: start.also }),
  })
}
