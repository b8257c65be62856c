// The user's settings, kept in the wallet file.
import { setIndexerApiKey } from '#chain/indexer/requests.ts'
import { viableFee } from '#common/settings.ts'
import type { WalletSettings } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Changes some settings, and applies them at once. */
export function updateSettings(wallet: MasterWallet, patch: Partial<WalletSettings>): void {
  // Settings that the patch does not name keep their value.
  const settings = { ...wallet.settings, ...patch }
  // Stored before the calls below, since `openExplorer` is given no key of its own. The fee rate
  // is brought into its allowed range: 50 becomes 100.
  wallet.contents.settings = { ...settings, feePerKb: viableFee(settings.feePerKb) }
  if (patch.wocApiKey !== undefined) wallet.openExplorer()
  if (patch.indexerApiKey !== undefined) setIndexerApiKey(patch.indexerApiKey)
  // Nothing here waits for the books to be dropped.
  if (patch.addressBook === false) void wallet.dropBooks()
  if (patch.addressBook === true) {
    // Clears the signature and the time of the last pull in each record, so that neither counts as
    // up to date when the books are handled again.
    for (const record of wallet.books.values()) {
      record.sig = ''
      record.pulledAt = 0
    }
    wallet.bookSoon(1_000)
  }
}
