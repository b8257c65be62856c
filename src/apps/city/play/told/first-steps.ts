// What a small city needs next to get people and work, one thing after the other.
import type { CityTool } from '../../map/input/drag-actions.ts'
import { roadWithin } from '../../sim/passes/roads.ts'
import { darkGround } from '../../sim/reports/dark-ground.ts'
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import { CITY_W } from '../../sim/rules/map.ts'
import { ZONE_LANDFILL } from '../../sim/rules/zones.ts'
import type { CityState } from '../../sim/state.ts'

interface FirstStep {
  text: string
  /** The tool for this step: a press on the step selects it. */
  tool: CityTool
}

/** How many people a town has when the first steps end and the advisors take over. */
const TOWN = 200
const HOMES = [1, 3] as const
const WORK = [4, ZONE_LANDFILL - 1] as const

/** How to move the map while a tool is in hand: a plain drag would build something. Null once the city is a town. */
export const moveHint = ({ stats }: CityState, phone: boolean): string | null =>
  stats.pop >= TOWN ? null : phone ? 'Two fingers move the map' : 'The right button moves the map'

export function firstStep(city: CityState): FirstStep | null {
  const { stats, buildings, funds } = city
  // In debt nothing can be built, and the treasurer says what helps.
  if (stats.pop >= TOWN || funds < 0) return null
  if (stats.pop > 0 && stats.jobsC + stats.jobsI > 0)
    return hasDarkGround(city) ? { text: 'Draw a power line to the empty zones', tool: { k: 'wire' } } : null
  const homes = groundOf(city, HOMES)
  if (!homes.zoned) return { text: 'Draw homes along a road', tool: { k: 'zone', z: 1 } }
  if (!buildings.some(({ kind }) => CIVIC_BY_KIND.get(kind)?.group === 'power'))
    return { text: 'Build a power plant, away from the homes', tool: { k: 'build', kind: 'coal' } }
  if (!homes.reached) return { text: 'Draw a road to the homes', tool: { k: 'road' } }
  if (!homes.lit) return { text: 'Draw a power line from the plant to the homes', tool: { k: 'wire' } }
  const work = groundOf(city, WORK)
  if (!work.zoned) return { text: 'Draw industry along a road: people need work', tool: { k: 'zone', z: 7 } }
  if (!work.reached) return { text: 'Draw a road to where people work', tool: { k: 'road' } }
  if (!work.lit) return { text: 'Draw a power line to where people work', tool: { k: 'wire' } }
  return null
}

/** Whether any zoned ground near a road is not joined to a power plant, so that nothing grows there. */
const hasDarkGround = (city: CityState): boolean =>
  darkGround(city).some(
    (isDark, cell) => isDark && roadWithin(city, { x: cell % CITY_W, y: Math.floor(cell / CITY_W), w: 1, h: 1 }),
  )

/**
 * Whether the city has any ground with one of these zones (`zoned`), whether some of it is near a road (`reached`), and
 * whether some of that has power (`lit`).
 */
function groundOf(city: CityState, [first, last]: readonly [first: number, last: number]) {
  const found = { zoned: false, reached: false, lit: false }
  for (const [cell, code] of city.zone.entries()) {
    if (code < first || code > last) continue
    found.zoned = true
    if (!roadWithin(city, { x: cell % CITY_W, y: Math.floor(cell / CITY_W), w: 1, h: 1 })) continue
    found.reached = true
    if (city.powered[cell]) return { zoned: true, reached: true, lit: true }
  }
  return found
}
