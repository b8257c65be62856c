import type { MasterWallet } from '../../master-wallet.ts'

/** Reads the chain again in the background. */
export function readAgain(wallet: MasterWallet): void {
  wallet.refresh(undefined, undefined, { background: true }).catch(() => {})
}
