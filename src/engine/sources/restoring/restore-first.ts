// Sets up the first wallet on a device from something that already exists.
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { checkedPhrase } from '../native.ts'

/** Opens a phrase as the kind of wallet that used it, or as both. A phrase that nobody used becomes the app's own. */
export async function restoreFirst(
  wallet: MasterWallet,
  phrase: string,
  onProgress?: OnProgress,
): Promise<{ source: WalletSource; yours: WalletSource | null }> {
  const words = checkedPhrase(phrase)
  const [quenrix, yours] = await Promise.all([wallet.probeQuenrixPhrase(words), wallet.probeYoursPhrase(words)])
  const addYours = () => wallet.addMnemonic(words, 'Yours', onProgress, '', 'imported', { yours: true })
  // Only leave out this app's own addresses if the chain clearly says that they were never used: a Yours wallet would
  // not show money there.
  if (yours.used && !quenrix.used && !quenrix.unanswered) {
    const source = await addYours()
    wallet.setIdentitySource(source.id)
    return { source, yours: source }
  }
  const { source } = await wallet.createNativeWallet('Quenrix', words)
  // The words may come from any wallet, so the next search looks everywhere that wallets keep their keys.
  source.walkAll = true
  return { source, yours: yours.used ? await addYours().catch(() => null) : null }
}

/** Opens the phrase of a Twetch account, and also makes a new wallet with a phrase of its own. */
export async function restoreFirstFromTwetch(
  wallet: MasterWallet,
  phrase: string,
  onProgress?: OnProgress,
): Promise<{ source: WalletSource; twetch: WalletSource; recoveryPhrase: string }> {
  const words = checkedPhrase(phrase)
  const { source, recoveryPhrase } = await wallet.createNativeWallet('Quenrix')
  return { source, twetch: await wallet.addTwetch(words, '', onProgress), recoveryPhrase }
}

/** Opens the key export of a Yours wallet as the wallet the user is on. */
export async function restoreFirstFromYours(
  wallet: MasterWallet,
  exportText: string,
  onProgress?: OnProgress,
): Promise<WalletSource> {
  const source = await wallet.addYours(exportText, 'Yours', onProgress)
  wallet.setIdentitySource(source.id)
  return source
}
