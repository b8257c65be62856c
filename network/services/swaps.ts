// The swap partner: it waits for the coin on its chain, and then pays real BSV, or the other way round.
import { fromUnits, toUnits } from '#chains/amounts.ts'
import { isZortaAsset, ZORTA_DECIMALS, type ZortaAsset } from '#chains/swap/zorta.ts'
import { every } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { type Call, recordIn, type Service } from '../service.ts'
import { standInPage } from './stand-in.ts'
import { bad, Desk, LEAST_SATS, lessFee, withFee } from './swaps/desk.ts'

const LOOK_MS = 500

function assetOf(value: unknown): ZortaAsset {
  if (!isZortaAsset(value)) throw bad(`${value} is not traded here.`)
  return value
}

/** A JSON record with some numbers written digit for digit. */
function exactJson(record: object, numbers: Readonly<Record<string, string>>): Response {
  // Goes around `Number`, which would round long amounts. The closing brace is cut off and the
  // numbers are appended as raw text: `{"to_sat":50000}` with amount 0.0123 becomes
  // `{"to_sat":50000,"amount":0.0123}`. The record needs at least one field, or the text would
  // begin with `{,`, and the strings must be valid JSON numbers.
  const exact = Object.entries(numbers).map(([name, number]) => `,${JSON.stringify(name)}:${number}`)
  const text = `${JSON.stringify(record).slice(0, -1)}${exact.join('')}}`
  return new Response(text, { headers: { 'content-type': 'application/json' } })
}

function unitsIn(text: unknown, asset: ZortaAsset): bigint {
  try {
    return toUnits(String(text), ZORTA_DECIMALS[asset])
  } catch (error) {
    throw bad(messageOf(error))
  }
}

function satsIn(value: unknown): bigint {
  // Signs, fractions and missing values fail the pattern here, before `BigInt` could throw an
  // error of its own on them.
  if (!/^\d{1,16}$/.test(String(value))) throw bad('That is not a number of satoshis.')
  return BigInt(String(value))
}

/** The amount as it was written, because parsing the JSON would lose digits. */
const writtenAmount = (json: string) => /"amount":([\d.]+)/.exec(json)?.[1]

async function create(desk: Desk, { request }: Call): Promise<Response> {
  // Read as text, because both the parsed fields and the literal digits of the amount are needed,
  // and a body can be read just once.
  const text = await request.text()
  const asked = parseJson(text)
  const from = assetOf(pick(asked, 'pay_with'))
  const to = assetOf(pick(asked, 'to_asset'))
  const address = pick(asked, 'to_address')
  // Refuses BSV for BSV as well as coin for coin. `Desk.open` relies on this when it takes one
  // side as the satoshis to measure.
  if ((from === 'BSV') === (to === 'BSV')) throw bad('One side must be BSV.')
  if (typeof address !== 'string' || !address) throw bad('There is no address to pay.')

  const mode = pick(asked, 'mode') === 'checkout' ? 'checkout' : 'swap'
  const sats = mode === 'checkout' ? satsIn(pick(asked, 'to_sat')) : 0n
  // A checkout fixes what arrives: for 50,000 satoshis the buyer pays their worth in the coin plus
  // the fee. A swap fixes what is paid, with `sats` left at 0n, and the fee comes off the other
  // side further down.
  const paid = sats ? withFee(desk.convert(sats, 'BSV', from)) : unitsIn(writtenAmount(text), from)
  const { price_impact_pct: move, needs_acceptance } = desk.impact(paid, from)
  // Written as a negated `>=` so that an acceptance that is no number is refused too: NaN compares
  // false with everything, and a plain `<` would let it through.
  if (needs_acceptance && !(Number(pick(asked, 'accepted_slippage_pct')) >= move))
    throw bad({ note: `The price moves ${move}%.` })
  const units = sats || lessFee(desk.convert(paid, from, to))
  const order = desk.open({ mode, give: { asset: from, units: paid }, get: { asset: to, units, address } })

  const amount = fromUnits(paid, ZORTA_DECIMALS[from])
  const started = {
    payment_id: order.id,
    secret: order.secret,
    pay_to: order.give.payTo,
    to_address: address,
    ...(to === 'BSV' && { to_sat: Number(units) }),
    expires_at: order.expiresAt,
  }
  return exactJson(started, { amount, ...(from === 'BSV' && { amount_bsv: amount }) })
}

export const swaps: Service = {
  names: ['swaps'],
  hosts: (at) => ({ swapPartner: at('swaps') }),
  routes: (world, closed) => {
    const desk = new Desk(world)
    // The timer settles orders that nobody asks about. It has to stop when the network closes, or
    // it would go on running against a closed world.
    closed.addEventListener(
      'abort',
      every(LOOK_MS, () => desk.settleAll()),
    )
    return {
      'GET /embed.html': () =>
        standInPage({
          title: 'Coins ⇄ BSV',
          about: 'the page of the swap partner, Zorta',
          body: '<p>The swaps themselves work here, too: in the wallet, press Swap.</p>',
        }),
      'GET /pay/assets': () => ({
        pay_in: ['SOL', 'HYPE', 'BELLS', 'BSV'].map((asset) => ({ asset, available: true })),
        limits: { min_sat: Number(LEAST_SATS) },
      }),
      'GET /launch/pools': () => ({ pools: [] }),
      'GET /pay/swap-quote': ({ query }) => {
        const from = assetOf(query.get('from_asset'))
        const to = assetOf(query.get('to_asset'))
        const units = unitsIn(query.get('amount'), from)
        // The same sum as for a swap in `create`, so while prices stand still an order pays out
        // what the quote promised.
        const receive = fromUnits(lessFee(desk.convert(units, from, to)), ZORTA_DECIMALS[to])
        return exactJson(desk.impact(units, from), { receive_min: receive })
      },
      'GET /pay/quote': ({ query }) => {
        const asset = assetOf(query.get('pay_with'))
        const sats = satsIn(query.get('to_sat'))
        // Must stay in step with the checkout branch of `create`, which works out the amount to
        // pay in the same way.
        const units = withFee(desk.convert(sats, 'BSV', asset))
        const amount = fromUnits(units, ZORTA_DECIMALS[asset])
        return exactJson({ to_sat: Number(sats), ...desk.impact(units, asset) }, { amount })
      },
      'POST /pay/create': (call) => create(desk, call),
      'GET /pay/:id': ({ part }) => {
        const { id, mode, status, payout, get } = desk.order(part('id'))
        // False for an order that pays out another coin, and spreading false adds no fields. For
        // BSV, `received_sat` stays 0 until there is a payout.
        const sats = get.asset === 'BSV' && Number(get.units)
        return {
          payment_id: id,
          mode,
          status,
          to_address: get.address,
          payout_txid: payout,
          ...(sats && { to_sat: sats, received_sat: payout ? sats : 0 }),
        }
      },
      'POST /pay/:id/cancel': async (call) => {
        // Fetching the order settles it first, so a payment that has already arrived wins over the
        // cancellation: the order is then completed, keeps that status, and the answer says so.
        const order = desk.order(call.part('id'))
        if ((await recordIn(call)).secret !== order.secret) throw bad('That is not the secret of this payment.', 403)
        if (order.status === 'waiting') order.status = 'expired'
        return { status: order.status }
      },
      'POST /pay/:id/bsv-sent': ({ part }) => ({ status: desk.order(part('id')).status }),
    }
  },
}
