// The fee rate of the wallet's payments.
import { fetchFeePolicy } from '#chain/broadcast/fee-policy.ts'
import { DEFAULT_FEE_PER_KB } from '#chain/payments/fee.ts'
import { now } from '#common/clock.ts'
import { FEE_POLICY_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Satoshis per 1,000 bytes: what the miners ask for, or what the user set if that is more. */
export function feePerKb({ settings, policyFeePerKb }: MasterWallet): number {
  const own = Number(settings.feePerKb)
  return Math.max(policyFeePerKb, own > 0 && Number.isFinite(own) ? own : DEFAULT_FEE_PER_KB)
}

/** Returns the fee rate. If the miners were asked more than `maxAgeMs` ago, asks them again first. */
export async function syncFeePolicy(wallet: MasterWallet, maxAgeMs = FEE_POLICY_MS): Promise<number> {
  if (now() - wallet.policyAt >= maxAgeMs) {
    wallet.policyFeePerKb = await fetchFeePolicy()
    wallet.policyAt = now()
  }
  return wallet.feePerKb()
}
