import type { WalletState } from '#common/types/wallet.ts'
import type { WalletFile } from './wallet-file.ts'

/** The props of the lock screen's two forms: one opens a wallet, the other creates one. */
export interface FormProps {
  file: WalletFile
  /** Whether the user has just restored a wallet file. The wallet now opens with that file's password. */
  restored: boolean
  /** Whether the user has just removed a wallet that they could not open. */
  startedOver: boolean
  /** Called when the wallet file on this device has changed. `restored` says whether another file took its place. */
  onFileChange: (restored: boolean) => void
  /** Called with the opened wallet. If there is a new recovery phrase, the user still has to write it down. */
  onUnlocked: (wallet: WalletState, newRecoveryPhrase?: string) => void
}
