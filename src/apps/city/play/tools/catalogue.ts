// Where every tool lies: in the bar itself, or in a tray that the bar opens.
import type { CityTool } from '../../map/input/drag-actions.ts'
import { CIVIC_BY_KIND, type CivicGroup } from '../../sim/rules/civic.ts'

interface Category {
  icon: string
  name: string
  /** Used where there is no room for the name. */
  short: string
  /** The tool that a press selects. A category without one opens a tray. */
  tool?: CityTool
}

const category = (icon: string, name: string, short = name, tool?: CityTool): Category =>
  tool ? { icon, name, short, tool } : { icon, name, short }

const CATEGORIES = {
  query: category('query', 'Query', 'Query', { k: 'query' }),
  doze: category('doze', 'Bulldoze', 'Doze', { k: 'doze' }),
  zones: category('zones', 'Zones'),
  transport: category('road', 'Transport', 'Roads', { k: 'road' }),
  power: category('power', 'Power'),
  water: category('water', 'Water'),
  utilities: category('power', 'Power and water', 'Utility'),
  services: category('services', 'Services', 'Civic'),
  leisure: category('leisure', 'Fun and culture', 'Fun'),
  rewards: category('rewards', 'Rewards and landmarks', 'Rewards'),
  /** On a phone: the panels, saving and funds. */
  city: category('city', 'City'),
} as const satisfies Record<string, Category>
export type CategoryId = keyof typeof CATEGORIES

export const categoryOf = (id: CategoryId): Category => CATEGORIES[id]

export const DESK_TOOLS: readonly CategoryId[] = [
  ...(['query', 'doze', 'zones', 'transport', 'power'] as const),
  ...(['water', 'services', 'leisure', 'rewards'] as const),
]
export const PHONE_TOOLS: readonly CategoryId[] = [
  ...(['query', 'doze', 'zones', 'transport'] as const),
  ...(['utilities', 'services', 'rewards', 'city'] as const),
]

const DESK_CATEGORY: Readonly<Partial<Record<CivicGroup, CategoryId>>> = {
  power: 'power',
  water: 'water',
  reward: 'rewards',
  landmark: 'rewards',
  parks: 'leisure',
  leisure: 'leisure',
}
/** On a phone, some trays are joined to others. */
const PHONE_CATEGORY: Readonly<Partial<Record<CategoryId, CategoryId>>> = {
  power: 'utilities',
  water: 'utilities',
  leisure: 'services',
}

/** The category that a tool belongs to. */
export function toolCategory(tool: CityTool, phone: boolean): CategoryId {
  const at = deskCategory(tool)
  return (phone && PHONE_CATEGORY[at]) || at
}

function deskCategory(tool: CityTool): CategoryId {
  if (tool.k === 'zone') return 'zones'
  if (tool.k === 'road') return 'transport'
  if (tool.k === 'wire') return 'power'
  if (tool.k !== 'build') return tool.k
  const group = CIVIC_BY_KIND.get(tool.kind)?.group
  return (group && DESK_CATEGORY[group]) ?? 'services'
}

export const sameTool = (one: CityTool, other: CityTool): boolean =>
  one.k === other.k &&
  (one.k !== 'zone' || one.z === (other as typeof one).z) &&
  (one.k !== 'build' || one.kind === (other as typeof one).kind)
