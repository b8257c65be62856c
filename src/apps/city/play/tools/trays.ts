// What lies in each tray, by group: it changes as the city grows, enters an era or takes the new charter.

import { capitalised } from '#common/texts/short-text.ts'
import { isNewCharter } from '../../sim/city.ts'
import { CITY_ERAS, clampEra } from '../../sim/rules/calendar.ts'
import {
  CIVIC_BUILDINGS,
  CIVIC_BY_KIND,
  type CivicBuilding,
  type CivicGroup,
  REWARD_KINDS,
} from '../../sim/rules/civic.ts'
import type { LeisureKind } from '../../sim/rules/leisure.ts'
import type { CityState } from '../../sim/state.ts'
import { ERA_PHRASES } from '../../words.ts'
import type { CategoryId } from './catalogue.ts'
import { type BuildTile, civicTile, WIRE_TILE, zoneTile } from './tiles.ts'

/**
 * A group without a title gets no heading, and one with an empty `tools` can still show its note.
 */
export interface TrayGroup {
  title?: string
  tools: readonly BuildTile[]
  note?: string
}

/**
 * Each row is a title followed by one or more civic groups that share it. The order here is the
 * order in the tray.
 */
const SERVICE_GROUPS: readonly (readonly [title: string, ...groups: CivicGroup[]])[] = [
  ['Safety', 'police', 'fire'],
  ['Health', 'health'],
  ['Education and culture', 'education', 'culture'],
  ['Garbage', 'garbage'],
  ['Army', 'military'],
]

/**
 * Pairs each kind of fun with its heading, in tray order. The card about the city's mood says "of
 * 7 kinds of fun" in fixed text, which matches the seven rows here.
 */
const FUN_GROUPS: readonly (readonly [kind: LeisureKind, title: string])[] = [
  ['outdoors', 'Parks and the open air'],
  ['sport', 'Games to watch'],
  ['stage', 'Music and shows'],
  ['screen', 'Pictures and broadcasts'],
  ['play', 'Places to play'],
  ['night', 'A night out'],
  ['wonder', 'Things to see'],
]

/**
 * The result keeps the order of CIVIC_BUILDINGS, whatever the order of the arguments.
 */
const inGroups = (...groups: readonly CivicGroup[]) => CIVIC_BUILDINGS.filter(({ group }) => groups.includes(group))

/**
 * Filters by era alone. A building of this era that is locked for another reason stays in the
 * list, and its tile tells why.
 */
const availableOf = (state: CityState, entries: readonly CivicBuilding[]): BuildTile[] =>
  entries.filter(({ era }) => era <= state.era).map((entry) => civicTile(state, entry))

/** Says which buildings come next, and with which era: "With the 1910s: oil power station." */
function eraNote({ era }: CityState, entries: readonly CivicBuilding[]): string | undefined {
  const later = entries.filter((entry) => entry.era > era)
  // Needed before the minimum below: Math.min without arguments gives Infinity, which is no era.
  if (later.length === 0) return undefined
  const next = clampEra(Math.min(...later.map((entry) => entry.era)))
  // Names just the nearest era's buildings. If a city in era 0 has buildings ahead in eras 1 and
  // 2, those of era 1 are listed and those of era 2 wait for a later note.
  const names = later.filter((entry) => entry.era === next).map((entry) => entry.name(next).toLowerCase())
  return `With ${ERA_PHRASES[next]}: ${names.join(', ')}.`
}

function powerGroup(state: CityState): TrayGroup {
  const plants = inGroups('power')
  // The wire tile comes first and skips the era filter, so this tray is never empty.
  return { tools: [WIRE_TILE, ...availableOf(state, plants)], note: eraNote(state, plants) }
}

const waterGroup = (state: CityState): TrayGroup => ({
  tools: availableOf(state, inGroups('water')),
  note: 'A pump or tower must touch a road and have power; the roads carry its water.',
})

function leisureGroups(state: CityState): TrayGroup[] {
  // Without the new charter there are only parks, and the kinds of fun play no part.
  if (!isNewCharter(state)) {
    const parks = inGroups('parks')
    return [{ title: 'Parks', tools: availableOf(state, parks), note: eraNote(state, parks) }]
  }
  const places = inGroups('parks', 'leisure')
  const groups = FUN_GROUPS.map(([kind, title]) => {
    // Buildings without `fun` match no kind here; they can still reach the tray through `calm`
    // below.
    const entries = places.filter(({ fun }) => fun?.kind === kind)
    return { title, tools: availableOf(state, entries), note: eraNote(state, entries) }
  })
  const neighbors = {
    title: 'Neighbors',
    tools: availableOf(
      state,
      places.filter(({ calm }) => calm),
    ),
    note: 'A community hall calms tempers. Venues need power; a beach or a marina must face open water on its lower-left side.',
  }
  // A kind with no available building is dropped together with its era note, while the neighbors
  // stay even when they have no tiles.
  return [...groups.filter(({ tools }) => tools.length > 0), neighbors]
}

function serviceGroups(state: CityState): TrayGroup[] {
  // Collects the buildings of all service groups, including groups dropped below, so that one note
  // can announce them all.
  const all = inGroups(...SERVICE_GROUPS.flatMap(([, ...groups]) => groups))
  const groups: TrayGroup[] = SERVICE_GROUPS.map(([title, ...kinds]) => ({
    title,
    tools: availableOf(state, inGroups(...kinds)),
  })).filter(({ tools }) => tools.length > 0)
  // Takes the last remaining group off the list so that it can come back with the shared note,
  // which then stands at the foot of the tray. With no groups left there is nothing to carry it,
  // and the tray is empty.
  const last = groups.pop()
  return last ? [...groups, { ...last, note: eraNote(state, all) }] : []
}

function rewardGroups(state: CityState): TrayGroup[] {
  const landmark = CIVIC_BY_KIND.get(CITY_ERAS[state.era].landmark ?? '')
  // Keeps the order of REWARD_KINDS and skips a kind that has no entry in the map.
  const rewards = REWARD_KINDS.flatMap((kind) => CIVIC_BY_KIND.get(kind) ?? [])
  const next = ERA_PHRASES[clampEra(state.era + 1)]
  return [
    {
      title: 'Landmark',
      tools: landmark ? [civicTile(state, landmark)] : [],
      note: landmark
        ? `Once the ${landmark.name(state.era).toLowerCase()} stands, the city moves on to ${next}.`
        : `${capitalised(ERA_PHRASES[3])} is the last era. Keep the city growing.`,
    },
    {
      title: 'Rewards',
      tools: rewards.map((entry) => civicTile(state, entry)),
      note: 'Each is offered once the city is big enough, and can be built once.',
    },
  ]
}

export function trayGroups(category: CategoryId, state: CityState, phone: boolean): TrayGroup[] {
  switch (category) {
    case 'zones':
      // Array.map also passes the index and the array, so a second parameter added to zoneTile
      // would receive the index.
      return [{ tools: [1, 2, 3, 4, 5, 6, 7, 8, 9].map(zoneTile) }, { tools: [10, 0].map(zoneTile) }]
    case 'power':
      return [powerGroup(state)]
    case 'water':
      return [waterGroup(state)]
    case 'utilities':
      return [
        { title: 'Power', ...powerGroup(state) },
        { title: 'Water', ...waterGroup(state) },
      ]
    case 'leisure':
      return leisureGroups(state)
    case 'services': {
      // On a phone the leisure tray is folded into the services: "Parks and the open air" becomes
      // "Fun: parks and the open air".
      const fun = phone ? leisureGroups(state) : []
      return [
        ...serviceGroups(state),
        ...fun.map((group) => ({ ...group, title: `Fun: ${group.title?.toLowerCase()}` })),
      ]
    }
    case 'rewards':
      return rewardGroups(state)
    // Categories without tiles of this sort, transport among them, get an empty list.
    default:
      return []
  }
}
