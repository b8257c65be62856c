// window.quenrix: the only door through which screens and apps reach the wallet. Every member of a group returns a
// promise, except those that add a listener: they return the function that removes it. The message of a failure is a
// sentence for the user. Every member is always there, except for the Tor switch on devices that have none.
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
  /** Web pages and apps that use the wallet: what they may do. */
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
  /** The steps of long tasks. */
  onProgress: Subscribe<Progress>
  onChanged: Subscribe<WalletState>
  /** null when nothing is being read any more. */
  onReading: Subscribe<ReadingStatus | null>
  /** Every second while a payment is made, then null. */
  onSending: Subscribe<SendingStatus | null>
}

export type Subscribe<Told> = (listener: (told: Told) => void) => () => void

/** An answer, together with the wallet as it is at that moment. */
export type WithState<Answer> = Answer & { state: WalletState }

/** A record that the identity signed. `pub` and `sig` are hex. */
export type SignedRecord<Fields extends { p: string } = { p: string }> = Fields & { pub: string; sig: string }

export interface WalletGroup extends WalletCore, AssetsOfWallet {}

export type Progress = ReadProgress | BulkProgress | LocateProgress | LandProgress

/** Pieces being moved, listed or bought. */
export interface BulkProgress extends MoveProgress {
  phase: 'bulk'
}

/** Keys compared while an address is looked for. */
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

/** The wallet on this device. */
export interface VaultGroup {
  /** What can be known without the password. */
  status(): Promise<VaultStatus>
  /**
   * Creates the first wallet from the phrase, export or backup that is given (the last one, if there are several), or
   * makes a new one.
   */
  create(
    password: string,
    phrase?: string,
    yoursExport?: string,
    twetchPhrase?: string,
    backupText?: string,
  ): Promise<CreatedState>
  unlock(password: string): Promise<CreatedState>
  /** The user has written down these words: they are not shown at the next unlock. */
  phraseWritten(phrase: string): Promise<true>
  lock(): Promise<true>
  /** Opens the copy kept before the last save; the present file is kept aside. */
  restoreBackup(): Promise<true>
  /** Moves the wallet aside, so that the device can start over. */
  reset(): Promise<true>
  /** Hands the sealed wallet file to the phone's share sheet. */
  exportFile(): Promise<SavedFile>
  /** Takes a sealed wallet file in place of the present one, which is kept aside. */
  importFile(text: string): Promise<true>
  /** The wallet files that were kept aside, newest first, each by the time when it was put there. */
  keptFiles(): Promise<number[]>
  /** The sealed text of one of these files, just as if the user had chosen it on their device. */
  readKeptFile(since: number): Promise<string>
}

export interface VaultStatus {
  exists: boolean
  unlocked: boolean
  hint: VaultFile['hint'] | null
  hasBackup: boolean
  /** What happened, if the last save was cut short and another copy was opened. */
  mended: string | null
  /** Why the wallet file cannot be opened. */
  unreadable?: string
  /** The state of the copy kept before an unreadable file; null if it could not be looked at. */
  backup?: 'missing' | 'bad' | null
  /** Says that the wallet is open in another tab. */
  elsewhere?: string
}

export type CreatedState = WalletState & {
  /** For the user to write down; missing if no native wallet was made, or the words are already written down. */
  newRecoveryPhrase?: string
}

/** A file that was written and handed to the share sheet. */
export interface SavedFile {
  saved: true
  path: string
}
