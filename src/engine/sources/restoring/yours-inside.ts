// Finds wallets whose phrase the Yours wallet has used as well, and adds that Yours identity as a wallet of its own.
import { Failure } from '#common/errors.ts'
import type { HiddenYours } from '#common/types/facade-wallet.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { findSource } from '../list.ts'

/**
 * Looks in every wallet, except those in `skipIds`, for a Yours identity that is not in the app yet. A wallet for which
 * the chain gave no answer is in neither list.
 */
export async function yoursHidden(wallet: MasterWallet, skipIds: readonly string[] = []): Promise<HiddenYours> {
  const found = new Map<string, HiddenYours['found'][number]>()
  const checked: string[] = []
  for (const { id, label } of wallet.sources) {
    if (skipIds.includes(id)) continue
    const probe = await wallet.probeYoursIn(id)
    if (!probe || probe.already || !(probe.used || probe.unanswered)) checked.push(id)
    else if (probe.used && !found.has(probe.identityAddress))
      found.set(probe.identityAddress, { sourceId: id, label, identityAddress: probe.identityAddress })
  }
  return { found: [...found.values()], checked }
}

/** Adds the Yours identity inside a wallet's phrase as a wallet of its own. */
export async function addYoursFrom(
  wallet: MasterWallet,
  sourceId: string,
  label = 'Yours',
  onProgress?: OnProgress,
): Promise<WalletSource> {
  const source = findSource(wallet, sourceId)
  const probe = await wallet.probeYoursIn(sourceId)
  if (!probe) throw new Failure('invalid', `"${source.label}" has no Yours identity of its own to add.`)
  if (probe.already) throw new Failure('invalid', 'That Yours identity is already a wallet here.')
  return wallet.addMnemonic(source.secret, label, onProgress, source.passphrase, 'imported', { yours: true })
}
