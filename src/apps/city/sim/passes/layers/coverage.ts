// Which parts of town the police, firemen, doctors, schools and parks reach.
import { grown } from '../../grid.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { CITY_CELLS, CITY_W, SERVICE_MAPS, type ServiceMap } from '../../rules/map.ts'
import type { CityBuilding, CityState } from '../../state.ts'

interface Source {
  building: CityBuilding
  strength: number
  radius: number
}

/**
 * Spreads a service over its layer. The service is strongest at the building's middle, and ends `radius` tiles from
 * there. In each cell, only the strongest source counts.
 */
function spread(layer: Uint8Array, { building, strength, radius }: Source): void {
  const { x, y, w, h } = building
  const { left, top, right, bottom } = grown(building, radius)
  const reach = 4 * radius * radius
  for (let row = top; row <= bottom; row++) {
    const dy = 2 * row + 1 - (2 * y + h)
    for (let column = left; column <= right; column++) {
      const dx = 2 * column + 1 - (2 * x + w)
      const near = reach - dx * dx - dy * dy
      if (near <= 0) continue
      const value = Math.min(255, Math.floor((strength * near) / reach))
      const cell = row * CITY_W + column
      if (value > (layer[cell] ?? 0)) layer[cell] = value
    }
  }
}

/**
 * Each service's layer as it was last worked out, with a text that lists what it was made from. If the text is still
 * the same, the layer is used again.
 */
const kept = new Map<ServiceMap, { from: string; layer: Uint8Array }>()

function layerOf(map: ServiceMap, sources: readonly Source[], everywhere: number): Uint8Array {
  const places = sources.map(({ building: { x, y, kind }, strength }) => `${kind} ${x} ${y} ${strength}`)
  const from = `${everywhere} ${places.join()}`
  const last = kept.get(map)
  if (last?.from === from) return last.layer
  const layer = new Uint8Array(CITY_CELLS)
  for (const source of sources) spread(layer, source)
  for (let cell = 0; cell < layer.length; cell++) layer[cell] = Math.min(255, (layer[cell] ?? 0) + everywhere)
  kept.set(map, { from, layer })
  return layer
}

export function coveragePass(state: CityState): void {
  const { maps, buildings, funding, ordinances } = state
  const everywhere = { police: 0, fire: 0, health: 0, education: 0, parks: 0 }
  if (ordinances.includes('clinics')) everywhere.health += 30
  if (ordinances.includes('literacy')) everywhere.education += 30
  const sources: Record<ServiceMap, Source[]> = { police: [], fire: [], health: [], education: [], parks: [] }
  for (const building of buildings) {
    if (building.z || building.state !== 'ok') continue
    if (building.kind === 'campus') everywhere.education += 30
    const entry = CIVIC_BY_KIND.get(building.kind)
    if (!entry?.cover || (entry.group !== 'parks' && !building.power)) continue
    const { map, radius } = entry.cover
    const strength = Math.floor((entry.cover.strength * (entry.dept ? funding[entry.dept] : 100)) / 100)
    if (radius) sources[map].push({ building, strength, radius })
    else everywhere[map] += strength
  }
  for (const map of SERVICE_MAPS) maps[map].set(layerOf(map, sources[map], everywhere[map]))
}
