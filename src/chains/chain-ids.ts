// The coins of other chains that the wallet holds and sends.
import type { ChainId } from '#common/types/facade-services.ts'

/** Decimal places of each coin. Hyperliquid's exchange counts USDC to 8 places, not to the token's own 6. */
export const DECIMALS: Readonly<Record<ChainId, number>> = {
  sol: 9,
  hype: 18,
  bells: 8,
  eth: 18,
  usdcEth: 6,
  usdcSol: 6,
  saito: 8,
  usdcHl: 8,
}

export const CHAIN_IDS = Object.keys(DECIMALS) as ChainId[]

export const isChainId = (value: unknown): value is ChainId => CHAIN_IDS.some((id) => id === value)
