// Reads what a launch's pot pays for coins that are sold back. A launch sells its coins in steps, which are called
// slices here. Only whole slices can be sold back.

import { Failure } from '#common/errors.ts'
import { jsonOf, pick } from '#common/json.ts'
import { readerFetch } from '#reader/reader.ts'

export interface SellBackQuote {
  /** Whether the pot buys back. */
  sellBack: boolean
  /** Why the pot does not buy back. */
  why: string
  /** The address to which the coins have to be sent. */
  deskAddress: string
  /** How many coins the slices of this quote have together, in the token's smallest unit. */
  amt: string
  /** Satoshis. */
  payout: number
  /** How many slices can be sold back now. */
  canSell: number
  /** How many slices were asked for. */
  asked: number
  /** How many of the slices that were asked for got a price. */
  covered: number
}

const textIn = (value: unknown): string => (typeof value === 'string' ? value : '')
const countIn = (value: unknown): number => (Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : 0)

function quoteIn(answer: unknown, asked: number): SellBackQuote {
  const amt = String(pick(answer, 'amt') ?? '')
  const slices = pick(answer, 'slices')
  return {
    sellBack: pick(answer, 'sellBack') === true,
    why: textIn(pick(answer, 'why')),
    deskAddress: textIn(pick(answer, 'deskAddress')),
    amt: /^\d+$/.test(amt) ? amt : '0',
    payout: countIn(pick(answer, 'payout')),
    canSell: countIn(pick(answer, 'canSell')),
    asked,
    covered: Array.isArray(slices) ? slices.length : asked,
  }
}

/** Asks what the pot pays for a number of slices. `launch` is the coin's token id, or the txid of its launch. */
export async function readSellBackQuote(launch: string, slices: number): Promise<SellBackQuote> {
  const answer = await readerFetch(`/api/launch/${encodeURIComponent(launch)}/sellquote?slices=${slices}`, {
    cache: 'no-store',
  })
  if (answer.status === 404) return quoteIn({ why: 'That token is not a Launchpad coin.' }, slices)
  if (!answer.ok) throw new Failure('busy', 'The quote could not be read just now.')
  return quoteIn(await jsonOf(answer), slices)
}

/** Whether coins can be sent to the desk on this quote. */
export const isOpen = ({ sellBack, deskAddress, amt }: SellBackQuote): boolean =>
  sellBack && deskAddress !== '' && amt !== '0'

/**
 * Returns the quote for as many whole slices as fit into `coins`. If not even one fits, or if the pot does not say how
 * many coins a slice has, `asked` is 0.
 */
export async function readQuoteForCoins(launch: string, coins: bigint): Promise<SellBackQuote> {
  const one = await readSellBackQuote(launch, 1)
  const slices = one.amt === '0' ? 0 : Number(coins / BigInt(one.amt))
  return slices > 0 ? readSellBackQuote(launch, slices) : { ...one, asked: 0 }
}
