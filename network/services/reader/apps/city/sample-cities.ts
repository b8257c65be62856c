// Cities of the network's own people, so that there is somebody to visit and to raid.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { applyAction } from '../../../../../src/apps/city/sim/actions/apply.ts'
import { generatePlot } from '../../../../../src/apps/city/sim/ground/plot.ts'
import { playUntil } from '../../../../../src/apps/city/sim/mayor.testing.ts'
import { newCityState } from '../../../../../src/apps/city/sim/new-city.ts'
import { encodeActionLog } from '../../../../../src/apps/city/sim/saved/action-log.ts'
import { cityStateHash } from '../../../../../src/apps/city/sim/saved/state-hash.ts'
import { writeRecord } from '../../../../neighbours.ts'
import type { World } from '../../../../world.ts'
import { split } from '../land/land.ts'
import { districtOf } from '../land/survey.ts'

const WEEKS_A_YEAR = 48
const DRILL_WEEKS = 6

/** Has somebody lead a city on their plot for so many years, and saves it. */
export async function foundCity(
  world: World,
  key: Uint8Array,
  parcel: string,
  name: string,
  years: number,
): Promise<void> {
  const [height] = split(parcel)
  const hash = world.main.hashAt(height) ?? ''
  const district = districtOf(world.main, height)
  const city = newCityState(generatePlot(parcel, { ...district, hash }), {
    parcel,
    hash,
    tier: district.settlementTier,
  })
  playUntil(city, years * WEEKS_A_YEAR - DRILL_WEEKS)
  applyAction(city, { k: 'name', name })
  for (const unit of ['militia', 'archer'] as const) applyAction(city, { k: 'train', unit, n: 10 })
  playUntil(city, years * WEEKS_A_YEAR)
  world.reader.free.add(addressOf(publicKeyOf(key)))
  const { rules, tick: to, stats, funds, army } = city
  const troops = army.militia + army.archer + army.brute
  const facts = {
    hash: cityStateHash(city),
    pop: stats.pop,
    year: 1880 + years,
    name,
    funds,
    army: troops,
    approval: 60,
  }
  const payload = { parcel, rules, from: 0, to, log: encodeActionLog(city.log), ...facts }
  await writeRecord(world, key, { p: 'morvik-assert', type: 'vivevizu-save', app: 'vivevizu', payload })
}
