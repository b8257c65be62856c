import type { WalletState } from '#common/types/wallet.ts'
import type { WalletFile } from './wallet-file.ts'

/** The props of the lock screen's two forms: one opens a wallet, the other creates one. */
export interface FormProps {
  file: WalletFile
  /** Whether the user has just restored a wallet file. The wallet now opens with that file's password. */
  restored: boolean
  /** Whether the user has just started over, because they could not open their wallet. */
  startedOver: boolean
  /**
   * Called with the new value of `restored` when the wallet file on this device has changed, or another tab has opened
   * it.
   */
  onFileChange: (restored: boolean) => void
  /** Called with the opened wallet. If there is a new recovery phrase, the user still has to write it down. */
  onUnlocked: (wallet: WalletState, newRecoveryPhrase?: string) => void
}
