// The smaller groups of window.quenrix: apps and their permissions, content, mail, payments to people, other coins, and the
// phone itself. `reader` is the address of the maker's network server.
import type { PermissionGrant } from './app-wallet.ts'
import type { SignedRecord, Subscribe } from './facade.ts'

export interface Brc100Group {
  status(): Promise<Brc100Status>
  /** Revokes one grant. */
  revoke(grantId: string): Promise<true>
  revokeApp(originator: string): Promise<true>
  /** Lets a site spend this many satoshis without asking. */
  trustApp(originator: string, allowance: number): Promise<true>
  /** Every call that a page made, whether it was answered or refused. */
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
  /** Where content on chain can be seen, and what it is. */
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
  /** References followed on the way. */
  hops: number
  kind: 'image' | 'model' | 'video' | 'html' | 'text' | 'unknown'
}

export interface ModelCheck {
  loadable: boolean
  /** Hosts that did not answer. */
  missingHosts: string[]
  reason: string | null
}

export interface BrowserGroup {
  /** Always empty: a phone has no such script. */
  preloadPath(): Promise<string>
}

export interface UnreachedPerson {
  to: string
  error: string
  /** There is nobody of that name. If this is not set, the network may be at fault. */
  isNobody?: boolean
}

export interface MailGroup {
  send(request: MailRequest): Promise<{ sent: string[]; failed: UnreachedPerson[]; mail: MailRecord }>
  /** Newest first. */
  list(reader?: string): Promise<ReceivedMail[]>
  /** Removes mails from the box. */
  ack(ids: string[]): Promise<void>
}

export interface MailRequest {
  /** Names, numbers or addresses. */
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
  /** The network did not say who wrote the mail. The next time it is listed, it may be verified. */
  isUnsure?: true
  senderKey: string
}

export interface PayGroup {
  /**
   * `to` is an identity key, a name, a number or name@domain. `before` is set if the same payment had already gone out,
   * and says when: nothing was paid now.
   */
  send(
    reader: string | undefined,
    to: string,
    satoshis: number,
  ): Promise<{ to: Payee; amount: number; before?: number }>
  waiting(reader?: string): Promise<WaitingPayment[]>
  accept(reader: string | undefined, payment: WaitingPayment): Promise<unknown>
  /** Sends the payment back. */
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
  /** The payment brings back money that the user had sent to this payer. */
  isReturned?: true
}

export interface PaymailGroup {
  /** Collects what was sent to the user's own addresses. */
  take(reader?: string): Promise<{ taken: PaymailTaken[]; failed: PaymailFailed[] }>
  mine(reader?: string): Promise<string[]>
  /**
   * `told`: whether the payee's host took the transaction; if not, `why`. `before` is set if the same payment had
   * already gone out, and says when: nothing was paid now.
   */
  send(
    reader: string | undefined,
    to: string,
    satoshis: number,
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

/** Amounts are decimal texts in the coin's whole unit. */
export interface ChainsGroup {
  accounts(): Promise<ChainAddresses>
  /** The whole answer waits for the slowest chain, but `tell` gets each balance at once. */
  balances(tell?: TellBalance): Promise<ChainBalances>
  /** Fails as `send` would, but pays nothing; null if the same payment may have gone out before. */
  preview(chain: ChainId, to: string, amount: string): Promise<ChainPreview | null>
  /**
   * `amount` may be "all". `order` names what is paid for, so that similar payments for two orders are not taken for
   * one.
   */
  send(chain: ChainId, to: string, amount: string, order?: string): Promise<ChainReceipt>
}

/** The addresses of the identity wallet. If it can have none, all are null, and `why` has the reason. */
export interface ChainAddresses {
  sourceId: string | null
  sol: string | null
  evm: string | null
  bells: string | null
  saito: string | null
  why?: string
}

/** null for what could not be read. */
export type ChainBalances = Record<ChainId, string | null> & { at: number }

export type TellBalance = (chain: ChainId, balance: string) => void

export interface ChainPreview {
  /** The most that the network will take. */
  fee: string
  /** The coin that pays the fee: ETH for USDC on Ethereum. */
  feeIn: ChainId
  /** The receiver may be wrong: nothing was ever at this address, and nothing in it proves that it is right. */
  isDoubtful: boolean
  /** The receiver is not only doubtful: no key opens the address, so most likely it is mistyped. */
  isKeyless?: boolean
  /** The payment leaves only after an earlier one, which is waiting for the network's fee to fall. */
  waits?: boolean
}

export interface ChainReceipt {
  chain: ChainId
  id: string
  to: string
  /** `amount` and `fee` are decimal texts. The fee is in the coin that pays it: ETH or SOL for USDC on these chains. */
  amount: string
  fee: string
  /** Set if the same payment had already gone out, and says when: nothing was paid now. */
  before?: number
}

export interface MneeGroup {
  /** MNEE's own fee comes on top. */
  send(address: string, dollars: number): Promise<MneeReceipt>
}

/** Amounts are in thousandths of a cent. */
export interface MneeReceipt {
  ticketId: string
  /** null while the payment is still being sent. */
  txid: string | null
  status: string
  amount: number
  fee: number
  to: string
  /** Set if the same payment had already gone out, and says when: nothing was paid now. */
  before?: number
}

export interface AppGroup {
  /** Opens an http or https address outside the app. */
  openExternal(url: string): Promise<true>
  share(content: { title?: string; text?: string; url?: string }): Promise<true>
  version(): Promise<string>
  /** Returns whether the notification was shown. */
  notifyNative(note: NativeNote): Promise<boolean>
  /** `ask`: ask the user if they have not decided yet. */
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
  torState(): Promise<TorState>
  torSet(on: boolean): Promise<TorState>
  onTor: Subscribe<TorState>
  /** Always says that there is none: screens look for updates themselves, and install them with `app.installUpdate`. */
  check(): Promise<{ available: false }>
  install(): Promise<false>
  on(event: string, listener: (told: unknown) => void): () => void
}

export interface TorState {
  on: boolean
  status: string
  /** How far Tor has started, in percent. */
  progress?: number
  error?: string
}
