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
  /** What those can spend now, in satoshis. */
  spendable: number
  /** A task of the user runs. */
  busy: boolean
  /** The chain is being read because the user asked. */
  refreshing: boolean
  /** Whether the user is one of its founders, and how the network's own wallet stands. */
  house: House
  /** Where the screen in front has room for the shell's own question; null where it has none. */
  questionPlace?: HTMLElement | null
  /** The latest step of a long task. */
  progress: Progress | null

  /** Runs a task of the user: the shell is busy meanwhile, and a failure stands in its error line. Then there is no answer. */
  run<Answer>(task: () => Promise<Answer>): Promise<Answer | undefined>
  /** The shell is busy as with `run`, but the answer or the failure goes to whoever asked: a screen that says itself what went wrong. */
  busyWith<Answer>(task: () => Promise<Answer>): Promise<Answer>
  /** Takes the wallet as a call of the facade gave it back. */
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

/** Those that the shell brings itself, and those of its table of screens. */
export type ShellDialog = 'wallets' | 'remove' | 'profile' | 'addWallet' | 'backup' | 'pocket'
