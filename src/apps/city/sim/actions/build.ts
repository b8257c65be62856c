// Placing a public building.

import { capitalised } from '#common/texts/short-text.ts'
import { hasAllBases } from '../army/army.ts'
import { markDirty, placeBuilding } from '../buildings.ts'
import { addEvent, isNewCharter } from '../city.ts'
import { civicArtKey } from '../rules/art-keys.ts'
import { eraInSentence } from '../rules/calendar.ts'
import { CIVIC_BY_KIND, type CivicBuilding } from '../rules/civic.ts'
import { CITY_H, CITY_W, TERRAIN_CLIFF, TERRAIN_OPEN, TERRAIN_WATER } from '../rules/map.ts'
import { MAX_BASES } from '../rules/troops.ts'
import type { CityState } from '../state.ts'
import { commaNumber, isMany, withArticle } from '../texts.ts'
import type { ActionOf } from './action.ts'
import { clearingCost } from './land.ts'
import { type Area, areaOf, isWhole, OFF_THE_MAP, type Plan, paidFor, refuse } from './plan.ts'

/** Dollars from which a public building is news. Landmarks, rewards and power plants always are. */
const NEWS_FROM = 2_000
/**
 * Shared with the council's ordinances, so both kinds of refusal read the same.
 */
export const NEEDS_NEW_CHARTER = 'That comes with the new charter.'

/** Whether at least two thirds of the row just below a footprint are water. */
function facesWater({ terrain }: CityState, x: number, y: number, w: number, h: number): boolean {
  // A footprint that ends on the map's last row has no row below it, so it can't face water.
  if (y + h >= CITY_H) return false
  const below = terrain.subarray((y + h) * CITY_W + x, (y + h) * CITY_W + x + w)
  // Multiplying both sides avoids fractions. A width of 3 needs 2 water cells, since 6 >= 6, and a
  // width of 4 needs 3, since 2 would give only 6 against 8.
  return below.reduce((sum, ground) => sum + (ground === TERRAIN_WATER ? 1 : 0), 0) * 3 >= w * 2
}

/** Why the city may not have this building at all, wherever it stands; null if it may. */
function whyNotOffered(state: CityState, entry: CivicBuilding): string | null {
  const { kind, group, need = 0 } = entry
  if (group === 'reward') {
    if (state.built.includes(kind)) return 'There is one already.'
    // Only the mark counts here. The population appears in the text but is not compared, so a
    // reward once marked stays available even if people leave.
    if (!state.marks.includes(`reward:${kind}`)) return `Offered when the city has ${commaNumber(need)} people.`
  }
  if (kind === 'base' && hasAllBases(state)) return `A city keeps ${MAX_BASES} bases at most.`
  if (group === 'landmark') {
    const { pop } = state.stats
    if (state.built.includes(kind)) return 'There is one already.'
    // Buildings of a later era are refused before this is called, so a mismatch here means that
    // the landmark's era is over.
    if (state.era !== entry.era) return 'That time has passed.'
    // Unlike a reward, a landmark is measured against the present population each time.
    if (pop < need) return `It needs ${commaNumber(need)} people; the city has ${commaNumber(pop)}.`
  }
  return null
}

/** Why a building can't stand on these cells, or null if it can. */
function whyNotHere({ terrain, bld, road, wire }: CityState, cells: readonly number[]): string | null {
  // Cells are looked at row by row, and the first one that blocks decides the text. Trees and rock
  // don't block, because clearing them is part of the price.
  for (const cell of cells) {
    if (terrain[cell] === TERRAIN_WATER) return "Can't build on water."
    if (terrain[cell] === TERRAIN_CLIFF) return 'Too steep to build on.'
    if (bld[cell]) return 'Something is in the way.'
    if (road[cell] || wire[cell]) return 'A road or power line is in the way.'
  }
  return null
}

/**
 * The order of the checks decides which reason the player reads when several apply. Nothing is
 * changed until the returned plan is carried out.
 */
export function planBuild(state: CityState, { kind, x, y }: ActionOf<'build'>): Plan {
  const entry = CIVIC_BY_KIND.get(kind)
  if (!entry) return refuse('There is no such building.')
  const [w, h] = entry.size
  // The limits leave room for the whole footprint: a building 3 wide on a map 64 wide can start at
  // x 61 at most. The cell numbers worked out below rely on this.
  if (!isWhole(x, 0, CITY_W - w) || !isWhole(y, 0, CITY_H - h)) return refuse(OFF_THE_MAP)
  if (state.era < entry.era) return refuse(`Not until ${eraInSentence(entry.era)}.`)
  if (entry.charter && !isNewCharter(state)) return refuse(NEEDS_NEW_CHARTER)
  if (entry.onWater && !facesWater(state, x, y, w, h)) return refuse('Its lower-left side must face open water.')
  const area = areaOf(x, y, w, h)
  const why = whyNotOffered(state, entry) ?? whyNotHere(state, area.cells)
  if (why) return refuse(why)
  // The sum starts from the building's own price. Two wooded cells under it would add 6 dollars.
  const cost = area.cells.reduce((sum, cell) => sum + clearingCost(state, cell), entry.cost)
  return paidFor(state, cost, { k: 'build', kind, x, y }, () => build(state, entry, area))
}

function build(state: CityState, entry: CivicBuilding, { x, y, w, h, cells }: Area): void {
  const { kind, weeks, group } = entry
  const { era, tick } = state
  // Zoned land may be built on, but it loses its zone. The terrain becomes open because the price
  // included the clearing.
  for (const cell of cells) {
    state.zone[cell] = 0
    state.terrain[cell] = TERRAIN_OPEN
  }
  // A building that takes no weeks is finished in the tick it is placed, and so it starts as 'ok'
  // instead of 'up'.
  const times = { born: tick, done: tick + weeks, since: tick }
  const nothing = { occ: 0, cap: 0, z: 0, v: 0, power: 0, water: 0, woe: 0, lack: 0, trip: 0 }
  const look = { era, art: civicArtKey(kind, era) }
  placeBuilding(state, { kind, x, y, w, h, ...times, ...look, ...nothing, state: weeks ? 'up' : 'ok' })
  // This list is what whyNotOffered reads to refuse a second one. The bulldozer takes the kind off
  // again.
  if (group === 'reward' || group === 'landmark') state.built.push(kind)
  // The shore below the building looks different now, so it has to be drawn again, too.
  if (entry.onWater) markDirty(state, x, y + h, w, 1)
  tellOf(state, entry)
}

/**
 * Below the news limit, ordinary buildings go up without an event. For a reward, a leading "The"
 * is cut from the name so that the sentence doesn't have it twice.
 */
function tellOf(state: CityState, { group, cost, name }: CivicBuilding): void {
  const called = name(state.era)
  const opens = `${capitalised(withArticle(called.toLowerCase()))} ${isMany(called) ? 'open' : 'opens'}.`
  if (group === 'landmark') addEvent(state, 'landmark', `Work begins on the ${called.toLowerCase()}.`)
  else if (group === 'reward') addEvent(state, 'reward', `The ${called.replace(/^The /, '')} is built.`)
  else if (group === 'power') addEvent(state, 'plant', opens)
  else if (cost >= NEWS_FROM) addEvent(state, 'build', opens)
}
