// Finds the coins that can pay for missing BSV, and how much BSV to buy.

import { chainAccountAddress } from '#chains/catalogue/coins.ts'
import { type ChainPrices, fetchChainPrices } from '#chains/catalogue/prices.ts'
import type { ZortaBsvQuote } from '#chains/swap/checkout.ts'
import { LEAST_SATS, type PayAssets, zortaPayAssets } from '#chains/swap/offers.ts'
import { ZORTA_ASSET_OF_CHAIN, type ZortaChain } from '#chains/swap/zorta.ts'
import { within } from '#common/clock.ts'
import type { ChainBalances } from '#common/types/facade-services.ts'
import { readSatsPerUsd } from '#reader/rate.ts'

/** How many satoshis to buy on top of what the payment lacks, for network fees. */
const COVER_MARGIN_SATS = 1_000
const COVER_COINS: readonly ZortaChain[] = ['sol', 'hype', 'bells']

/** How much of each coin has to stay in the wallet: for fees and, on Solana, the least that an address must hold. */
const COVER_FEE_RESERVE: Readonly<Record<ZortaChain, number>> = { sol: 0.0009, hype: 0.0002, bells: 0.01 }

/** How long to wait for the balances on other chains. Coins whose chain has not answered by then are not offered. */
const BALANCES_WAIT_MS = 5_000

const NOTHING_TAKEN: PayAssets = { assets: [], minSat: LEAST_SATS }

export interface CoverCoin {
  chain: ZortaChain
  asset: (typeof ZORTA_ASSET_OF_CHAIN)[ZortaChain]
  /** This wallet's address on that chain. */
  address: string
  /** Whole coins, decimal text. */
  holds: string
  /** What one coin is worth in dollars; null if unknown. */
  price: number | null
}

export interface CoverOffer {
  coins: CoverCoin[]
  /** The wallet that receives the BSV. */
  sourceId: string | null
  /** The partner's smallest order, in satoshis. */
  least: number
  /** Satoshis for a dollar; 0 when not known. */
  rate: number
}

/** How many satoshis to buy if a payment lacks `need` satoshis. */
export const coverTarget = (need: number, least = LEAST_SATS): number =>
  Math.max(Math.ceil(least), Math.ceil(need) + COVER_MARGIN_SATS)

/** How many satoshis to buy for an amount in dollars; null if the price of BSV is unknown. */
export const dollarTarget = (dollars: number, { rate, least }: CoverOffer): number | null =>
  rate > 0 ? coverTarget(Math.ceil(dollars * rate), least) : null

/** Whether the wallet holds enough of the coin for the quote and for `COVER_FEE_RESERVE`, which stays in the wallet. */
export const canPay = ({ chain, holds }: CoverCoin, quote: ZortaBsvQuote): boolean =>
  Number(holds) >= Number(quote.amount) + COVER_FEE_RESERVE[chain]

async function readBalances(): Promise<Partial<ChainBalances>> {
  const told: Partial<ChainBalances> = {}
  const all = window.quenrix.chains.balances((chain, balance) => {
    told[chain] = balance
  })
  return within(BALANCES_WAIT_MS, all, told)
}

/**
 * Returns the coins that the wallet holds and our partner accepts. `need` is how many satoshis the payment lacks; null
 * if that is unknown. Returns null if there are no such coins, or if neither `need` nor the price of BSV is known.
 */
export async function readOffer(need: number | null): Promise<CoverOffer | null> {
  const { chains } = window.quenrix
  if (!chains) return null
  const [accounts, balances, { assets, minSat: least }, rate, prices] = await Promise.all([
    chains.accounts().catch(() => null),
    readBalances().catch(() => null),
    zortaPayAssets().catch(() => NOTHING_TAKEN),
    readSatsPerUsd().catch(() => 0),
    fetchChainPrices().catch((): ChainPrices => ({})),
  ])
  if (!accounts) return null
  const coins = COVER_COINS.flatMap((chain): CoverCoin[] => {
    const asset = ZORTA_ASSET_OF_CHAIN[chain]
    const address = chainAccountAddress(accounts, chain)
    const holds = balances?.[chain]
    if (!address || !assets.includes(asset) || !holds || !(Number(holds) > 0)) return []
    return [{ chain, asset, address, holds, price: prices[chain] ?? null }]
  })
  if (coins.length === 0 || (need === null && rate === 0)) return null
  return { coins, sourceId: accounts.sourceId, least, rate }
}
