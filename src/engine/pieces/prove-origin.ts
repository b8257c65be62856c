/*
 * Builds a piece's path back to its inscription through the explorer, then checks it against block
 * headers from the wallet. A path that can't be built and one that doesn't hold both end as `ok:
 * false` with a reason.
 */
import { buildProvenance, type ProvenancePackage } from '#chain/provenance/build.ts'
import { headerChainTracker } from '#chain/provenance/header-chain-tracker.ts'
import { type ProvenanceCheck, verifyProvenance } from '#chain/provenance/verify.ts'
import { messageOf } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'

type OriginProof =
  (Extract<ProvenanceCheck, { ok: true }> & { provenance: ProvenancePackage }) | Extract<ProvenanceCheck, { ok: false }>

/** Follows a piece back to its inscription, checking each step against the blocks. If that fails, returns why. */
export async function proveOrigin(wallet: MasterWallet, outpoint: string): Promise<OriginProof> {
  let provenance: ProvenancePackage
  try {
    provenance = await buildProvenance(outpoint, wallet.woc)
  } catch (error) {
    return { ok: false, reason: messageOf(error) }
  }
  const chainTracker = headerChainTracker(
    (height) => wallet.blockHeader(height),
    () => wallet.chainHeight(),
  )
  // Stands outside the `try`, so an error thrown here reaches the caller.
  const check = await verifyProvenance(provenance.tip, provenance, { chainTracker })
  return check.ok ? { ...check, provenance } : check
}
