// Money for a city: a dollar in its treasury is a satoshi paid to the network. A payment is written down here from the
// moment it is signed until the city that has the money is saved on chain. So nothing that was paid is lost if the app
// closes in between.
import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { cityFundsScript } from '#chain/scripts/records/city-funds.ts'
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, messageOf, unsureTxidOf } from '#common/errors.ts'
import { ordersOf, type Paid, signedAt } from '#common/paying/orders.ts'
import { SAME_WISH_MS } from '#common/paying/same-wish.ts'
import { count, listOf, maybe, number, type Read, readAs, record, text, words } from '#common/shape.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { BUY_MAX, BUY_MIN } from '../sim/rules/money.ts'
import { formatCityMoney } from '../words.ts'
import { type CityInPlay, keepCity, type PaymentNews } from './city-in-play.ts'

/** How many dollars one purchase can be, and the amounts that the screens usually offer. */
export const FUNDS_LIMITS = { min: BUY_MIN, max: BUY_MAX, choices: [5_000, 20_000, 100_000] } as const

/**
 * What is written down about each payment. `amount` is in dollars, which is the same number of satoshis. `name` is the
 * city's.
 */
const Funds = record({ amount: count, name: maybe(text) })
export type Bought = Paid<Read<typeof Funds>>

/**
 * Payments, kept until the city is on chain with their money. If this device loses the city before that, the money is
 * not lost.
 */
export const boughtFunds = ordersOf('city', 'your payment', Funds)

/** What was paid but is not in the city yet. */
export const waitingFunds = ({ parcel, sim }: Pick<CityInPlay, 'parcel' | 'sim'>): Bought[] =>
  boughtFunds.paid(parcel).filter(({ txid }) => !sim.txids.includes(txid))

export const fundsAdded = (dollars: number): string => `Funds added: ${formatCityMoney(dollars)}.`

/**
 * Runs `pay`, which brings money into the city and returns the dollars. If an earlier payment is under way, waits for
 * it first.
 */
export function payInto(city: CityInPlay, pay: () => Promise<number>): Promise<number> {
  const before = city.paying
  const run = async () => {
    await before
    try {
      return await pay()
    } finally {
      if (city.paying === told) city.paying = null
    }
  }
  const paid = run()
  const told = paid.then(
    (dollars): PaymentNews => ({ tone: 'good', text: dollars > 0 ? fundsAdded(dollars) : '' }),
    (error): PaymentNews => ({ tone: 'bad', text: messageOf(error) }),
  )
  city.paying = told
  return paid
}

/** Forgets the payments whose money is in the city on chain. Call this when the city has been saved. */
export function forgetSavedFunds({ parcel, sim, saved }: CityInPlay): void {
  const onChain = new Set(sim.log.slice(0, saved).flatMap((action) => (action.k === 'buy' ? action.txid : [])))
  for (const paid of boughtFunds.paid(parcel)) if (onChain.has(paid.txid)) boughtFunds.drop(paid)
}

const Payees = listOf(record({ address: words, sats: number }))

async function payeesOf(dollars: number) {
  const answer = await readerAnswer(`/api/vivevizu/payto?sats=${dollars}`)
  const payees = (readAs(Payees, answer.body.payTo) ?? []).filter(({ sats }) => sats > 0)
  if (!answer.ok || payees.length === 0) throw refusalOf(answer, 'Who to pay could not be read; try again in a moment.')
  const whole = payees.map(({ address, sats }) => ({ address, sats: Math.floor(sats) }))
  if (whole.reduce((sum, { sats }) => sum + sats, 0) !== dollars)
    throw new Failure('refused', 'The payment did not add up; nothing was spent.')
  return whole
}

/**
 * Pays for funds for the city called `name`. Afterwards, call `takeBoughtFunds` to put them into the treasury. `payer`
 * is the identity that was in use when the button was pressed: if the user has changed to another one, nothing is paid.
 * `before` is an earlier payment for the same funds: while that may be on its way, no other payment leaves.
 */
export async function buyCityFunds(
  parcel: string,
  dollars: number,
  name?: string,
  payer = currentSigner(),
  before?: Bought,
): Promise<{ txid: string; amount: number }> {
  const amount = Math.floor(dollars)
  const { min, max } = FUNDS_LIMITS
  if (!(amount >= min && amount <= max))
    throw new Failure('invalid', `A city can be given between $${groupDigits(min)} and $${groupDigits(max)} at a time.`)
  const payees = await payeesOf(amount)
  await agreeToNetwork('city', { pays: payees }, amount)
  await checkStillInFront((await payer)?.address)
  const note = toHex(cityFundsScript(parcel))
  const outputs = payees.map(({ address, sats }) => ({ lockingScript: toHex(p2pkhScript(address)), satoshis: sats }))

  const said = { amount, ...(name && { name }) }
  const order = { id: parcel, at: now(), said, ...(before && { txid: before.txid, signed: signedAt(before) }) }
  const pay = (onSigned: OnSigned) =>
    window.quenrix.wallet.payScripts([{ lockingScript: note, satoshis: 0 }, ...outputs], {
      onSigned,
      ...(name && { called: name }),
    })
  try {
    const { txid } = await boughtFunds.buy(order, pay)
    return { txid, amount }
  } catch (error) {
    throw paymentFailure(error, amount)
  }
}

function paymentFailure(cause: unknown, amount: number): Failure {
  const sum = groupDigits(amount)
  if (codeOf(cause) === 'short-of-coins')
    return new Failure('short-of-coins', `$${sum} costs ${sum} sats: add a little BSV to this wallet.`, { cause })
  if (isUnpaid(cause) || !unsureTxidOf(cause))
    return new Failure(codeOf(cause) ?? 'refused', `The payment did not go through: ${messageOf(cause)}`, { cause })
  const unsure = 'Your payment may have gone out. If it did, the money arrives automatically.'
  return new Failure('outcome-unknown', unsure, { cause })
}

interface FundsCheck {
  ok: boolean
  sats: number
  why?: string
  /** True if there was no clear answer. The payment may still be fine. */
  unknown?: boolean
}

/** Asks the network whether it knows of a payment for this city, and how much was paid. Never fails. */
export async function checkFundsPayment(parcel: string, txid: string): Promise<FundsCheck> {
  try {
    const query = `parcel=${encodeURIComponent(parcel)}`
    const answer = await readerAnswer(`/api/vivevizu/funds/${encodeURIComponent(txid)}?${query}`)
    const { ok, sats, why = answer.body.error } = answer.body
    const check = { ok: ok === true, sats: Number(sats) || 0, unknown: !answer.ok || typeof ok !== 'boolean' }
    return { ...check, ...(typeof why === 'string' && { why }) }
  } catch (error) {
    return { ok: false, sats: 0, unknown: true, why: messageOf(error) }
  }
}

/** Whether the network confirms that the payment was for this city, and for at least this many dollars. */
export async function isFunded(parcel: string, txid: string, amount: number): Promise<boolean> {
  const { ok, sats } = await checkFundsPayment(parcel, txid)
  return ok && sats >= amount
}

/**
 * Whether a payment is at least a day old, and the network still has not taken it. The player can then pay the same sum
 * again. If the network takes the old payment after all, the city gets both.
 */
export async function isTurnedDown({ id: parcel, txid, said, at }: Bought): Promise<boolean> {
  if (now() - at < SAME_WISH_MS) return false
  const { ok, sats, unknown } = await checkFundsPayment(parcel, txid)
  return !unknown && !(ok && sats >= said.amount)
}

/**
 * Puts money that was paid into the treasury, and returns how many dollars came in. Money waits if the network has not
 * confirmed the payment yet, or if it is more than the city may still get this year. Right after paying, pass the txid
 * as `justPaid`: that payment needs no confirmation.
 */
export async function takeBoughtFunds(city: CityInPlay, justPaid?: string): Promise<number> {
  const { parcel, sim } = city
  let dollars = 0
  for (const { txid, said } of waitingFunds(city)) {
    const { amount } = said
    if (txid !== justPaid && !(await isFunded(parcel, txid, amount))) continue
    if (!applyAction(sim, { k: 'buy', amount, txid }).ok) continue
    dollars += amount
    // The first money founds the city. From now on, the city is kept.
    city.isNew = false
  }
  if (dollars > 0) await keepCity(city, { now: true })
  return dollars
}
