// What the shell gives the screens inside it.
import type { ShellTab } from '#common/events.ts'
import type { Progress } from '#common/types/facade.ts'
import type { RefreshOptions } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import type { House } from '../notes/house.ts'
import type { ShownSummary } from './wallets/shown-wallets.ts'

export interface Shell {
  wallet: WalletState
  /** The one wallet in use; null for all of them. */
  focus: string | null
  /** What the shown wallets hold: the one in focus, or all. */
  shown: ShownSummary
  shownSourceIds: string[]
  /** The wallets that payments are made from. */
  payingSourceIds: string[]
  /** What the paying wallets can spend now, in satoshis. */
  spendable: number
  /** Whether a task of the user is running. */
  busy: boolean
  /** The chain is being read because the user asked. */
  refreshing: boolean
  /** Whether the user is one of the network's founders and, if so, whether the network's wallet runs low. */
  house: House
  /** Where the screen in front has room for the shell's own question; null where it has none. */
  questionPlace?: HTMLElement | null
  /** The latest step of a long task. */
  progress: Progress | null

  /**
   * Runs a task for the user. The shell is busy until it ends; if the task fails, the error line says why, and the
   * result is undefined.
   */
  run<Answer>(task: () => Promise<Answer>): Promise<Answer | undefined>
  /** Like `run`, but the caller gets the failure: for screens that show it themselves. */
  busyWith<Answer>(task: () => Promise<Answer>): Promise<Answer>
  /** Shows the wallet that a call of the facade has returned. */
  onState(wallet: WalletState): void
  refresh(options?: RefreshOptions): Promise<void>
  /** Puts a sentence in the error line; null clears it. */
  onError(text: string | null): void
  /** Says something whichever screen is in front: for a moment, or in the error line. */
  onNote(text: string, isError?: boolean): void
  go(tab: ShellTab): void
  /** Opens a dialog; `of` says what it is about, such as a wallet's id. */
  open(dialog: ShellDialog, of?: string): void
  /** Closes the dialog that is open. */
  close(): void
  /** Shows a new wallet's words once, to be written down. */
  showPhrase(phrase: string): void
  lock(): Promise<void>
}

/** The shell's own dialogs, and those from its table of screens. */
export type ShellDialog = 'wallets' | 'remove' | 'profile' | 'addWallet' | 'backup' | 'pocket'
