import type { MasterWallet } from '../../master-wallet.ts'

/** Reads the chain again while the caller goes on. */
export function readAgain(wallet: MasterWallet): void {
  wallet.refresh(undefined, undefined, { background: true }).catch(() => {})
}
