// Which coins can cover a shortfall of BSV, and how much BSV to ask for.

import { chainAccountAddress } from '#chains/catalogue/coins.ts'
import { type ChainPrices, fetchChainPrices } from '#chains/catalogue/prices.ts'
import type { ZortaBsvQuote } from '#chains/swap/checkout.ts'
import { LEAST_SATS, type PayAssets, zortaPayAssets } from '#chains/swap/offers.ts'
import { ZORTA_ASSET_OF_CHAIN, type ZortaChain } from '#chains/swap/zorta.ts'
import { within } from '#common/clock.ts'
import type { ChainBalances } from '#common/types/facade-services.ts'
import { readSatsPerUsd } from '#reader/rate.ts'

/** Added to the BSV that is needed: the payment's fee may rise, and the next payment has one, too. */
const COVER_MARGIN_SATS = 1_000
const COVER_COINS: readonly ZortaChain[] = ['sol', 'hype', 'bells']

/** What has to stay, in whole coins: the other chain's own fee, and what Solana makes an address keep. */
const COVER_FEE_RESERVE: Readonly<Record<ZortaChain, number>> = { sol: 0.0009, hype: 0.0002, bells: 0.01 }

/**
 * How long to wait for the balances, since the payment waits, too. If a chain is silent for longer, only its own coin
 * is left out.
 */
const BALANCES_WAIT_MS = 5_000

const NOTHING_TAKEN: PayAssets = { assets: [], minSat: LEAST_SATS }

export interface CoverCoin {
  chain: ZortaChain
  asset: (typeof ZORTA_ASSET_OF_CHAIN)[ZortaChain]
  /** This wallet's address on that chain. */
  address: string
  /** Whole coins, decimal text. */
  holds: string
  /** What one coin is worth in dollars; null while unknown. */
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

/** The satoshis to ask the partner for. */
export const coverTarget = (need: number, least = LEAST_SATS): number =>
  Math.max(Math.ceil(least), Math.ceil(need) + COVER_MARGIN_SATS)

/**
 * The satoshis to ask the partner for if the user wants an amount in dollars; null while nobody knows what a dollar is
 * worth.
 */
export const dollarTarget = (dollars: number, { rate, least }: CoverOffer): number | null =>
  rate > 0 ? coverTarget(Math.ceil(dollars * rate), least) : null

/** Whether the wallet holds enough of the coin for the quote and for the fee of the coin's chain. */
export const canPay = ({ chain, holds }: CoverCoin, quote: ZortaBsvQuote): boolean =>
  Number(holds) >= Number(quote.amount) + COVER_FEE_RESERVE[chain]

async function readBalances(): Promise<Partial<ChainBalances>> {
  const told: Partial<ChainBalances> = {}
  const all = window.quenrix.chains.balances((chain, balance) => {
    told[chain] = balance
  })
  return within(BALANCES_WAIT_MS, all, told)
}

/** What the user can be offered for a payment that lacks `need` satoshis; null if there is nothing. */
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
