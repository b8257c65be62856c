// A grown town to walk in: the map's test town without its road across the water, which no player can build.
import { grownTown, type TownLand } from '../map/town.testing.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { TERRAIN_WATER } from '../sim/rules/map.ts'

export function streetTown(era: Era, land: TownLand = 'plain') {
  const town = grownTown(era, land)
  for (const [cell, ground] of town.city.terrain.entries()) if (ground === TERRAIN_WATER) town.city.road[cell] = 0
  return town
}
