// The first money of a city, and the first minutes of one that is opened again. While any of this runs the city's clock stands
// still: a new year could refuse what is being paid.
import { Failure } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { type CityInPlay, keepCity } from '../../saves/city-in-play.ts'
import { boughtFunds, buyCityFunds, takeBoughtFunds } from '../../saves/funds.ts'
import { applyAction, checkAction } from '../../sim/actions/apply.ts'
import { isNewCharter } from '../../sim/city.ts'
import { cityNameIdea } from './name-ideas.ts'

/** Never a payment's: it only asks whether the city would take the money. */
const NO_TXID = '0'.repeat(64)

/** Pays for funds, and puts them into the treasury. What was paid and is not in it yet comes when the city is opened again. */
export async function payIntoCity(city: CityInPlay, dollars: number): Promise<void> {
  const check = checkAction(city.sim, { k: 'buy', amount: dollars, txid: NO_TXID })
  if (!check.ok) throw new Failure('invalid', check.why)
  // Whatever is cut off from here on, the city that opens again is the one that can take the money.
  await keepCity(city, { now: true })
  const { txid } = await buyCityFunds(city.parcel, dollars)
  // From here on it is a city: it is kept with its money.
  city.isNew = false
  await takeBoughtFunds(city, txid)
  if (city.sim.txids.includes(txid)) return
  const paid = `The ${groupDigits(dollars)} sats were paid (${txid.slice(0, 12)}…)`
  throw new Failure('outcome-unknown', `${paid}, but the city did not take them yet. It does when it is opened again.`)
}

/** More money for a city that stands. Gives the dollars that came in. */
export async function addFunds(city: CityInPlay, dollars: number): Promise<number> {
  // What was paid before and had no answer may have arrived since: then nothing more is paid.
  const waiting = boughtFunds.all().filter(({ parcel }) => parcel === city.parcel)
  await takeBoughtFunds(city)
  const arrived = waiting.filter(({ txid }) => city.sim.txids.includes(txid))
  if (arrived.length > 0) return arrived.reduce((sum, { amount }) => sum + amount, 0)
  await payIntoCity(city, dollars)
  return dollars
}

export async function foundCity(city: CityInPlay, name: string, dollars: number): Promise<void> {
  const { sim } = city
  if (!isNewCharter(sim)) applyAction(sim, { k: 'charter' })
  const naming = checkAction(sim, { k: 'name', name })
  if (!naming.ok && naming.why !== 'No change.') throw new Failure('invalid', naming.why)
  await payIntoCity(city, dollars)
  if (naming.ok) applyAction(sim, { k: 'name', name })
}

/**
 * Takes in what was paid and did not arrive when the city was open last; a founding that was cut off so is finished. Gives the
 * dollars, and whether the city came under the new charter just now.
 */
export async function settleIn(city: CityInPlay): Promise<{ dollars: number; chartered: boolean }> {
  const { parcel, plot, sim, isNew } = city
  const isPaid = boughtFunds.all().some((entry) => entry.parcel === parcel)
  const chartered = (isPaid || !isNew) && !isNewCharter(sim) && applyAction(sim, { k: 'charter' }).ok
  if (!isPaid) return { dollars: 0, chartered }
  city.isNew = false
  const dollars = await takeBoughtFunds(city)
  if (isNew && dollars) applyAction(sim, { k: 'name', name: cityNameIdea(parcel, plot.land) })
  if (isNew && !dollars) city.isNew = true
  return { dollars, chartered: chartered && !isNew }
}
