import type { AssetRef } from '#common/types/coins.ts'

/** The coins that are sold for dollars. */
const BUYABLE_CHAINS = ['sol', 'eth', 'usdcSol', 'usdcEth'] as const
export type BuyableChain = (typeof BUYABLE_CHAINS)[number]

export const isBuyable = (chain: string): chain is BuyableChain => BUYABLE_CHAINS.some((id) => id === chain)

/** BSV is bought as SOL and swapped. */
export const canBuy = (asset: AssetRef): boolean =>
  asset.kind === 'bsv' || (asset.kind === 'chain' && isBuyable(asset.chain))
