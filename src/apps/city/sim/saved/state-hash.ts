// The hash by which two devices know that they have the same city. It leaves out what only serves the drawing, the news
// and the log. Things that were added to the game later only count if a city has them, so that older cities keep their
// hashes.
import { armyTotal } from '../army/army.ts'
import { isNewCharter } from '../city.ts'
import { LEISURE_KINDS } from '../rules/leisure.ts'
import { MAP_LAYERS, SERVICE_MAPS } from '../rules/map.ts'
import { DEPARTMENTS } from '../rules/money.ts'
import type { CityBuilding, CityMoney, CityState } from '../state.ts'
import { StateHasher } from './hasher.ts'

/**
 * The order of the feeds is part of the result. Moving, adding or dropping one changes the hash of
 * cities already saved, and replaySaves would then refuse their saves. New parts must stay silent
 * for cities that lack them, as feedArmy and feedCharter do.
 */
export function cityStateHash(state: CityState): string {
  const hasher = new StateHasher()
  for (const text of [state.rules, state.parcel, state.seed, state.name]) hasher.text(text)
  hasher.numbers(state.tick, state.era, state.funds, state.skip, state.nextId)
  feedMap(hasher, state)
  // The count goes first, so that the end of this list can't be mistaken for the data after it.
  hasher.number(state.buildings.length)
  for (const building of state.buildings) feedBuilding(hasher, building)
  feedCouncil(hasher, state)
  feedStats(hasher, state)
  hasher.number(state.history.pop.length)
  hasher.numbers(...state.history.pop, ...state.history.funds)
  feedArmy(hasher, state)
  if (isNewCharter(state)) feedCharter(hasher, state)
  return hasher.digest()
}

/**
 * Each map feeds its own length before its content. `given` counts too, so a snapshot that had to
 * work it out must arrive at the same roads to keep the hash.
 */
function feedMap(hasher: StateHasher, state: CityState): void {
  for (const bytes of [state.terrain, state.zone, state.road, state.wire]) hasher.bytes(bytes)
  hasher.ids(state.bld)
  hasher.bytes(state.fill)
  hasher.bytes(state.given)
  hasher.texts(state.txids)
  hasher.bytes(state.powered)
  hasher.bytes(state.watered)
  // The layers go in the order of MAP_LAYERS, not in that of the object's keys, so reordering that
  // list changes hashes.
  for (const layer of MAP_LAYERS) hasher.bytes(state.maps[layer])
}

function feedBuilding(hasher: StateHasher, one: CityBuilding): void {
  hasher.number(one.id)
  hasher.text(one.kind)
  hasher.numbers(one.x, one.y, one.w, one.h, one.era, one.born, one.done)
  hasher.text(one.state)
  hasher.numbers(one.occ, one.cap, one.z, one.v, one.power, one.water, one.woe, one.lack, one.trip, one.since)
}

function feedCouncil(hasher: StateHasher, state: CityState): void {
  // Funding is read in the order of DEPARTMENTS, so it does not matter in which order a city's own
  // object got its keys.
  hasher.numbers(...state.tax, ...DEPARTMENTS.map((department) => state.funding[department]))
  hasher.texts(state.ordinances)
  hasher.number(state.loans.length)
  for (const { amount, rate, pay, left, t } of state.loans) hasher.numbers(amount, rate, pay, left, t)
  const { demand, room, labor, homes } = state
  hasher.numbers(demand.r, demand.c, demand.i, room.r, room.c, room.i, labor, homes)
  hasher.texts(state.marks)
  hasher.texts(state.built)
}

/**
 * Feeds the figures in a fixed order picked by name. Stats that came with the new charter are not
 * fed here but in feedCharter, so that cities without it keep their hashes.
 */
function feedStats(hasher: StateHasher, { stats }: CityState): void {
  const { pop, jobsC, jobsI, workers, power, water, garbage, ways, capR, capC, capI, want, avg } = stats
  hasher.numbers(pop, jobsC, jobsI, workers, ...power, ...water, ...garbage, ways, capR, capC, capI)
  hasher.numbers(want.r, want.c, want.i, stats.idle, stats.backlog, stats.dark, stats.dry, stats.abandoned)
  hasher.numbers(stats.fires, stats.bought, avg.land, avg.crime, avg.pollution, avg.traffic)
  hasher.numbers(...SERVICE_MAPS.map((map) => stats.cover[map]))
  for (const money of [stats.month, stats.year, stats.lastYear]) feedMoney(hasher, money)
}

/** Feeds the lines in alphabetical order, and leaves out tourism and the army while they are 0. */
function feedMoney(hasher: StateHasher, { income, spend, net }: CityMoney): void {
  const feed = (lines: Readonly<Record<string, number>>, later: string) => {
    // Sorting makes the order of keys irrelevant; filledStats, for one, adds a missing army line
    // at the end. Spending of { roads: 5, army: 0 } feeds only 5, while { roads: 5, army: 3 }
    // feeds 3, then 5. Other lines are fed even at 0.
    for (const line of Object.keys(lines).sort()) if (line !== later || lines[line]) hasher.number(lines[line] ?? 0)
  }
  feed(income, 'tourism')
  feed(spend, 'army')
  hasher.number(net)
}

function feedArmy(hasher: StateHasher, { army, drill, raids }: CityState): void {
  // A city with no troops and none in training feeds nothing at all here, not even a count. Troops
  // still in training are enough to make the part appear.
  if (armyTotal(army) || drill.length) {
    // The word marks which optional part follows, so that an army and a list of raids can't be
    // taken for each other.
    hasher.text('army')
    hasher.numbers(army.militia, army.archer, army.brute, drill.length)
    for (const { kind, n, done } of drill) {
      hasher.text(kind)
      hasher.numbers(n, done)
    }
  }
  // Tested apart from the army, since a city can have raids on record and no troops left.
  if (raids.length) {
    hasher.text('raids')
    hasher.texts(raids)
  }
}

function feedCharter(hasher: StateHasher, { mood, allow, weather, stats }: CityState): void {
  hasher.text('charter')
  // Missing values count as 0, so a city that lacks a field hashes like one that has it at 0.
  hasher.numbers(mood?.bore ?? 0, mood?.unrest ?? 0, mood?.shock ?? 0, allow?.year ?? 0, allow?.bought ?? 0)
  hasher.text(weather?.kind ?? '')
  // Only fed while there is weather, because null has no end to feed.
  if (weather) hasher.number(weather.until)
  const { fun = 0, variety = 0, culture = 0, points = 0, visitors = 0, disasters = 0, riots = 0, festivals = 0 } = stats
  hasher.numbers(fun, variety, culture, points, visitors, disasters, riots, festivals)
  // One number for each kind in the order of LEISURE_KINDS, with 0 for a kind that has no seats
  // recorded. Adding a kind to that list changes the hash of each city under the new charter.
  hasher.numbers(...LEISURE_KINDS.map((kind) => stats.seats?.[kind] ?? 0))
}
