import { USDC_ETH } from '#chains/usdc-addresses.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { BellsLedger } from './bells.ts'
import { EvmLedger } from './evm.ts'
import { HyperliquidLedger } from './hyperliquid.ts'
import { SaitoLedger } from './saito.ts'
import { SolanaLedger } from './solana.ts'

/** A token with a contract on HyperEVM. */
export const PURR = '0x9b498c3c8a0b8cd8ba1d9851d40d186f1872b44e'

/** The balances of one coin on another chain, by address and in the coin's smallest unit. */
interface Purse {
  balance(address: string): bigint
  /** Makes money out of nothing, for the faucet and for services that pay the user, such as the swap partner. */
  pay(address: string, units: bigint): void
  /** Takes everything away, as if it had been spent elsewhere. */
  empty(address: string): void
}

const counted = (get: Purse['balance'], set: Purse['pay']): Purse => ({
  balance: get,
  pay: (address, units) => set(address, get(address) + units),
  empty: (address) => set(address, 0n),
})

export function newChains() {
  const solana = new SolanaLedger()
  const hyperEvm = new EvmLedger(999n, PURR)
  const ethereum = new EvmLedger(1n, USDC_ETH)
  const bells = new BellsLedger()
  const saito = new SaitoLedger()
  const hyperliquid = new HyperliquidLedger()
  const coins: Readonly<Record<ChainId, Purse>> = {
    sol: counted(
      (address) => solana.lamports(address),
      (address, units) => solana.setLamports(address, units),
    ),
    usdcSol: counted(
      (address) => solana.usdc(address),
      (address, units) => solana.setUsdc(address, units),
    ),
    hype: hyperEvm.coin,
    eth: ethereum.coin,
    usdcEth: ethereum.token,
    bells,
    saito,
    usdcHl: counted(
      (address) => hyperliquid.accounts(address).perps + hyperliquid.accounts(address).spot,
      (address, units) => hyperliquid.set(address, { perps: 0n, spot: units }),
    ),
  }
  return { solana, hyperEvm, ethereum, bells, saito, hyperliquid, coins }
}

export type Chains = ReturnType<typeof newChains>
