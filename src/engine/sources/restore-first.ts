// The first wallet on a device, from a phrase that already exists.
import { Failure } from '#common/errors.ts'
import type { ReadProgress, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { checkedPhrase } from './native.ts'

/** Opens a phrase as the kind of wallet that used it; a phrase that nobody used becomes the app's own. */
export async function restoreFirst(
  wallet: MasterWallet,
  phrase: string,
  _onProgress?: (progress: ReadProgress) => void,
): Promise<{ source: WalletSource; yours: WalletSource | null }> {
  const words = checkedPhrase(phrase)
  const [quenrix, yours] = await Promise.all([wallet.probeQuenrixPhrase(words), wallet.probeYoursPhrase(words)])
  if (yours.used && !quenrix.used)
    throw new Failure('invalid', 'That phrase belongs to a Yours wallet, which cannot be opened here yet.')
  const { source } = await wallet.createNativeWallet('Quenrix', words)
  return { source, yours: null }
}
