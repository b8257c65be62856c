// Asks the network where the money for a purchase has to go, and checks the answer.
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import {
  allOf,
  anything,
  as,
  count,
  either,
  like,
  listOf,
  MISFIT,
  maybe,
  type Read,
  record,
  text,
  words,
} from '#common/shape.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { knownPrice } from '#reader/known-price.ts'
import { isFarApart, readExplorerPrice, readSatsPerUsd } from '#reader/rate.ts'
import { marketApi } from '../reading.ts'
import { bsvText, type Currency, moneyText } from '../texts.ts'

const ADDRESS = like(/^1[1-9A-HJ-NP-Za-km-z]{24,34}$/)
const Output = either(
  record({ role: text, to: ADDRESS, sats: count }),
  record({ role: text, script: like(/^(?:[0-9a-f]{2})+$/i), sats: count }),
)
type QuoteOutput = Read<typeof Output>

const OrderRecord = as(anything, (value) => {
  const isRecord = typeof value === 'object' && value !== null && 'p' in value && value.p === 'morvik-order'
  // Only accept an order: the buyer will sign this record.
  return isRecord ? (value as { p: 'morvik-order' } & Readonly<Record<string, unknown>>) : MISFIT
})
const Answer = either(
  record({ outputs: allOf(Output), record: OrderRecord }),
  record({ error: words, outputs: maybe(listOf(text)) }),
)

export interface MarketQuote {
  outputs: readonly QuoteOutput[]
  /** The order that the buyer will sign. */
  record: { p: 'morvik-order' } & Readonly<Record<string, unknown>>
  /** A random text, sent with the request for this quote. The network accepts only one order for each nonce. */
  nonce: string
}

export interface Wish {
  qty?: number
  /** The txid of the buyer's offer that the seller accepted. */
  offer?: string
}

export async function quoteFor(listing: string, { qty = 1, offer }: Wish = {}): Promise<MarketQuote> {
  const nonce = toHex(randomBytes(16))
  const query = new URLSearchParams({
    qty: String(Math.max(1, Math.floor(qty) || 1)),
    ...(offer && { offer }),
    buyerPub: await window.quenrix.wallet.identityPub(),
    nonce,
  })
  const answer = await marketApi(`/market/quote/${listing}?${query}`, Answer)
  if ('error' in answer) throw new Failure('refused', answer.error)
  const { listing: ordered = listing, nonce: answered = nonce } = answer.record
  if (ordered !== listing)
    throw new Failure('refused', 'It has changed since you opened it, so nothing was paid. Open it again.')
  // This answer belongs to an earlier request, whose order may already be paid. A second payment would buy nothing.
  if (answered !== nonce)
    throw new Failure('refused', 'The network answered about a different purchase, so nothing was paid. Try again.')
  return { ...answer, nonce }
}

export const sumOf = (outputs: readonly QuoteOutput[]): number => outputs.reduce((sum, { sats }) => sum + sats, 0)

/** The satoshis for the seller, including those that go into the escrow first. */
export const sellerPart = (outputs: readonly QuoteOutput[]): number =>
  sumOf(outputs.filter(({ role }) => role === 'seller' || role === 'escrow'))

/**
 * How much a total may differ from the price, as a part of the price. The exchange rate may be a little old, and the
 * network may add its fee.
 */
const APART = 0.05
/**
 * By which factor the network's price of BSV may differ from the explorer's. With a larger difference, the buyer would
 * pay the wrong amount.
 */
const RATES_APART = 1.1
/** A total may always differ by this much, since even something free costs a few satoshis. */
const SATS_APART = 1_000

const dollars = (usd: number): string => moneyText(Math.round(usd * 100), 'USD')

async function satsPerCent(): Promise<number> {
  const [rate, told] = await Promise.all([readSatsPerUsd().catch(() => 0), readExplorerPrice().catch(() => null)])
  const usd = told ?? knownPrice()
  if (!rate && !usd)
    throw new Failure(
      'busy',
      'The price of BSV could not be read just now, so nothing was paid. Try again in a minute.',
    )
  const counted = rate ? SATS_PER_BSV / rate : (usd ?? 1)
  if (usd && isFarApart(counted, usd, told ? RATES_APART : undefined))
    throw new Failure(
      'refused',
      `Nothing was paid: the network says that 1 BSV is worth ${dollars(counted)}, but others say ${dollars(usd)}. Try again later.`,
    )
  return SATS_PER_BSV / counted / 100
}

/** Throws if the network's total does not match the price that the buyer saw. */
export async function checkTotal(total: number, price: number, currency: Currency): Promise<void> {
  const expected = currency === 'USD' ? price * (await satsPerCent()) : price
  if (Math.abs(total - expected) <= Math.max(expected * APART, SATS_APART)) return
  throw new Failure(
    'refused',
    `The network asks ${bsvText(total)} for this, but its price is ${moneyText(price, currency)}. Nothing was paid.`,
  )
}
