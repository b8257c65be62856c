// Crime grows with crowds, poverty and unemployment. Police nearby reduce it.
import { CITY_CELLS } from '../../rules/map.ts'
import { CRIME_BASE, CRIME_WEIGHTS } from '../../rules/tuning.ts'
import { classKey, zoneDensity } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { byteTable, sumAround } from './around.ts'

const raw = new Int32Array(CITY_CELLS)
const around = new Int32Array(CITY_CELLS)
/**
 * What to divide by when a cell is averaged with its neighbours: the cell itself counts four times, each neighbour on
 * the map once.
 */
const weights = new Int32Array(CITY_CELLS)
sumAround(new Uint8Array(CITY_CELLS).fill(1), weights)
for (let cell = 0; cell < CITY_CELLS; cell++) weights[cell] = (weights[cell] ?? 0) + 3

/** How much crime poor land adds, and how much the police nearby take away. */
const poverty = byteTable((land) => Math.floor((Math.max(0, CRIME_WEIGHTS.poorBelow - land) * 2) / 3))
const watched = byteTable((police) => Math.floor((police * CRIME_WEIGHTS.police) / 100))

/** How much crime a building brings to each of its tiles. */
function crimeOf({ z, cap, occ, state }: CityBuilding): number {
  const isEmpty = state === 'empty'
  const people = Math.max(occ, isEmpty ? cap >> 1 : 0)
  const base = z && cap > 0 ? Math.floor((CRIME_BASE[classKey(z)][zoneDensity(z)] * people) / cap) : 0
  return base + (isEmpty ? CRIME_WEIGHTS.empty : 0)
}

function crimeFactor({ ordinances, mood }: CityState): number {
  let factor = 100
  if (ordinances.includes('watch')) factor += CRIME_WEIGHTS.watch
  if (ordinances.includes('gambling')) factor += CRIME_WEIGHTS.gambling
  return factor + ((mood?.unrest ?? 0) >> 1)
}

export function crimePass(state: CityState): void {
  const { stats, buildings, zone, maps, W } = state
  const { land, police, crime } = maps
  const idle = Math.min(100, Math.floor((stats.idle * 100) / Math.max(1, stats.workers)))
  const factor = crimeFactor(state)
  const size = Math.min(CRIME_WEIGHTS.sizeMax, Math.floor(stats.pop / CRIME_WEIGHTS.sizePer))
  const everywhere = size + Math.floor((idle * CRIME_WEIGHTS.idleMax) / 100)
  raw.fill(0)
  for (const building of buildings) {
    const base = building.state === 'rubble' ? 0 : crimeOf(building)
    const { x, y, w, h } = building
    for (let row = y; row < y + h; row++) for (let cell = row * W + x; cell < row * W + x + w; cell++) raw[cell] = base
  }
  for (let cell = 0; cell < crime.length; cell++) {
    const base = raw[cell] ?? 0
    if (!base && !zone[cell]) continue
    const made = Math.floor(((base + everywhere + (poverty[land[cell] ?? 0] ?? 0)) * factor) / 100)
    raw[cell] = Math.max(0, made - (watched[police[cell] ?? 0] ?? 0))
  }
  sumAround(raw, around)
  for (let cell = 0; cell < crime.length; cell++) {
    const sum = (around[cell] ?? 0) + 3 * (raw[cell] ?? 0)
    crime[cell] = sum ? Math.min(255, sum / (weights[cell] ?? 1)) : 0
  }
}
