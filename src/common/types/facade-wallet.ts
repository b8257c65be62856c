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
  /** Returns the present fee rate in satoshis per 1,000 bytes. */
  feeRate(): Promise<number>
  /** Returns the latest lines of the history, 40 by default. If no wallets are given, those of all wallets. */
  activity(sourceIds?: string[] | null, count?: number): Promise<ActivityEntry[]>
  activityPage(sourceIds?: string[] | null, options?: ActivityOptions): Promise<ActivityPage>
  /**
   * Returns the pieces of a large collection that `state` leaves out. Use "Unnamed" for pieces without a collection.
   */
  ordinalsPage(collection: string, offset?: number, limit?: number): Promise<Piece[]>
  /** Returns the balance of an address on the chain, and how much of it the wallet has read. */
  explainAddress(address: string): Promise<AddressExplained>
  readingNow(): Promise<ReadingStatus | null>
  /** Reads the given wallets again, or all of them. */
  refresh(sourceIds?: string[], options?: RefreshOptions): Promise<WalletState>
  /** Searches the transactions of the wallets for Sigils that the indexer missed. */
  deepScan(sourceIds?: string[]): Promise<WithState<DeepScan>>
  /** Looks at outputs that nobody could identify yet, 8 by default. */
  identifyUnknown(count?: number): Promise<UnknownOutput[]>
  runTokens(): Promise<RunToken[]>
  /** Transactions that brought the wallet coins, such as change, and are still waiting for a block. */
  stuck(): Promise<{ txid: string; satoshis: number; outputs: number }[]>
}

export interface ActivityOptions {
  /** 50 by default, 200 at most. */
  limit?: number
  /** Only return lines that are older than this. It is the `cursor` of the previous page. */
  before?: string | null
  /** Wait until the histories of all addresses have been read. */
  settle?: boolean
}

export interface RefreshOptions {
  /** The user has pressed a button for this, so show it as a resync. */
  pressed?: boolean
  /**
   * "all" reads the coins of every address again. "moved" only reads them where the balance has changed. If only some
   * wallets are read, all their coins are read either way.
   */
  coins?: 'all' | 'moved'
  /** An address to which an asset has just been sent. It is read even if its balance in BSV has not changed. */
  delivered?: string
}

export interface AddressExplained {
  address: string
  /** The address belongs to the wallet. */
  watched: boolean
  sourceId: string | null
  label: string | null
  path: string | null
  /** The balance on the chain; null if that could not be read. */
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
  /** Addresses of which the service may not have returned all transactions. */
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
  /**
   * Which identities a phrase would give, and whether they were used; null if it is not a phrase. If the chain does not
   * answer, `used` is false.
   */
  probePhrase(phrase: string, passphrase?: string): Promise<PhraseProbe | null>
  markAsQuenrix(sourceId: string): Promise<WalletState>
  /**
   * Adds a wallet from its phrase. `kind` is true for a Quenrix wallet of the user's, "yours" or "twetch" for a phrase
   * from that app, and false for any other phrase.
   */
  addMnemonic(
    phrase: string,
    label?: string,
    passphrase?: string,
    kind?: boolean | 'yours' | 'twetch',
  ): Promise<WalletState>
  /** Adds a wallet that only watches addresses. Separate them by spaces, lines or commas. */
  addWatch(addresses: string, label?: string): Promise<WalletState>
  /** Adds a wallet from private keys. Separate them by spaces, lines or commas. */
  addWif(keys: string, label?: string): Promise<WalletState>
  /** Finds identities of the Yours wallet that were made from phrases in this app. */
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
  /** Saves one wallet to a file that is encrypted with the password. */
  backupSource(sourceId: string, password: string): Promise<SavedFile>
  /**
   * Backs up the given wallets; all of them if no ids are given. "words" and "keys" return a text, the other ways offer
   * a file to the phone's share sheet.
   */
  backup(request: BackupRequest<'words' | 'keys'>): Promise<{ text: string }>
  backup(request: BackupRequest<'file' | 'locked'>): Promise<SavedFile>
  saveText(text: string, name?: string): Promise<SavedFile>
  /** Adds the wallets of a backup, a sealed wallet file or a Yours export. */
  addFromFile(text: string, password?: string): Promise<WalletState>
  /** Searches the chain again for all addresses that a phrase has used. */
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
  /** The chain did not say, so `used` may be wrong. */
  unanswered?: true
  yours: { identityAddress: string; used: boolean; unanswered?: true }
}

export interface HiddenYours {
  found: { sourceId: string; label: string; identityAddress: string }[]
  /** Wallets that need not be searched again. Pass them as `skipIds` next time. */
  checked: string[]
}

export interface PiecesMoved {
  txids: string[]
  moved: number
  /** For each piece that was not moved, the reason. */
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
  /**
   * Returns an address at which the user can be paid: that of the identity wallet if no other is given. `fresh` asks
   * for an address that holds nothing yet, instead of the wallet's fixed one. Wallets made from private keys or by
   * Yours always return the fixed one.
   */
  receiveAddress(sourceId?: string | null, options?: { fresh?: boolean }): Promise<ReceiveTarget>
  /**
   * Sends BSV. If there is too little, the app offers to exchange another coin for some first, unless `noCover` or
   * `sweep` is set.
   */
  send(request: SendRequest & { noCover?: boolean }): Promise<WithState<SendResult>>
  /** Pays one to twenty scripts in one transaction. */
  payScripts(outputs: ScriptOutput[], options?: PayScriptsOptions): Promise<ScriptsPaid>
  /** Pays a higher fee for a payment that has been waiting for a block. */
  boost(txid: string, times?: number): Promise<WithState<{ txid: string; childFee: number; effectiveRate: number }>>
  /** Signs a payment without sending it, so that it can be passed on by radio. Its coins are reserved. */
  radioPrepare(to: string, satoshis: number): Promise<HeldPayment>
  /** Returns the signed payments that were neither sent nor cancelled and are not on the chain, newest first. */
  radioKept(): Promise<KeptPayment[]>
  radioCommit(reference: string): Promise<{ txid: string; rawTx: string }>
  radioDiscard(reference: string): Promise<boolean>
  /** Sends somebody else's raw transaction; returns its txid. */
  radioBroadcast(rawHex: string): Promise<string>
  /** Sends clicks on a word to the chain, with one transaction for each click. */
  clicks(word: string, count: number, start?: number, payees?: { address: string; sats: number }[]): Promise<ClickRun>
}

export interface ClickRun {
  txids: string[]
  raws: string[]
  failed: number
  fee: number
  tipped: number
  /** How many coins are left that were prepared for clicks. The next call uses them. */
  left: number
  /** Why clicks failed; missing if none did. */
  error?: string
}

interface IdentityOfWallet {
  /** Chooses the wallet whose identity the user has from now on. */
  setIdentity(sourceId: string): Promise<WalletState>
  identities(): Promise<Identity[]>
  identityAddress(): Promise<{ pub: string; address: string }>
  signer(): Promise<{ pub: string; address: string; via: 'quenrix' }>
  identityPub(): Promise<string>
  /**
   * Signs a record with the user's identity, which adds `pub` and `sig`. Set its time `t` yourself, in Unix seconds.
   */
  signRecord<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields>>
  /**
   * Returns signatures that prove which of these addresses are the user's, by address. Leaves out the identity's own
   * address, and all after the first 32. `t` must be the present time in Unix seconds.
   */
  proveAddresses(addresses: string[], t: number): Promise<Record<string, string>>
  /** Signs a hash with the user's key for an escrow. The hash is a list of 32 bytes. */
  escrowSign(request: { hash: number[]; keyID: string }): Promise<{ sig: string; pub: string; escrowPub: string }>
  seatSign(request: { hash: number[]; seat: 0 | 1 | 2 }): Promise<{ sig: string; seatPub: string }>
  /** Adds the address of a key that an app made from the user's identity to those that the wallet reads. */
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

/**
 * Encrypts texts for other people or for the user alone, and decrypts them. A box is an encrypted text in Base64;
 * public keys are hex.
 */
interface SealsOfWallet {
  dmLock(text: string, counterpartyPub: string, conversation: string): Promise<string>
  dmUnlock(box: string, counterpartyPub: string, conversation: string): Promise<string>
  oramelSeal(text: string): Promise<string>
  oramelOpen(box: string): Promise<string>
  varnokSeal(text: string, pub: string, room: string): Promise<SealedBox>
  /** Returns the id of the room that the user shares with one other person. Both get the same. */
  varnokRoomId(pub: string, room: string): Promise<string>
  varnokOpen(box: string, pub: string, room: string): Promise<string>
  /** Returns the tag by which a member of a room finds the copy of the room's key that was encrypted for them. */
  varnokTag(pub: string, roomKey: string): Promise<string>
  varnokSelf(text: string): Promise<SealedBox>
  varnokSelfId(): Promise<string>
  varnokSelfOpen(box: string): Promise<string>
  /** For data that only the user will read again: returns the salt for its names, or encrypts or decrypts a text. */
  varnokKept(what: 'salt'): Promise<string>
  varnokKept(what: 'seal' | 'open', value: string): Promise<string>
  kitPub(): Promise<string>
  kitEnvelope(memberPub: string, repository: string, epoch: number, keys: string): Promise<{ to: string; box: string }>
  /**
   * Decrypts the keys of a repository; null if none of the envelopes is meant for this wallet, or if that one does not
   * open.
   */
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
