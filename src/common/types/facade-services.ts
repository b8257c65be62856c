// The smaller groups of window.quenrix: apps and their permissions, content, mail, payments to people, other coins, and
// the phone itself. `reader` is the address of the maker's network server.
import type { PermissionGrant } from './app-wallet.ts'
import type { SignedRecord, Subscribe } from './facade.ts'

export interface Brc100Group {
  status(): Promise<Brc100Status>
  revoke(grantId: string): Promise<true>
  revokeApp(originator: string): Promise<true>
  /** Trusts a site for good: it may spend this many satoshis, and do most other things, without asking. */
  trustApp(originator: string, allowance: number): Promise<true>
  /** The calls that pages make while a wallet is open, whether they are answered or refused. */
  onCall: Subscribe<AppCall>
}

export interface Brc100Status {
  running: false
  port: 0
  error: null
  grants: PermissionGrant[]
  trusted: PermissionGrant[]
  log: never[]
}

export interface AppCall {
  method: string
  originator: string
  ok: boolean
  error?: string
}

export interface AssetsGroup {
  /** Finds out what a reference to content on chain leads to, and at which address it can be shown. */
  resolveImage(reference: string): Promise<ResolvedContent>
  checkModel(url: string): Promise<ModelCheck>
  /** A 3D model with all its parts, as a data address. */
  modelData(url: string): Promise<string>
  /** A picture as a data address. */
  imageData(url: string): Promise<string>
}

export interface ResolvedContent {
  url: string | null
  contentType: string | null
  /** How many other references had to be followed to reach the content. */
  hops: number
  kind: 'image' | 'model' | 'video' | 'html' | 'text' | 'unknown'
}

export interface ModelCheck {
  loadable: boolean
  /** Hosts that did not answer, or that are not asked because they may belong to the model's sender. */
  missingHosts: string[]
  reason: string | null
}

export interface BrowserGroup {
  /** Always empty, because a phone has no preload script. */
  preloadPath(): Promise<string>
}

export interface UnreachedPerson {
  to: string
  error: string
  /**
   * The name leads to nobody, or its domain takes no mail or gives no answer. If this is missing, the network may be
   * the reason for the failure.
   */
  isNobody?: boolean
}

export interface MailGroup {
  send(request: MailRequest): Promise<{ sent: string[]; failed: UnreachedPerson[]; mail: MailRecord }>
  /** Newest first. */
  list(reader?: string): Promise<ReceivedMail[]>
  /** Removes mails from the box, once the device has stored them. If it can't store them, they stay in the box. */
  ack(ids: string[]): Promise<void>
}

export interface MailRequest {
  /** Names, numbers, or mail addresses such as "sam@example.com". */
  to: string[]
  from: string
  subject: string
  text: string
  inReplyTo?: string | null
  reader?: string
}

export type MailRecord = SignedRecord<{
  p: 'vykmail'
  from: string
  to: string[]
  subject: string
  text: string
  inReplyTo: string | null
  t: number
}>

export interface ReceivedMail {
  id: string
  mail: MailRecord
  verified: boolean
  /** Why the mail is not verified. */
  why?: string
  /**
   * Set if the network did not say who wrote the letter. Read the letters again later: this one may turn out to be
   * genuine.
   */
  isUnsure?: true
  senderKey: string
}

/** How the user typed the amount of a payment. */
export interface TypedIn {
  /**
   * Whether the user typed BSV. Two payments that were both typed in BSV only count as the same if their amounts are
   * equal. An amount typed in dollars may be a little different each time.
   */
  isExact?: boolean
}

export interface PayGroup {
  /**
   * Pays a person, given by their identity key, name, number or name@domain. If the same payment had already gone out
   * without the user hearing of it, nothing is paid now, and `before` is the time of that payment.
   */
  send(
    reader: string | undefined,
    to: string,
    satoshis: number,
    typed?: TypedIn,
  ): Promise<{ to: Payee; amount: number; before?: number }>
  waiting(reader?: string): Promise<WaitingPayment[]>
  accept(reader: string | undefined, payment: WaitingPayment): Promise<unknown>
  /**
   * Sends the money back, less the fees. If hardly anything would be left, or if the payment does not really pay this
   * wallet, only takes it off the list, and returns false.
   */
  decline(reader: string | undefined, payment: WaitingPayment): Promise<unknown>
}

export interface Payee {
  identityKey: string
  name: string | null
  number: number | null
}

export interface WaitingPayment {
  messageId: string
  /** Identity key of the payer. */
  sender: string
  token: { amount: number; [field: string]: unknown }
  /** The host where the payment waits, if not the usual one. */
  host?: string
  /** The user's own money: they had paid somebody, who sent it back. */
  isReturned?: true
  /** Whether the chain has the payment. Only set if so many payments wait that some may be invented. */
  isOnChain?: true
}

export interface PaymailGroup {
  /**
   * Adds to the wallet what was paid to the user's paymail addresses. `taken` has only the payments that are new to the
   * wallet.
   */
  take(reader?: string): Promise<{ taken: PaymailTaken[]; failed: PaymailFailed[] }>
  mine(reader?: string): Promise<string[]>
  /**
   * Pays to a paymail address. `told` says whether the receiver's host accepted the transaction; if not, `why` has the
   * reason. If the same payment had already gone out without the user hearing of it, nothing is paid now, and `before`
   * is the time of that payment.
   */
  send(
    reader: string | undefined,
    to: string,
    satoshis: number,
    typed?: TypedIn,
  ): Promise<{ txid: string; to: string; satoshis: number; told: boolean; why?: string; before?: number }>
}

export interface PaymailTaken {
  txid: string
  vout: number
  satoshis: number
  sender: string | null
  note: string | null
}

export interface PaymailFailed {
  txid: string
  vout: number
  satoshis: number
  why: string
}

export type ChainId = 'sol' | 'hype' | 'bells' | 'eth' | 'usdcEth' | 'usdcSol' | 'saito' | 'usdcHl'

/** Amounts are decimal texts in whole coins, such as "0.5". */
export interface ChainsGroup {
  accounts(): Promise<ChainAddresses>
  /**
   * Returns all balances once the slowest chain has answered. Calls `tell` with each balance as soon as it is known.
   */
  balances(tell?: TellBalance): Promise<ChainBalances>
  /**
   * Returns what a payment would cost, or fails if `send` would refuse it. Returns null if the same payment may already
   * have gone out.
   */
  preview(chain: ChainId, to: string, amount: string): Promise<ChainPreview | null>
  /**
   * Sends coins; an `amount` of "all" sends everything. `order` is the id of what is paid for, so that two equal
   * payments for different things are not taken for one.
   */
  send(chain: ChainId, to: string, amount: string, order?: string): Promise<ChainReceipt>
}

/** The identity wallet's addresses on other chains. If it can have none, they are null, and `why` has the reason. */
export interface ChainAddresses {
  sourceId: string | null
  sol: string | null
  evm: string | null
  bells: string | null
  saito: string | null
  why?: string
}

/** The balance of each coin; null if it could not be read, or if the wallet has no account for that coin. */
export type ChainBalances = Record<ChainId, string | null> & { at: number }

export type TellBalance = (chain: ChainId, balance: string) => void

export interface ChainPreview {
  /** The most that the network will take. */
  fee: string
  /** The coin that pays the fee: ETH for USDC on Ethereum. */
  feeIn: ChainId
  /** The address may be mistyped: it looks unused on this chain. */
  isDoubtful: boolean
  /** No key can open this address, so it is most likely mistyped. */
  isKeyless?: boolean
  /** This payment has to wait for an earlier one, which no block has taken for a long time. */
  waits?: boolean
}

export interface ChainReceipt {
  chain: ChainId
  id: string
  to: string
  /** `amount` and `fee` are decimal texts. The fee is in the coin that pays it: for USDC on Ethereum, that is ETH. */
  amount: string
  fee: string
  /**
   * Set if nothing was paid now, because the same payment had already gone out without the user hearing of it. This is
   * the time of that payment, in milliseconds.
   */
  before?: number
}

export interface MneeGroup {
  /** Sends MNEE. Its issuer takes a fee in addition to the amount. */
  send(address: string, dollars: number): Promise<MneeReceipt>
}

/** Amounts are in thousandths of a cent. */
export interface MneeReceipt {
  ticketId: string
  /** null if MNEE has not named the transaction yet. The payment may still be on its way. */
  txid: string | null
  status: string
  amount: number
  fee: number
  to: string
  /**
   * Set if nothing was paid now, because the same payment had already gone out without the user hearing of it. This is
   * the time of that payment, in milliseconds.
   */
  before?: number
}

export interface AppGroup {
  /** Opens an http or https address outside the app. */
  openExternal(url: string): Promise<true>
  share(content: { title?: string; text?: string; url?: string }): Promise<true>
  version(): Promise<string>
  /** Returns whether the notification was shown. */
  notifyNative(note: NativeNote): Promise<boolean>
  /** Returns whether the app may show notifications. With `ask`, a user who has not decided yet is asked. */
  notifyNativeAllowed(ask?: boolean): Promise<boolean>
  saveFile(file: { name: string; base64: string }): Promise<{ saved: true; name: string }>
  /** Downloads the package and opens the phone's installer. */
  installUpdate(url: string, onPercent?: (percent: number) => void): Promise<{ needsPermission?: boolean }>
}

/** A notification of the phone; a second one with the same key replaces the first. */
export interface NativeNote {
  key: string
  title: string
  body?: string
  app: string
  /** Where in the app a tap leads. */
  go?: Record<string, unknown>
}

export interface UpdateGroup {
  /** Missing on a device without Tor, like `torSet` and `onTor`. */
  torState(): Promise<TorState>
  torSet(on: boolean): Promise<TorState>
  onTor: Subscribe<TorState>
  /**
   * Always says that there is no update. Screens look for updates themselves, and install them with
   * `app.installUpdate`.
   */
  check(): Promise<{ available: false }>
  install(): Promise<false>
  on(event: string, listener: (told: unknown) => void): () => void
}

export interface TorState {
  on: boolean
  status: string
  /** How much of Tor's start is done, in percent. */
  progress?: number
  error?: string
}
