// Works out what a market order would bring now: through the coin's pool, on its ladder (the steps in which its launch
// sells it) or by a listing.

import { poolBuyCost, poolCoinsForSats, poolSellProceeds } from '#chain/pools/quotes.ts'
import { isOwnListing } from '#chain/tokens/own-listings.ts'
import { bsvDecimalText, formatBsvOrUsd } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { isOpen, type SellBackQuote } from '../sell-back/quote.ts'
import type { BookAsk, CoinMarketPage, LadderStep } from './market-page.ts'
import { withoutTakenOrders } from './taken-orders.ts'

/** About how many satoshis it costs to buy from a pool, on top of the price. */
const POOL_EXTRA_SATS = 2002

export interface Deal {
  /** How many coins are bought or sold, in the token's smallest unit. */
  coins: bigint
  sats: number
  /** Where the coins come from or go to, in words. */
  via: string
  /** How much worse the deal's price is than the current one: 0.05 means 5 %. */
  impact?: number
  extra?: number
  /** Steps of the ladder that are bought. */
  take?: readonly LadderStep[]
  /** The listing that is bought. */
  ask?: BookAsk
  /** What the launch's pot pays, if the coins are sold back to it. */
  sellBack?: SellBackQuote
}

/** A deal, or why there is none. */
export type Quote = Deal | { none: string }

export const isDeal = (quote: Quote): quote is Deal => 'coins' in quote

/** Converts an amount from the token's smallest unit to whole coins, to show it. */
export const wholeCoins = (units: bigint, { coin }: CoinMarketPage): number =>
  Number(units) / 10 ** (coin.decimals ?? 0)

export const coinsText = (units: bigint, m: CoinMarketPage): string =>
  `${formatCompact(wholeCoins(units, m))} $${m.coin.symbol}`

/** "$12.00 (0.48 BSV)", or only the BSV if the rate is not known. */
export const priceText = (sats: number, rate: number): string =>
  rate > 0 ? `${formatBsvOrUsd(sats, rate)} (${bsvDecimalText(sats)} BSV)` : `${bsvDecimalText(sats)} BSV`

interface LadderPlan {
  take: readonly LadderStep[]
  spent: number
  got: bigint
}

/**
 * The cheapest steps for a budget. The first step is taken even if it costs more, because steps only sell as a whole.
 */
export function planLadderBuy(steps: readonly LadderStep[], budgetSats: number): LadderPlan {
  const take: LadderStep[] = []
  let spent = 0
  const open = steps.filter(({ kind, script }) => kind === 'open' && script).sort((a, b) => a.price - b.price)
  for (const step of Number.isFinite(budgetSats) && budgetSats > 0 ? open : []) {
    if (take.length > 0 && spent + step.price > budgetSats) break
    take.push(step)
    spent += step.price
    if (spent >= budgetSats) break
  }
  return { take, spent, got: take.reduce((sum, { amt }) => sum + BigInt(amt), 0n) }
}

const poolIn = ({ pool }: CoinMarketPage) => ({ bsv: BigInt(pool?.bsv ?? 0), coins: BigInt(pool?.coins ?? 0) })

/** The price of one coin in this deal, divided by the current price. */
function priceRatio({ bsv, coins }: { bsv: bigint; coins: bigint }, sats: bigint, n: bigint): number {
  const spot = Number(bsv) / Number(coins)
  return spot > 0 ? Number(sats) / Number(n) / spot : 1
}

interface BuyOrder {
  /** Satoshis. */
  spend: number
  /** The ladder's steps; null until they have been read. */
  steps: readonly LadderStep[] | null
  /** Why the steps could not be read. */
  stepsError: string | null
  /** Whether something was bought in this panel before. */
  hasBought: boolean
}

export function quoteBuy(m: CoinMarketPage, order: BuyOrder): Quote {
  if (order.spend <= 0) return { none: 'Type how much to spend.' }
  if (m.route === 'pool') return buyFromPool(m, order.spend)
  return m.route === 'ladder' ? buyOffLadder(order) : buyListing(m)
}

function buyFromPool(m: CoinMarketPage, spend: number): Quote {
  const pool = poolIn(m)
  const coins = poolCoinsForSats(pool.bsv, pool.coins, BigInt(spend))
  if (coins < 1n) return { none: 'That is not enough to buy a single coin.' }
  const sats = poolBuyCost(pool.bsv, pool.coins, coins)
  return {
    coins,
    sats: Number(sats),
    via: 'its pool',
    impact: priceRatio(pool, sats, coins) - 1,
    extra: POOL_EXTRA_SATS,
  }
}

function buyOffLadder({ spend, steps, stepsError, hasBought }: BuyOrder): Quote {
  if (!steps) return { none: stepsError ? `${stepsError} Asking again…` : 'Reading its ladder…' }
  const { take, spent, got } = planLadderBuy(withoutTakenOrders(steps), spend)
  if (take.length === 0)
    return {
      none: hasBought
        ? 'Every step left is one you just bought; the ladder shows it once the purchase is read.'
        : 'Every step has sold.',
    }
  const via = take.length === 1 ? 'the next step of its ladder' : `the next ${take.length} steps of its ladder`
  return { coins: got, sats: spent, via, take }
}

function buyListing({ book, coin }: CoinMarketPage): Quote {
  const open = withoutTakenOrders(
    (book?.asks ?? []).filter((ask) => ask.via === 'listing' && ask.script && !isOwnListing(ask)),
  )
  const [ask] = open.toSorted((a, b) => a.price - b.price)
  if (!ask) return { none: `Nobody is selling $${coin.symbol} right now. List yours, or check back.` }
  const seller = ask.seller ? `${ask.seller.slice(0, 6)}…` : 'a seller'
  return { coins: BigInt(ask.coins), sats: ask.sats, via: `the cheapest listing (${seller})`, ask }
}

interface SellOrder {
  /** How many coins to sell. Like `held`, this is in the token's smallest unit. */
  coins: bigint
  held: bigint
  /** What the pot pays; null until that has been read. */
  sellBack: SellBackQuote | null
  /** Why the price could not be read. */
  sellBackError: string | null
}

export function quoteSell(m: CoinMarketPage, order: SellOrder): Quote {
  const { coins, held } = order
  if (coins < 1n) return { none: 'Type how many to sell.' }
  if (coins > held) return { none: `You hold ${coinsText(held, m)}.` }
  if (m.route === 'pool') return sellToPool(m, coins)
  if (m.route === 'ladder') return sellToPot(m, order)
  return { none: `$${m.coin.symbol} trades by listing now: switch to Limit to list yours at your price.` }
}

function sellToPool(m: CoinMarketPage, coins: bigint): Quote {
  const pool = poolIn(m)
  const sats = poolSellProceeds(pool.bsv, pool.coins, coins)
  if (sats < 1n) return { none: 'Those coins are worth less than a satoshi.' }
  return { coins, sats: Number(sats), via: 'its pool', impact: 1 - priceRatio(pool, sats, coins) }
}

function sellToPot({ coin }: CoinMarketPage, { coins, sellBack, sellBackError }: SellOrder): Quote {
  if (!sellBack) {
    return { none: sellBackError ? 'What its pot pays could not be read. Asking again…' : 'Reading what its pot pays…' }
  }
  if (!sellBack.sellBack)
    return { none: `$${coin.symbol}'s pot is from before selling back, so it sells by listing: switch to Limit.` }
  if (sellBack.canSell === 0) return { none: 'Nothing of it has been bought yet to sell back.' }
  if (sellBack.asked === 0 || !isOpen(sellBack))
    return { none: 'That is less than one step: selling back goes a whole step at a time.' }
  if (BigInt(sellBack.amt) > coins)
    return { none: 'Its pot asks for more coins than you typed. Try again in a moment.' }
  return {
    coins: BigInt(sellBack.amt),
    sats: sellBack.payout,
    via: 'selling back to its pot (whole steps, the most expensive first, less 2%)',
    sellBack,
  }
}
