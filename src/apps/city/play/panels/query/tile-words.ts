// What the query panel says about a tile, in words.

import type { BuildingReport, TileReport } from '../../../sim/reports/tile.ts'
import { TICKS_PER_MONTH } from '../../../sim/rules/calendar.ts'
import { CIVIC_BY_KIND } from '../../../sim/rules/civic.ts'
import type { LeisureKind } from '../../../sim/rules/leisure.ts'
import type { BuildingState } from '../../../sim/state.ts'
import { countNoun, formatCityCount } from '../../../words.ts'

export const BUILDING_STATES: Readonly<Record<BuildingState, readonly [word: string, tone?: 'good' | 'bad']>> = {
  up: ['Going up'],
  ok: ['Open', 'good'],
  empty: ['Abandoned', 'bad'],
  rubble: ['Rubble', 'bad'],
}

const GROUND_WORDS: Readonly<Record<string, string>> = {
  open: 'Open ground',
  trees: 'Woods',
  rock: 'Rock',
  water: 'Water',
  cliff: 'Cliff',
}

/** What a tile without a building is called. */
export const tileName = ({ road, zone, zoneName, ground }: TileReport): string =>
  road ? 'Road' : zone ? zoneName : (GROUND_WORDS[ground] ?? 'Land')

const FUN_WORDS: Readonly<Record<LeisureKind, string>> = {
  sport: 'games to watch',
  stage: 'music and shows',
  screen: 'pictures and broadcasts',
  play: 'places to play',
  night: 'a night out',
  wonder: 'things to see',
  outdoors: 'the open air',
}

/**
 * What a venue gives: "250 seats of pictures and broadcasts, 3 culture"; null if it gives nothing. `parks` is the
 * funding of parks in percent.
 */
export function venueGifts({ kind, what, state, power }: BuildingReport, parks: number): string | null {
  const entry = CIVIC_BY_KIND.get(kind)
  if (!entry || what !== null || state !== 'ok') return null
  const { fun, culture, calm, use } = entry
  const isDark = use > 0 && !power
  const seats = fun && `${formatCityCount(Math.floor((fun.seats * parks) / 100))} seats of ${FUN_WORDS[fun.kind]}`
  const gifts = [
    fun && (isDark ? `no ${FUN_WORDS[fun.kind]} while it is dark` : seats),
    culture && `${culture} culture`,
    calm && 'calm for the neighbors',
  ].filter(Boolean)
  return gifts.length ? gifts.join(', ') : null
}

/** How long it takes until a building is ready: "3 months". */
export const readyIn = (done: number, tick: number): string =>
  countNoun(Math.max(1, Math.ceil((done - tick) / TICKS_PER_MONTH)), 'month')

interface Need {
  text: string
  /** Whether the need is met; null if the tile doesn't have this need. */
  met: boolean | null
}

const need = (met: boolean, yes: string, no: string): Need => ({ text: met ? yes : no, met })

/** Power, water and a road, as far as they matter here. */
export function tileNeeds({ building, wire, joined, powered, watered, zone }: TileReport): Need[] {
  if (building) {
    const { kind, state, power, water, source, needsWater, what } = building
    if (kind === 'seat' || state === 'rubble') return []
    const wet = needsWater
      ? need(water, 'Water', 'No water')
      : { text: what ? 'Well water' : 'No water needed', met: null }
    return [need(power, 'Power', 'No power'), source ? need(source.road, 'Road beside it', 'No road beside it') : wet]
  }
  return [
    ...(wire ? [need(joined, powered ? 'Carrying power' : 'Joined to a plant', 'Not joined to a plant')] : []),
    ...(zone >= 1 && zone <= 9 ? [need(powered, 'Power', 'No power'), need(watered, 'Water', 'No water')] : []),
  ]
}

export interface Hint {
  text: string
  /** The first words, shown in bold before the text. */
  lead?: string
}

/**
 * What to say about the power and water of a building in use. `hints` say why a home, workplace or pump has no power,
 * or why a pump does not work. `pumping` says how much water a working pump gives; null for everything else.
 */
export function powerHints({ source, power, state, joined, what }: BuildingReport): {
  pumping: string | null
  hints: Hint[]
} {
  const hints: Hint[] = []
  if (state !== 'ok') return { pumping: null, hints }
  const runs = source && power && source.road
  if (source && !runs) {
    const why = source.road
      ? 'it needs power.'
      : 'it needs a road along one of its sides; its water runs through the roads.'
    hints.push({ lead: 'Not pumping:', text: why })
  }
  if (!power && (source || what)) {
    const text = joined
      ? 'Joined to a power plant. Power is handed out at the start of each month, so it comes on then if the plants make enough.'
      : 'Not joined to a power plant. Draw a power line from a plant to it; zones and buildings pass power on to their neighbors.'
    hints.push({ text })
  }
  const pumping = runs ? `Pumping ${formatCityCount(source.makes)} units of water into the roads it touches.` : null
  return { pumping, hints }
}
