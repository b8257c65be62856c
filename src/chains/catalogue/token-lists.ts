import type { ChainToken } from './chain-token.ts'
import { ethereumTokens } from './ethereum-tokens.ts'
import { hyperliquidTokens } from './hyperliquid-tokens.ts'
import { solanaTokens } from './solana-tokens.ts'

/** A list is null if it could not be read, or if the wallet has no address on that chain. */
export type ChainTokenLists = Record<ChainToken['chain'], ChainToken[] | null> & {
  /** Chains whose list could only be read in part. */
  partly?: readonly ChainToken['chain'][]
}

/** Reads the tokens of a Solana and a 0x address from all services at once. */
export async function chainTokenLists(owner: { sol: string | null; evm: string | null }): Promise<ChainTokenLists> {
  const read = <List>(address: string | null, list: (address: string) => Promise<List>) =>
    address ? list(address).catch(() => null) : null
  const [sol, eth, hype] = await Promise.all([
    read(owner.sol, solanaTokens),
    read(owner.evm, ethereumTokens),
    read(owner.evm, hyperliquidTokens),
  ])
  return { sol, eth, hype: hype?.rows ?? null, ...(hype?.isWhole === false && { partly: ['hype'] }) }
}
