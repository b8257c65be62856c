import type { WalletState } from '#common/types/wallet.ts'
import type { WalletFile } from './wallet-file.ts'

/** What both forms of the lock screen are given. */
export interface FormProps {
  file: WalletFile
  /** A wallet file was just put in place; its password opens it. */
  restored: boolean
  /** There was a wallet a moment ago, and its user could not open it. */
  startedOver: boolean
  /** Looks at the file on this device again. */
  onFileChange: (restored: boolean) => void
  /** Takes the opened wallet, and a new phrase that is still to be written down. */
  onUnlocked: (wallet: WalletState, newRecoveryPhrase?: string) => void
}
