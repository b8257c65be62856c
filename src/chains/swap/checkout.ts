// A checkout at our partner Zorta: the user names the BSV to receive, and pays its price in another coin.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { exactDecimal, jsonDecimal } from './exact-decimal.ts'
import { cancelOrder, checkAmount, startedOrder, type ZortaCheckout } from './order.ts'
import { impactIn, orderSuffix, queryOf, type ZortaAsset, zortaRequest } from './zorta.ts'

export interface ZortaBsvQuote {
  payWith: ZortaAsset
  toSat: number
  /** How much of the other coin to pay, as exact decimal text. */
  amount: string
  impactPct: number | null
  needsAcceptance: boolean
}

/** Whether the answer names another amount of BSV than was asked for. */
const isForAnother = (named: unknown, sats: number): boolean => Boolean(named) && Number(named) !== sats

export async function zortaQuoteForBsv(toSat: number, payWith: ZortaAsset): Promise<ZortaBsvQuote> {
  const sats = Math.ceil(toSat)
  const { j, raw } = await zortaRequest(`/pay/quote?to_sat=${sats}&${queryOf({ pay_with: payWith })}`)
  const amount = jsonDecimal(raw, 'amount')
  if (amount === null || !(Number(amount) > 0)) throw new Failure('refused', 'Zorta gave no price for that.')
  if (isForAnother(pick(j, 'to_sat'), sats))
    throw new Failure('refused', 'Zorta priced another amount of BSV, so nothing was started.')
  return { payWith, toSat: sats, amount, ...impactIn(j) }
}

interface CheckoutRequest {
  payWith: ZortaAsset
  toSat: number
  /** The price the user agreed to. */
  quoted: string
  fromAddress: string
  /** Where the BSV goes. */
  toAddress: string
  acceptedImpactPct?: number | null
  /** The beginning of the order's reference at the partner. */
  reference?: string
  /** What the partner notes with the order. */
  metadata?: object
}

/** Starts a checkout; nothing is paid yet. */
export async function zortaStartCheckout(request: CheckoutRequest): Promise<ZortaCheckout> {
  const { payWith, fromAddress, toAddress, acceptedImpactPct } = request
  const { reference = 'quenrix-pay', metadata = { app: 'quenrix-pay' } } = request
  const toSat = Math.ceil(request.toSat)
  if (!(toSat > 0)) throw new Failure('invalid', 'No BSV to ask Zorta for.')
  if (!looksLikeAddress(toAddress)) throw new Failure('invalid', 'This wallet has no BSV address for Zorta to pay.')
  const fields = {
    partner: '',
    order_ref: `${reference}-${now().toString(36)}-${orderSuffix()}`,
    mode: 'checkout',
    pay_with: payWith,
    from_address: fromAddress,
    to_address: toAddress,
    to_asset: 'BSV',
    to_sat: toSat,
    accepted_slippage_pct: acceptedImpactPct || 0,
    metadata,
  }
  const answer = await zortaRequest('/pay/create', { body: JSON.stringify(fields) })
  const order = startedOrder(answer, jsonDecimal(answer.raw, 'amount'), { fromAddress, toAddress })
  const named = pick(answer.j, 'to_sat')
  if (named !== undefined && named !== null && Number(named) !== toSat)
    throw new Failure('refused', 'Zorta would pay another amount of BSV than this needs, so nothing was paid.')
  checkAmount(order.amount, payWith, exactDecimal(request.quoted), 'it quoted')
  return { ...order, payWith, toSat }
}

export const zortaCancelCheckout = (order: ZortaCheckout): Promise<void> => cancelOrder(order)
