// The type of `window.quenrix`, through which screens and apps use the wallet. The functions return promises, except
// those that add a listener: they return a function that removes the listener. If a function fails, the error's message
// is for the user. Show it with `plainErrorText`, which takes out what only a developer could read.
import type { SendingStatus } from '../events.ts'
import type { AssetsOfWallet } from './facade-assets.ts'
import type {
  AppGroup,
  AssetsGroup,
  Brc100Group,
  BrowserGroup,
  ChainsGroup,
  MailGroup,
  MneeGroup,
  PayGroup,
  PaymailGroup,
  UpdateGroup,
} from './facade-services.ts'
import type { WalletCore } from './facade-wallet.ts'
import type { MoveProgress } from './payments.ts'
import type { ReadingStatus } from './reading.ts'
import type { ReadProgress, WalletState } from './wallet.ts'
import type { VaultFile } from './wallet-file.ts'

declare global {
  interface Window {
    quenrix: Quenrix
  }
}

export interface Quenrix {
  platform: 'mobile'
  vault: VaultGroup
  wallet: WalletGroup
  /** What web pages and apps are allowed to do with the wallet. */
  brc100: Brc100Group
  assets: AssetsGroup
  browser: BrowserGroup
  mail: MailGroup
  /** Payments to people. */
  pay: PayGroup
  paymail: PaymailGroup
  chains: ChainsGroup
  mnee: MneeGroup
  /** The phone itself. */
  app: AppGroup
  update: UpdateGroup
  /** A report on the app and the services it needs, as text. */
  diagnostics(): Promise<string>
  /** Calls the listener at every step of a long task. */
  onProgress: Subscribe<Progress>
  onChanged: Subscribe<WalletState>
  /**
   * Calls the listener whenever the progress of a reading changes, and with null once there is nothing more to show.
   */
  onReading: Subscribe<ReadingStatus | null>
  /** Calls the listener every second while `wallet.send` makes a payment, and with null at the end. */
  onSending: Subscribe<SendingStatus | null>
}

export type Subscribe<Told> = (listener: (told: Told) => void) => () => void

/** An answer, together with the wallet as it is at that moment. */
export type WithState<Answer> = Answer & { state: WalletState }

/** A record that the identity signed. `pub` and `sig` are hex. */
export type SignedRecord<Fields extends { p: string } = { p: string }> = Fields & { pub: string; sig: string }

export interface WalletGroup extends WalletCore, AssetsOfWallet {}

export type Progress = ReadProgress | BulkProgress | LocateProgress | LandProgress

/** How many pieces have been moved, listed or bought so far. */
export interface BulkProgress extends MoveProgress {
  phase: 'bulk'
}

/** How many keys have been compared in the search for an address. */
interface LocateProgress {
  phase: 'locate'
  done: number
  total: number
}

export interface LandProgress {
  phase: 'land'
  stage: 'founding' | 'drawing' | 'cards'
  done: number
  total: number
  said: string
}

/** The functions for the wallet file on this device. */
export interface VaultGroup {
  /** What can be known without the password. */
  status(): Promise<VaultStatus>
  /**
   * Creates the first wallet on this device. If a phrase, an export or a backup is given, restores the wallet from it.
   * If several are given, only the last of these parameters counts.
   */
  create(
    password: string,
    phrase?: string,
    yoursExport?: string,
    twetchPhrase?: string,
    backupText?: string,
  ): Promise<CreatedState>
  unlock(password: string): Promise<CreatedState>
  /** Notes that the user has written down this phrase, so that it is not shown again after the next unlock. */
  phraseWritten(phrase: string): Promise<true>
  lock(): Promise<true>
  /**
   * Replaces the wallet file with the copy from before the last save or, if that copy is damaged, with an older one.
   * The replaced file can be found with `keptFiles`.
   */
  restoreBackup(): Promise<true>
  /**
   * Puts the wallet file away, so that the user can start again with a new wallet. The file can be found with
   * `keptFiles`.
   */
  reset(): Promise<true>
  /** Offers the encrypted wallet file to the phone's share sheet. */
  exportFile(): Promise<SavedFile>
  /** Replaces the wallet file with another one. The replaced file can be found with `keptFiles`. */
  importFile(text: string): Promise<true>
  /**
   * Returns the times at which wallet files were replaced or put away, newest first. Each time identifies one of these
   * files.
   */
  keptFiles(): Promise<number[]>
  /** Returns the encrypted text of a file from `keptFiles`. */
  readKeptFile(since: number): Promise<string>
}

export interface VaultStatus {
  exists: boolean
  unlocked: boolean
  hint: VaultFile['hint'] | null
  hasBackup: boolean
  /** A sentence for the user if the last save was cut short, so that another copy of the wallet file was opened. */
  mended: string | null
  /** Why the wallet file cannot be opened. */
  unreadable?: string
  /** If the wallet file is unreadable: whether its earlier copy is missing or bad, too. null if that is unknown. */
  backup?: 'missing' | 'bad' | null
  /** A sentence for the user if the wallet file is in use, usually by another tab. */
  elsewhere?: string
}

export type CreatedState = WalletState & {
  /**
   * The phrase of a new wallet, until the user has written it down. After `create`, this can also be the phrase that
   * the user has just typed.
   */
  newRecoveryPhrase?: string
}

/** A file that was handed to the share sheet or downloaded. `path` is its name. */
export interface SavedFile {
  saved: true
  path: string
}
