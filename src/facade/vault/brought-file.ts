// A wallet file that took the place of this device's wallet. Somebody else may have made it, and told the user its
// password. If the user then adds a wallet of their own, the file must not decide who gets the money in it.
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { isOwnHost } from '../app-wallet/permissions/originators.ts'
import { session } from '../session.ts'

/** Set from the moment when such a file comes until a wallet is added to it. */
const BROUGHT = 'quenrix.wallet.brought'

export const noteBrought = (isBrought: boolean): void => void writeStored(BROUGHT, isBrought ? '1' : null)

/**
 * Saves wallets that were added. With the first one that is added to such a file, sites lose the trust that came with
 * it, and each payment only takes the coins of one wallet. Otherwise, change from the user's own wallet could go to the
 * wallet in front, which may be the stranger's.
 */
export async function saveWithoutTrust(
  engine: MasterWallet,
  added: readonly WalletSource[],
  save: () => Promise<void>,
): Promise<void> {
  const isFirst = readStored(BROUGHT) !== null && added.some(({ kind }) => kind !== 'watch')
  if (isFirst) forgetTrust(engine)
  await save()
  if (isFirst) noteBrought(false)
}

function forgetTrust(engine: MasterWallet): void {
  // The file may say something false about payments of the wallet that is added now.
  engine.woc.outlines.clear()
  engine.snapshot()
  if (engine.settings.spendFromAllWallets) engine.updateSettings({ spendFromAllWallets: false })
  for (const { id, originator, identity } of [...(session.permissions?.list() ?? [])])
    if (identity === undefined && !isOwnHost(originator)) session.permissions?.revoke(id)
}
