// What a tile in a tray says: what it builds, what that costs, and why it can't be built yet.
import type { CityTool } from '../../map/input/drag-actions.ts'
import { cityDate, isNewCharter } from '../../sim/city.ts'
import { NEW_CHARTER_RULES } from '../../sim/rules/charters.ts'
import { CIVIC_BY_KIND, type CivicBuilding } from '../../sim/rules/civic.ts'
import { upkeepFor } from '../../sim/rules/money.ts'
import { ZONE_COSTS } from '../../sim/rules/zones.ts'
import type { CityState } from '../../sim/state.ts'
import { ERA_PHRASES, formatCityCount, formatCityMoney } from '../../words.ts'

export interface BuildTile {
  id: string
  icon: string
  name: string
  tool: CityTool
  price: string
  about: string
  /** Why it can't be built, or "built" for a reward or landmark that the city already has; null if it can be built. */
  locked: string | null
}

const ROAD_PRICE = '$10 a tile'
const WIRE_PRICE = '$5 a tile'

export const WIRE_TILE: BuildTile = {
  id: 'wire',
  icon: 'wire',
  name: 'Power line',
  tool: { k: 'wire' },
  price: WIRE_PRICE,
  locked: null,
  about:
    'Carries power from a plant: draw it from the plant to what needs power, and it stops at buildings and carries on past them. Zones and buildings pass power on to their neighbors.',
}

const GROWS =
  'Drag to zone a rectangle. Buildings grow by themselves once a road is near and there is power; medium and dense need water too.'

/** By zone code: the icon, the name, and what the zone does. */
const ZONES = [
  ['dezone', 'Dezone', 'Takes the zone off land. A building on it stands until it is bulldozed.'],
  ['r1', 'Light residential', GROWS],
  ['r2', 'Medium residential', GROWS],
  ['r3', 'Dense residential', GROWS],
  ['c1', 'Light commercial', GROWS],
  ['c2', 'Medium commercial', GROWS],
  ['c3', 'Dense commercial', GROWS],
  ['i1', 'Light industry', GROWS],
  ['i2', 'Medium industry', GROWS],
  ['i3', 'Dense industry', GROWS],
  ['landfill', 'Landfill', "Takes the city's garbage. Fills up over the years."],
] as const

export function zoneTile(z: number): BuildTile {
  const [icon, name, about] = ZONES[z] ?? ['zones', 'Zone', '']
  const cost = ZONE_COSTS[z] ?? 0
  const price = cost ? `${formatCityMoney(cost)} a tile` : 'free'
  return { id: icon, icon, name, tool: { k: 'zone', z }, price, about, locked: null }
}

/** Why a building can't be built yet, or "built" for a reward or landmark that the city already has. */
function lockReason({ rules, era, built, marks, stats }: CityState, entry: CivicBuilding): string | null {
  const { kind, group, need = 0 } = entry
  if (entry.charter && rules !== NEW_CHARTER_RULES) return 'comes with the new charter'
  if (entry.era > era) return `comes with ${ERA_PHRASES[entry.era]}`
  const isLandmark = group === 'landmark'
  if (!isLandmark && group !== 'reward') return null
  if (built.includes(kind)) return 'built'
  if (isLandmark) return stats.pop < need ? `needs ${formatCityCount(need)} people` : null
  return marks.includes(`reward:${kind}`) ? null : `at ${formatCityCount(need)} people`
}

/** What a building gives a city under the new charter: "900 seats of fun, 4 culture". */
const giftsOf = ({ fun, culture, calm }: CivicBuilding): string =>
  [fun && `${formatCityCount(fun.seats)} seats of fun`, culture && `${culture} culture`, calm && 'calms tempers']
    .filter(Boolean)
    .join(', ')

/** The community hall's kind is "hall", but the pictogram with that name shows the town hall. */
const iconOf = (kind: string) => (kind === 'hall' ? 'meeting' : kind)

export function civicTile(state: CityState, entry: CivicBuilding): BuildTile {
  const { kind, about, cost, size } = entry
  const upkeep = upkeepFor(entry, cityDate(state).year)
  const gifts = isNewCharter(state) ? giftsOf(entry) : ''
  const facts = [
    `${about} ${size[0]}×${size[1]}`,
    upkeep ? `, ${formatCityMoney(upkeep)} a month to run` : '',
    gifts ? `. Gives ${gifts}` : '',
  ]
  return {
    id: kind,
    icon: iconOf(kind),
    name: entry.name(state.era),
    tool: { k: 'build', kind },
    price: formatCityMoney(cost),
    about: `${facts.join('')}.`,
    locked: lockReason(state, entry),
  }
}

export function toolLabel(tool: CityTool, { era }: CityState): { icon: string; name: string; price: string } {
  switch (tool.k) {
    case 'query':
      return { icon: 'query', name: 'Query', price: 'tap to look' }
    case 'doze':
      return { icon: 'doze', name: 'Bulldoze', price: 'drag to clear' }
    case 'road':
      return { icon: 'road', name: 'Road', price: ROAD_PRICE }
    case 'wire':
      return WIRE_TILE
    case 'zone':
      return zoneTile(tool.z)
    case 'build': {
      const entry = CIVIC_BY_KIND.get(tool.kind)
      const price = entry ? formatCityMoney(entry.cost) : ''
      return { icon: iconOf(tool.kind), name: entry?.name(era) ?? tool.kind, price }
    }
  }
}
