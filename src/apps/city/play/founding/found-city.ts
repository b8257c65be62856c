// The first money of a city, and the first minutes of one that is opened again. While any of this runs the city's clock stands
// still: a new year could refuse what is being paid.
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { Failure } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { currentSigner } from '#people/signer.ts'
import { type CityInPlay, keepCity } from '../../saves/city-in-play.ts'
import { buyCityFunds, isTurnedDown, payInto, takeBoughtFunds, waitingFunds } from '../../saves/funds.ts'
import { applyAction, checkAction } from '../../sim/actions/apply.ts'
import { isNewCharter } from '../../sim/city.ts'
import { cityNameIdea } from './name-ideas.ts'

/** Never a payment's: it only asks whether the city would take the money. */
const NO_TXID = '0'.repeat(64)

/**
 * The app may have ended when the wallet had paid: until the network has seen it, whoever asks for the same again means that. Gives
 * the payments that the network turned down: none of them is the new one.
 */
async function checkNotPaid(city: CityInPlay, dollars: number): Promise<string[]> {
  const turnedDown: string[] = []
  for (const before of waitingFunds(city)) {
    if (before.said.amount !== dollars || !(await rawTransaction(before.txid))) continue
    if (!(await isTurnedDown(before)))
      throw new Failure(
        'busy',
        `You paid ${groupDigits(dollars)} sats before. The city gets them once the network has seen them. Nothing was paid now.`,
      )
    turnedDown.push(before.txid)
  }
  return turnedDown
}

/** Pays for funds, and puts them into the treasury. What was paid and is not in it yet comes later by itself. */
async function payForFunds(city: CityInPlay, dollars: number, payer: ReturnType<typeof currentSigner>): Promise<void> {
  const check = checkAction(city.sim, { k: 'buy', amount: dollars, txid: NO_TXID })
  if (!check.ok) throw new Failure('invalid', check.why)
  const turnedDown = await checkNotPaid(city, dollars)
  // Whatever is cut off from here on, the city that opens again is the one that can take the money.
  await keepCity(city, { now: true })
  const had = new Set([...city.sim.txids, ...turnedDown])
  const pay = () => buyCityFunds(city.parcel, dollars, city.sim.name, payer)
  let { txid } = await pay()
  // The wallet takes an equal payment that was cut off before for this one, and pays nothing. The city has that money already, or
  // the network turned it down.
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

/** Gives the dollars that came in. */
export function addFunds(city: CityInPlay, dollars: number): Promise<number> {
  const had = new Set(city.sim.txids)
  const payer = currentSigner()
  return payInto(city, async () => {
    await takeBoughtFunds(city)
    // What was on its way at the press may arrive before its turn comes: then nothing more is paid.
    const arrived = city.sim.log.flatMap((action) => (action.k === 'buy' && !had.has(action.txid) ? action.amount : []))
    if (arrived.length > 0) return arrived.reduce((sum, amount) => sum + amount, 0)
    await payForFunds(city, dollars, payer)
    return dollars
  })
}

/** Gives the dollars that the city begins with. */
export async function foundCity(city: CityInPlay, name: string, dollars: number): Promise<number> {
  const { sim } = city
  if (!isNewCharter(sim)) applyAction(sim, { k: 'charter' })
  const naming = checkAction(sim, { k: 'name', name })
  if (!naming.ok && naming.why !== 'No change.') throw new Failure('invalid', naming.why)
  // Before the money: wherever this is cut off, the city is kept with both.
  if (naming.ok) applyAction(sim, { k: 'name', name })
  return addFunds(city, dollars)
}

export interface Settled {
  dollars: number
  chartered: boolean
  founded: boolean
}

/**
 * Takes in what was paid and did not arrive when the city was open last; a founding that was cut off so is finished. Gives the
 * dollars, and whether the city was founded or came under the new charter just now.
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
