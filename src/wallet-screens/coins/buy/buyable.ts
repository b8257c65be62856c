import type { AssetRef } from '#common/types/coins.ts'

/** The coins that are sold for dollars. */
const BUYABLE_CHAINS = ['sol', 'eth', 'usdcSol', 'usdcEth'] as const
export type BuyableChain = (typeof BUYABLE_CHAINS)[number]

export const isBuyable = (chain: string): chain is BuyableChain => BUYABLE_CHAINS.some((id) => id === chain)

/** Whether an asset can be bought with dollars. BSV can, by way of SOL. */
export const canBuy = (asset: AssetRef): boolean =>
  asset.kind === 'bsv' || (asset.kind === 'chain' && isBuyable(asset.chain))
