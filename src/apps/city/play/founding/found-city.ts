// Pays for new cities and for more funds, and puts late payments into the treasury when a city is opened again. While
// any of this runs, the city's clock stands still: in a new year, the city might not be allowed to take the money that
// is being paid.
import { Failure } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { mayPayAgain } from '#people/paying/earlier-payment.ts'
import { currentSigner } from '#people/signer.ts'
import { type CityInPlay, keepCity } from '../../saves/city-in-play.ts'
import { buyCityFunds, isTurnedDown, payInto, takeBoughtFunds, waitingFunds } from '../../saves/funds.ts'
import { applyAction, checkAction } from '../../sim/actions/apply.ts'
import { isNewCharter } from '../../sim/city.ts'
import { cityNameIdea } from './name-ideas.ts'

/** Stands in for a txid when asking whether the city would take the money. */
const NO_TXID = '0'.repeat(64)

/**
 * Fails if the player might pay for the same purchase twice: the app may have closed right after an earlier payment of
 * the same sum, before the city got the money. Returns the payments that the network turned down, so that none of them
 * is taken for the new one.
 */
async function checkNotPaid(city: CityInPlay, dollars: number): Promise<string[]> {
  const turnedDown: string[] = []
  for (const before of waitingFunds(city)) {
    if (before.said.amount !== dollars || (await mayPayAgain(before))) continue
    if (!(await isTurnedDown(before)))
      throw new Failure(
        'busy',
        `Nothing was paid now: the city gets the ${groupDigits(dollars)} sats you paid before once the network has seen them.`,
      )
    turnedDown.push(before.txid)
  }
  return turnedDown
}

/**
 * Pays for funds and puts them into the treasury. Also fails if the payment was made, but the funds can't be put in
 * yet. They then arrive by themselves.
 */
async function payForFunds(city: CityInPlay, dollars: number, payer: ReturnType<typeof currentSigner>): Promise<void> {
  const check = checkAction(city.sim, { k: 'buy', amount: dollars, txid: NO_TXID })
  if (!check.ok) throw new Failure('invalid', check.why)
  const turnedDown = await checkNotPaid(city, dollars)
  // Store the city on this device before paying, so that it can still take the money if the app closes now. (New cities
  // are not stored.)
  await keepCity(city, { now: true })
  const had = new Set([...city.sim.txids, ...turnedDown])
  const before = waitingFunds(city).find(({ said }) => said.amount === dollars)
  const pay = () => buyCityFunds(city.parcel, dollars, city.sim.name, payer, before)
  let { txid } = await pay()
  // If an equal payment was cut off before, the wallet returns that one and pays nothing. If the city already has that
  // money, or the network turned it down, pay again.
  if (had.has(txid)) txid = (await pay()).txid
  if (had.has(txid))
    throw new Failure(
      'busy',
      'Your wallet is still busy with an earlier payment. Nothing was paid now; try again soon.',
    )
  await takeBoughtFunds(city, txid)
  if (city.sim.txids.includes(txid)) return
  const paid = `The ${groupDigits(dollars)} sats were paid (${txid.slice(0, 12)}…)`
  throw new Failure('outcome-unknown', `${paid}, but the city does not have them yet. It gets them automatically.`)
}

/** Buys money for the treasury. Returns the dollars that came in. */
export function addFunds(city: CityInPlay, dollars: number): Promise<number> {
  const had = new Set(city.sim.txids)
  const payer = currentSigner()
  return payInto(city, async () => {
    await takeBoughtFunds(city)
    // If an earlier payment has arrived in the meantime, the city gets that money, and nothing more is paid.
    const arrived = city.sim.log.flatMap((action) => (action.k === 'buy' && !had.has(action.txid) ? action.amount : []))
    if (arrived.length > 0) return arrived.reduce((sum, amount) => sum + amount, 0)
    await payForFunds(city, dollars, payer)
    return dollars
  })
}

/** Names and pays for a new city. Returns the dollars that it begins with. */
export async function foundCity(city: CityInPlay, name: string, dollars: number): Promise<number> {
  const { sim } = city
  if (!isNewCharter(sim)) applyAction(sim, { k: 'charter' })
  const naming = checkAction(sim, { k: 'name', name })
  if (!naming.ok && naming.why !== 'No change.') throw new Failure('invalid', naming.why)
  // Name the city before paying, because the name is noted with the payment. If the app then closes, the city still
  // gets both.
  if (naming.ok) applyAction(sim, { k: 'name', name })
  return addFunds(city, dollars)
}

export interface Settled {
  dollars: number
  chartered: boolean
  founded: boolean
}

/**
 * Looks for earlier payments that have arrived by now, and puts them into the treasury. Also finishes a founding that
 * was cut off, and moves a city with the old rules to the new charter. Returns the dollars, and whether the city was
 * founded or got the new charter just now.
 */
export async function settleIn(city: CityInPlay): Promise<Settled> {
  const { parcel, plot, sim, isNew } = city
  const [paid] = waitingFunds(city)
  const chartered = (paid || !isNew) && !isNewCharter(sim) && applyAction(sim, { k: 'charter' }).ok
  if (!paid) return { dollars: 0, chartered, founded: false }
  if (isNew) applyAction(sim, { k: 'name', name: paid.said.name ?? cityNameIdea(parcel, plot.land) })
  const dollars = await payInto(city, () => takeBoughtFunds(city))
  return { dollars, chartered: chartered && !isNew, founded: isNew && !city.isNew }
}
