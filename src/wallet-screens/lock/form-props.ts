import type { WalletState } from '#common/types/wallet.ts'
import type { WalletFile } from './wallet-file.ts'

/** What both forms of the lock screen are given. */
export interface FormProps {
  file: WalletFile
  /** Whether a wallet file was just put in place, so that its password opens the wallet. */
  restored: boolean
  /** Whether the user has just started over, since they could not open their wallet. */
  startedOver: boolean
  /** Reads the wallet file on this device again. `restored`: whether a wallet file was put in place. */
  onFileChange: (restored: boolean) => void
  /** Takes the opened wallet, and a new phrase that is still to be written down. */
  onUnlocked: (wallet: WalletState, newRecoveryPhrase?: string) => void
}
