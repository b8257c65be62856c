import type { MasterWallet } from '../master-wallet.ts'

/** Resolves when no read of the chain is under way, even if the reads have failed. */
export async function settled(wallet: MasterWallet): Promise<void> {
  while (wallet.refreshRun || wallet.assetsRun) await Promise.allSettled([wallet.refreshRun, wallet.assetsRun])
}
