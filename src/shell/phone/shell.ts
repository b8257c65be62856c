// What the screens can use of the app around them.
import type { ShellTab } from '#common/events.ts'
import type { Progress } from '#common/types/facade.ts'
import type { RefreshOptions } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import type { House } from '../notes/house.ts'
import type { ShownSummary } from './wallets/shown-wallets.ts'

export interface Shell {
  wallet: WalletState
  /** The id of the wallet that the user has chosen; null if all wallets are shown together. */
  focus: string | null
  /** The contents of the chosen wallet, or of all wallets. */
  shown: ShownSummary
  shownSourceIds: string[]
  /** The wallets that payments are made from. */
  payingSourceIds: string[]
  /** What the paying wallets can spend now, in satoshis. */
  spendable: number
  /** Whether a task that the user has started is still running. */
  busy: boolean
  /** Whether a reading of the chain that the shell has started is running, such as the one after an unlock. */
  refreshing: boolean
  /** Whether the user is one of the network's founders. If so, also whether the network's own wallet needs money. */
  house: House
  /** The element in which to ask about the user's identity on websites; null if the present screen has none. */
  questionPlace?: HTMLElement | null
  /** How far a long task is; null if none is running. */
  progress: Progress | null

  /**
   * Runs a task that the user has started. `busy` is true until it ends. If it fails, an error message is shown at the
   * top of the screen, and the result is undefined.
   */
  run<Answer>(task: () => Promise<Answer>): Promise<Answer | undefined>
  /** Like `run`, but the caller gets the failure: for screens that show it themselves. */
  busyWith<Answer>(task: () => Promise<Answer>): Promise<Answer>
  /** Shows the new state of the wallet, which many functions of `window.quenrix.wallet` return. */
  onState(wallet: WalletState): void
  refresh(options?: RefreshOptions): Promise<void>
  /** Shows an error message at the top of the screen; null removes it. */
  onError(text: string | null): void
  /** Shows a short message on any screen. It disappears after a moment, unless it is an error. */
  onNote(text: string, isError?: boolean): void
  go(tab: ShellTab): void
  /** Opens a dialog; `of` says what it is about, such as a wallet's id. */
  open(dialog: ShellDialog, of?: string): void
  /** Closes the dialog that is open. */
  close(): void
  /** Shows the recovery phrase of a new wallet, so that the user can write it down. */
  showPhrase(phrase: string): void
  lock(): Promise<void>
}

/** The dialogs that `open` can show. */
export type ShellDialog = 'wallets' | 'remove' | 'profile' | 'addWallet' | 'backup' | 'pocket'
