// A city that lives through four eras, both charters, riots and every disaster. Its saves show whether the rules have
// changed.
import { generatePlot } from './ground/plot.ts'
import { playUntil } from './mayor.testing.ts'
import { newCityState } from './new-city.ts'
import { TICKS_PER_YEAR } from './rules/calendar.ts'
import { encodeActionLog } from './saved/action-log.ts'
import { type ChainSave, replaySaves } from './saved/replay.ts'
import { encodeSnapshot } from './saved/snapshot.ts'
import { cityStateHash } from './saved/state-hash.ts'

const YEARS_IN_A_SAVE = 5
const district = { hash: '00000000000000000a1b2c3d', terrain: 'swamp', biome: '' }
const origin = { parcel: '29.30', hash: district.hash, tier: 0 }
const plot = generatePlot(origin.parcel, district)

/** Leads the city for this many years. Returns its saves, the kinds of news that it had, and a snapshot at the end. */
export function live(years: number): { saves: ChainSave[]; news: string[]; snapshot: string } {
  const city = newCityState(plot, origin)
  const saves: ChainSave[] = []
  const news = new Set<string>()
  let logged = 0
  while (city.tick < years * TICKS_PER_YEAR) {
    const from = city.tick
    for (let week = 0; week < YEARS_IN_A_SAVE * TICKS_PER_YEAR; week++) {
      playUntil(city, city.tick + 1)
      for (const { t, kind, text } of city.events)
        if (t >= city.tick - 1) news.add(kind === 'disaster' ? (text.match(/^\w+/)?.[0] ?? '') : kind)
    }
    const log = encodeActionLog(city.log.slice(logged))
    logged = city.log.length
    saves.push({ from, to: city.tick, log, hash: cityStateHash(city) })
  }
  return { saves, news: [...news].sort(), snapshot: encodeSnapshot(city) }
}

/** Replays the saves. Returns why they are wrong or, if they are fine, the city's snapshot. */
export function relive(saves: readonly ChainSave[]): string {
  const { sim, why } = replaySaves(plot, origin, saves)
  return why ?? encodeSnapshot(sim)
}
