// Cities of the network's own people, so that there is somebody to visit and to raid.
import { setImmediate } from 'node:timers/promises'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { applyAction } from '../../../../../src/apps/city/sim/actions/apply.ts'
import { cityDate } from '../../../../../src/apps/city/sim/city.ts'
import { generatePlot } from '../../../../../src/apps/city/sim/ground/plot.ts'
import { playUntil } from '../../../../../src/apps/city/sim/mayor.testing.ts'
import { newCityState } from '../../../../../src/apps/city/sim/new-city.ts'
import { encodeActionLog } from '../../../../../src/apps/city/sim/saved/action-log.ts'
import { cityStateHash } from '../../../../../src/apps/city/sim/saved/state-hash.ts'
import { writeRecord } from '../../../../neighbours.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_ADDRESS } from '../../house.ts'
import { split } from '../land/land.ts'
import { districtOf } from '../land/survey.ts'

/**
 * Turns years into the ticks that playUntil counts in.
 */
const WEEKS_A_YEAR = 48
/**
 * How long before the end the troops are ordered, so these weeks are still played after the order
 * and before the save.
 */
const DRILL_WEEKS = 6

const OP_FALSE = 0x00
const OP_RETURN = 0x6a

/** Pays for a city's funds on chain, where visitors look the payment up; returns its txid. */
function payForFunds({ main }: World, parcel: string, dollars: number): string {
  // The same script that fundsIn compares with, and in the first output, where it looks. A change
  // to one of the two must be made to the other.
  const note = writeScript(OP_FALSE, OP_RETURN, `vivevizu-funds ${parcel}`)
  // One satoshi for each dollar.
  const paid = { script: main.lockOf(HOUSE_ADDRESS), satoshis: dollars }
  return main.pay([{ script: note, satoshis: 0 }, paid]).txid
}

/** Leads somebody's city on their plot for some years, and saves it. */
export async function foundCity(
  world: World,
  key: Uint8Array,
  parcel: string,
  name: string,
  years: number,
): Promise<void> {
  const [height] = split(parcel)
  // The hash of the block goes into both the ground and the new city, so the two have to come from
  // the same height.
  const hash = world.main.hashAt(height) ?? ''
  const district = districtOf(world.main, height)
  const city = newCityState(generatePlot(parcel, { ...district, hash }), {
    parcel,
    hash,
    tier: district.settlementTier,
  })
  // What the simulation may ask of the world: no raids, and a real payment on chain whenever it
  // wants funds.
  const outside = { raids: false, pay: (dollars: number) => payForFunds(world, parcel, dollars) }
  for (let year = 1; year <= years; year++) {
    // Stops short of each year's end: at week 42, then 90, then 138. For a city of three years,
    // the rest up to week 144 is played below, after the troops are ordered.
    playUntil(city, year * WEEKS_A_YEAR - DRILL_WEEKS, outside)
    // Lets the network answer its callers in between.
    await setImmediate()
  }
  applyAction(city, { k: 'name', name })
  // Orders ten of each unit through the same actions as the name.
  for (const unit of ['militia', 'archer'] as const) applyAction(city, { k: 'train', unit, n: 10 })
  playUntil(city, years * WEEKS_A_YEAR, outside)
  world.reader.free.add(addressOf(publicKeyOf(key)))
  const { rules, tick: to, stats, funds, army } = city
  // The save has room for one number only, so the three kinds of troops are added up.
  const troops = army.militia + army.archer + army.brute
  // Read after the last week was played, so that the hash, the people and the funds all describe
  // the city at tick `to`.
  const facts = {
    hash: cityStateHash(city),
    pop: stats.pop,
    year: cityDate(city).year,
    name,
    funds,
    army: troops,
    approval: 60,
  }
  // The save starts at 0 and names no parent, which citySaves accepts only as the first save of a
  // plot. The key must also belong to the holder of the deed, or the save does not count.
  const payload = { parcel, rules, from: 0, to, log: encodeActionLog(city.log), ...facts }
  await writeRecord(world, key, { p: 'morvik-assert', type: 'vivevizu-save', app: 'vivevizu', payload })
}
