// window.quenrix.wallet, first half: reading, wallets and keys, paying, identity, sealing. The second half is in
// facade-assets.ts.
import type { ActivityEntry, ActivityPage } from './activity.ts'
import type { SavedFile, SignedRecord, WithState } from './facade.ts'
import type {
  HeldPayment,
  KeptPayment,
  PayScriptsOptions,
  ReceiveTarget,
  ScriptOutput,
  ScriptPayment,
  SendRequest,
  SendResult,
} from './payments.ts'
import type { ReadingStatus } from './reading.ts'
import type { Piece, SourceKind, UnknownOutput, WalletSettings, WalletState } from './wallet.ts'

export interface WalletCore
  extends ReadingOfWallet,
    SourcesOfWallet,
    PaymentsOfWallet,
    IdentityOfWallet,
    SealsOfWallet {}

interface ReadingOfWallet {
  state(): Promise<WalletState>
  /** Satoshis per 1,000 bytes. */
  feeRate(): Promise<number>
  /** The latest lines, 40 by default; of all wallets if no ids are given. */
  activity(sourceIds?: string[] | null, count?: number): Promise<ActivityEntry[]>
  activityPage(sourceIds?: string[] | null, options?: ActivityOptions): Promise<ActivityPage>
  /** Pieces of a large collection that the state leaves out. "Unnamed" stands for those without a collection. */
  ordinalsPage(collection: string, offset?: number, limit?: number): Promise<Piece[]>
  /** What the chain says of an address, and what the wallet has loaded of it. */
  explainAddress(address: string): Promise<AddressExplained>
  readingNow(): Promise<ReadingStatus | null>
  /** Reads the given wallets again, or all of them. */
  refresh(sourceIds?: string[], options?: RefreshOptions): Promise<WalletState>
  /** Reads every transaction of the wallets for Sigils that the indexer missed. */
  deepScan(sourceIds?: string[]): Promise<WithState<DeepScan>>
  /** Looks at outputs that nobody could identify yet, 8 by default. */
  identifyUnknown(count?: number): Promise<UnknownOutput[]>
  runTokens(): Promise<RunToken[]>
  /** Payments that are still waiting for a block. */
  stuck(): Promise<{ txid: string; satoshis: number; outputs: number }[]>
}

export interface ActivityOptions {
  /** 50 by default, 200 at most. */
  limit?: number
  /** Lines older than this cursor. */
  before?: string | null
  /** Wait until every address has been looked at. */
  settle?: boolean
}

export interface RefreshOptions {
  /** The user pressed a button for this reading. */
  pressed?: boolean
  /** "all" reads the coins of every address again, "moved" only where they have changed. */
  coins?: 'all' | 'moved'
  /** Somebody has just delivered a piece to this address, which no balance would show. */
  delivered?: string
}

export interface AddressExplained {
  address: string
  /** The address belongs to the wallet. */
  watched: boolean
  sourceId: string | null
  label: string | null
  path: string | null
  /** null when the chain could not be asked. */
  chainConfirmed: number | null
  chainUnconfirmed: number | null
  chainError: string | null
  loaded: number
  loadedCoins: number
  refreshWarning: string | null
}

export interface DeepScan {
  found: number
  added: number
  /** Transactions read. */
  scanned: number
  /** Addresses whose history may be cut short. */
  truncated: string[]
}

export interface RunToken {
  outpoint: string
  txid: string
  vout: number
  satoshis: number
  address: string
  sourceId: string
  app: string | null
  className: string | null
  title: string | null
  symbol: string | null
  decimals: number | null
  emoji: string | null
  about: string | null
  picture: string | null
  origin: string | null
  fungible: boolean
  amount: number | null
  amountText: string | null
  label: string | null
}

interface SourcesOfWallet {
  /** Which identities a phrase would give, and whether they were used; null if it is not a phrase. */
  probePhrase(phrase: string, passphrase?: string): Promise<PhraseProbe | null>
  markAsQuenrix(sourceId: string): Promise<WalletState>
  /** `kind`: true for the user's own wallet, otherwise the app that the phrase comes from. */
  addMnemonic(
    phrase: string,
    label?: string,
    passphrase?: string,
    kind?: boolean | 'yours' | 'twetch',
  ): Promise<WalletState>
  /** Addresses, separated by spaces, lines or commas. */
  addWatch(addresses: string, label?: string): Promise<WalletState>
  /** Private keys, separated in the same way. */
  addWif(keys: string, label?: string): Promise<WalletState>
  /** Yours identities inside the phrases that are already here. */
  yoursHidden(skipIds?: string[]): Promise<HiddenYours>
  addYoursFrom(sourceId: string, label?: string): Promise<{ state: WalletState; sourceId: string }>
  addYours(keyExport: string, label?: string): Promise<WalletState>
  addTripcode(secret: string, label?: string): Promise<WalletState>
  appendWif(sourceId: string, wif: string): Promise<WalletState>
  /** A new phrase of 12 words. */
  newSeed(): Promise<string>
  createNative(label?: string): Promise<{ state: WalletState; recoveryPhrase: string }>
  /** Moves a wallet's coins to the identity wallet. */
  migrate(sourceId: string): Promise<WithState<{ txid: string | null; satoshisMoved: number; leftBehind: string[] }>>
  /** Moves a wallet's pieces to the identity wallet. */
  migrateAssets(sourceId: string): Promise<WithState<PiecesMoved>>
  removeSource(sourceId: string): Promise<WalletState>
  renameSource(sourceId: string, label: string): Promise<WalletState>
  /** Shares one wallet as a file sealed with the password. */
  backupSource(sourceId: string, password: string): Promise<SavedFile>
  /** Words and keys come as text; files go to the share sheet. Without ids, every wallet. */
  backup(request: BackupRequest<'words' | 'keys'>): Promise<{ text: string }>
  backup(request: BackupRequest<'file' | 'locked'>): Promise<SavedFile>
  saveText(text: string, name?: string): Promise<SavedFile>
  /** Adds the wallets of a backup, a sealed wallet file or a Yours export. */
  addFromFile(text: string, password?: string): Promise<WalletState>
  /** Walks a phrase's paths again. */
  rescan(sourceId: string): Promise<WalletState>
  /**
   * The path at which a wallet's phrase makes this address; null if it is not found. Searches 2,000 keys of each path
   * by default.
   */
  locateAddress(sourceId: string, address: string, maxIndex?: number): Promise<FoundPath | null>
  adoptPath(
    sourceId: string,
    found: Pick<FoundPath, 'templateId' | 'branch' | 'index'>,
  ): Promise<{ added: number; state: WalletState }>
  revealSecret(sourceId: string, password: string): Promise<{ secret: string; kind: SourceKind }>
  settings(patch: Partial<WalletSettings>): Promise<WalletState>
}

export interface PhraseProbe {
  identityAddress: string
  used: boolean
  yours: { identityAddress: string; used: boolean }
}

export interface HiddenYours {
  found: { sourceId: string; label: string; identityAddress: string }[]
  /** Wallets that need not be checked again. */
  checked: string[]
}

export interface PiecesMoved {
  txids: string[]
  moved: number
  /** One line for each piece that stayed. */
  leftBehind: string[]
  fee: number
}

export interface BackupRequest<How extends 'words' | 'keys' | 'file' | 'locked'> {
  how: How
  ids?: string[]
  password: string
}

export interface FoundPath {
  path: string
  templateId: string
  branch: number
  index: number
  label: string
}

export type ScriptsPaid = Pick<ScriptPayment, 'txid' | 'fee' | 'rawTx' | 'before'>

interface PaymentsOfWallet {
  /** If no id is given, an address of the identity wallet; `fresh` asks for one that was never given out. */
  receiveAddress(sourceId?: string | null, options?: { fresh?: boolean }): Promise<ReceiveTarget>
  /** If BSV runs short, the user is offered to pay with another coin, unless `noCover` is set. */
  send(request: SendRequest & { noCover?: boolean }): Promise<WithState<SendResult>>
  /** Pays one to twenty scripts in one transaction. */
  payScripts(outputs: ScriptOutput[], options?: PayScriptsOptions): Promise<ScriptsPaid>
  /** Speeds up a payment that no block takes. */
  boost(txid: string, times?: number): Promise<WithState<{ txid: string; childFee: number; effectiveRate: number }>>
  /** Signs a payment without sending it: it may leave by another way than the network. Nothing else takes its coins. */
  radioPrepare(to: string, satoshis: number): Promise<HeldPayment>
  /** The payments that were neither sent, nor let go, nor seen on the chain; newest first. */
  radioKept(): Promise<KeptPayment[]>
  radioCommit(reference: string): Promise<{ txid: string; rawTx: string }>
  radioDiscard(reference: string): Promise<boolean>
  /** Sends somebody else's raw transaction; returns its txid. */
  radioBroadcast(rawHex: string): Promise<string>
  /** Writes clicks on a word on chain, one transaction each. */
  clicks(word: string, count: number, start?: number, payees?: { address: string; sats: number }[]): Promise<ClickRun>
}

export interface ClickRun {
  txids: string[]
  raws: string[]
  failed: number
  fee: number
  tipped: number
  /** Click coins that wait for the next run. */
  left: number
  /** Why the first one failed. */
  error?: string
}

interface IdentityOfWallet {
  /** Chooses the wallet that speaks for the user from now on. */
  setIdentity(sourceId: string): Promise<WalletState>
  identities(): Promise<Identity[]>
  identityAddress(): Promise<{ pub: string; address: string }>
  signer(): Promise<{ pub: string; address: string; via: 'quenrix' }>
  identityPub(): Promise<string>
  /** Returns the record with `pub` and `sig`. Set `t` yourself, in Unix seconds. */
  signRecord<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields>>
  /** Proofs that these addresses are the user's, by address; `t` is the present time in Unix seconds. */
  proveAddresses(addresses: string[], t: number): Promise<Record<string, string>>
  /** Signs a hash of 32 numbers with the key of an escrow. */
  escrowSign(request: { hash: number[]; keyID: string }): Promise<{ sig: string; pub: string; escrowPub: string }>
  seatSign(request: { hash: number[]; seat: 0 | 1 | 2 }): Promise<{ sig: string; seatPub: string }>
  /** Watches the address of a key that an app derived. */
  rememberDerivedKey(
    protocolID: [level: 0 | 1 | 2, name: string],
    keyID: string,
    counterparty: string,
  ): Promise<{ added: boolean; address: string | null; state: WalletState }>
}

export interface Identity {
  sourceId: string
  label: string
  identityAddress: string
  active: boolean
}

/** Seals texts for one reader. Boxes are Base64, public keys hex. */
interface SealsOfWallet {
  dmLock(text: string, counterpartyPub: string, conversation: string): Promise<string>
  dmUnlock(box: string, counterpartyPub: string, conversation: string): Promise<string>
  oramelSeal(text: string): Promise<string>
  oramelOpen(box: string): Promise<string>
  varnokSeal(text: string, pub: string, room: string): Promise<SealedBox>
  /** The id under which both people of a room find the room. */
  varnokRoomId(pub: string, room: string): Promise<string>
  varnokOpen(box: string, pub: string, room: string): Promise<string>
  /** The tag by which a member recognises their envelope with a room's key. */
  varnokTag(pub: string, roomKey: string): Promise<string>
  varnokSelf(text: string): Promise<SealedBox>
  varnokSelfId(): Promise<string>
  varnokSelfOpen(box: string): Promise<string>
  /** What the chat needs to keep texts on this device: a salt, and a text sealed or opened. */
  varnokKept(what: 'salt'): Promise<string>
  varnokKept(what: 'seal' | 'open', value: string): Promise<string>
  kitPub(): Promise<string>
  kitEnvelope(memberPub: string, repository: string, epoch: number, keys: string): Promise<{ to: string; box: string }>
  /** null if none of the envelopes is for this wallet. */
  kitOpen(
    senderPub: string,
    repository: string,
    epoch: number,
    envelopes: { epoch: number; to: string; box: string }[],
  ): Promise<string | null>
  kitTokenSeed(repository: string, epoch: number): Promise<string>
}

export interface SealedBox {
  id: string
  box: string
}
