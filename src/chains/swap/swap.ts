// A swap at our partner Zorta: the user names the amount to give, and gets as much of the other coin as it buys.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { exactDecimal, jsonDecimal } from './exact-decimal.ts'
import { cancelOrder, checkAmount, startedOrder, type ZortaSwap } from './order.ts'
import { impactIn, orderSuffix, queryOf, type ZortaAsset, zortaRequest } from './zorta.ts'

export interface ZortaSwapQuote {
  from: ZortaAsset
  to: ZortaAsset
  amount: string
  /** Exact decimal text. */
  receive: string
  /** Whether `receive` is the least that will come. If not, it is an estimate. */
  guaranteed: boolean
  /** How far an order of this size moves the price, in percent; null if the partner does not say. */
  impactPct: number | null
  needsAcceptance: boolean
}

export async function zortaSwapQuote(from: ZortaAsset, to: ZortaAsset, amount: string): Promise<ZortaSwapQuote> {
  const { j, raw } = await zortaRequest(`/pay/swap-quote?${queryOf({ from_asset: from, to_asset: to, amount })}`)
  const amountAt = (key: string) => {
    const amount = jsonDecimal(raw, key)
    return Number(amount) > 0 ? amount : null
  }
  const least = amountAt('receive_min')
  const receive = least ?? amountAt('receive_about')
  if (receive === null) throw new Failure('refused', 'Zorta gave no quote for that.')
  return { from, to, amount, receive, guaranteed: least !== null, ...impactIn(j) }
}

interface SwapRequest {
  from: ZortaAsset
  to: ZortaAsset
  /** Of `from`, decimal text. */
  amount: string
  fromAddress: string
  toAddress: string
  /** The largest move of the price that the user accepted, in percent. */
  acceptedImpactPct?: number | null
}

/** Starts a swap; nothing is paid yet. */
export async function zortaStartSwap(request: SwapRequest): Promise<ZortaSwap> {
  const { from, to, fromAddress, toAddress, acceptedImpactPct } = request
  if ((from === 'BSV') === (to === 'BSV')) throw new Failure('invalid', 'One side of a Zorta swap is BSV.')
  const chosen = exactDecimal(request.amount)
  const fields = JSON.stringify({
    partner: '',
    order_ref: `quenrix-${now().toString(36)}-${orderSuffix()}`,
    mode: 'swap',
    pay_with: from,
    to_asset: to,
    from_address: fromAddress,
    to_address: toAddress,
    accepted_slippage_pct: acceptedImpactPct || 0,
  })
  // Write the amount into the JSON as it was chosen, digit for digit. A JavaScript number could round it.
  const answer = await zortaRequest('/pay/create', { body: `${fields.slice(0, -1)},"amount":${chosen}}` })
  const inBsv = from === 'BSV' ? jsonDecimal(answer.raw, 'amount_bsv') : null
  const order = startedOrder(answer, inBsv ?? jsonDecimal(answer.raw, 'amount'), { fromAddress, toAddress })
  checkAmount(order.amount, from, chosen, 'you chose')
  return { ...order, from, to }
}

export const zortaCancelSwap = (order: ZortaSwap): Promise<void> => cancelOrder(order)

/**
 * Tells the partner which BSV payment is for the swap, to save it a search. If this fails, the partner finds the
 * payment anyway.
 */
export async function zortaTellBsvSent(id: string, txid: string): Promise<void> {
  await zortaRequest(`/pay/${encodeURIComponent(id)}/bsv-sent`, { body: JSON.stringify({ txid }) }).catch(() => {})
}
