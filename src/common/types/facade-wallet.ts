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
  /** Returns the latest lines of the history, 40 by default. Includes all wallets if `sourceIds` is missing. */
  activity(sourceIds?: string[] | null, count?: number): Promise<ActivityEntry[]>
  activityPage(sourceIds?: string[] | null, options?: ActivityOptions): Promise<ActivityPage>
  /**
   * Returns pieces that `state` leaves out because their collection is large. For pieces without a collection, pass
   * "Unnamed".
   */
  ordinalsPage(collection: string, offset?: number, limit?: number): Promise<Piece[]>
  /** Returns the balance of an address on the chain, and how much of it the wallet has read. */
  explainAddress(address: string): Promise<AddressExplained>
  readingNow(): Promise<ReadingStatus | null>
  /**
   * Reads the given wallets again. If `sourceIds` is missing, reads all of them, and resolves once the money is read:
   * collectibles and tokens follow later.
   */
  refresh(sourceIds?: string[], options?: RefreshOptions): Promise<WalletState>
  /** Searches the transactions of the wallets for Sigils (collectibles) that the indexer missed. */
  deepScan(sourceIds?: string[]): Promise<WithState<DeepScan>>
  /** Tries to find out what some of the unknown outputs are, 8 by default, and returns those. */
  identifyUnknown(count?: number): Promise<UnknownOutput[]>
  runTokens(): Promise<RunToken[]>
  /** Transactions that paid something to the wallet, such as change, and are not in a block yet. */
  stuck(): Promise<{ txid: string; satoshis: number; outputs: number }[]>
}

export interface ActivityOptions {
  /** 50 by default, 200 at most. */
  limit?: number
  /** The `cursor` of the previous page. Only older lines are returned. */
  before?: string | null
  /** Wait until the histories of all addresses have been read, and fetch large files, too. */
  settle?: boolean
}

export interface RefreshOptions {
  /** The user has pressed a button for this, so show it as a resync. */
  pressed?: boolean
  /**
   * Only matters if all wallets are read. "all" reads the coins of every address. "moved", the default, mostly reads
   * those of addresses whose balance has changed.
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
  /** Addresses at which some Sigils may have been missed. */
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
  /** Which identities a phrase would give, and whether they were used. Returns null if the phrase is not valid. */
  probePhrase(phrase: string, passphrase?: string): Promise<PhraseProbe | null>
  markAsQuenrix(sourceId: string): Promise<WalletState>
  /**
   * Adds a wallet from its phrase. `kind` says which app the phrase comes from: true for Quenrix, "yours" or "twetch"
   * for those apps, and false for any other.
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
  /**
   * Finds phrases in this app that were also used in the Yours wallet, which makes another identity from them.
   * `addYoursFrom` adds that identity.
   */
  yoursHidden(skipIds?: string[]): Promise<HiddenYours>
  addYoursFrom(sourceId: string, label?: string): Promise<{ state: WalletState; sourceId: string }>
  addYours(keyExport: string, label?: string): Promise<WalletState>
  addTripcode(secret: string, label?: string): Promise<WalletState>
  appendWif(sourceId: string, wif: string): Promise<WalletState>
  /** A new phrase of 12 words. */
  newSeed(): Promise<string>
  createNative(label?: string): Promise<{ state: WalletState; recoveryPhrase: string }>
  /** Moves a wallet's coins to the wallet that the user is on. */
  migrate(sourceId: string): Promise<WithState<{ txid: string | null; satoshisMoved: number; leftBehind: string[] }>>
  /** Moves a wallet's pieces to the wallet that the user is on. */
  migrateAssets(sourceId: string): Promise<WithState<PiecesMoved>>
  removeSource(sourceId: string): Promise<WalletState>
  renameSource(sourceId: string, label: string): Promise<WalletState>
  /** Shares one wallet as a file, encrypted with the wallet's password. */
  backupSource(sourceId: string, password: string): Promise<SavedFile>
  /**
   * Backs up the given wallets; all of them if `ids` is missing. "words" and "keys" return a text, the other ways offer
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
   * Returns the path at which a wallet's phrase makes this address; null if it was not found. By default, tries the
   * first 2,000 indexes of each path.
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
   * Returns an address at which somebody can pay the user. By default, it belongs to the wallet that the user is on.
   * `fresh` asks for an address that holds no coins. Wallets from private keys or from Yours ignore `fresh`.
   */
  receiveAddress(sourceId?: string | null, options?: { fresh?: boolean }): Promise<ReceiveTarget>
  /**
   * Sends BSV. If the wallet has too little, the app first offers to exchange another coin for BSV, unless `noCover` or
   * `sweep` is set.
   */
  send(request: SendRequest & { noCover?: boolean }): Promise<WithState<SendResult>>
  /** Pays one to twenty scripts in one transaction. */
  payScripts(outputs: ScriptOutput[], options?: PayScriptsOptions): Promise<ScriptsPaid>
  /** Pays a higher fee for a payment that has been waiting for a block. */
  boost(txid: string, times?: number): Promise<WithState<{ txid: string; childFee: number; effectiveRate: number }>>
  /** Signs a payment without sending it, so that it can be passed on by radio. Its coins are reserved. */
  radioPrepare(to: string, satoshis: number): Promise<HeldPayment>
  /** Returns the payments from `radioPrepare` that wait to be sent or cancelled, newest first. */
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
  /** How many of the coins prepared for clicks are left for the next call. */
  left: number
  /** Why clicks failed; missing if none did. */
  error?: string
}

interface IdentityOfWallet {
  /** Changes the wallet that the user is on: it signs for them, and pays. */
  setIdentity(sourceId: string): Promise<WalletState>
  identities(): Promise<Identity[]>
  identityAddress(): Promise<{ pub: string; address: string }>
  signer(): Promise<{ pub: string; address: string; via: 'quenrix' }>
  identityPub(): Promise<string>
  /**
   * Returns the record with `pub` and `sig`, signed as the user's identity. Set the record's time `t` beforehand, in
   * Unix seconds.
   */
  signRecord<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields>>
  /**
   * Returns a signature for each of these addresses that is the user's, as a proof for others. Leaves out the
   * identity's own address, and all addresses after the first 32. `t` must be the present time in Unix seconds.
   */
  proveAddresses(addresses: string[], t: number): Promise<Record<string, string>>
  /** Signs a hash with the user's key for an escrow. The hash is a list of 32 bytes. */
  escrowSign(request: { hash: number[]; keyID: string }): Promise<{ sig: string; pub: string; escrowPub: string }>
  seatSign(request: { hash: number[]; seat: 0 | 1 | 2 }): Promise<{ sig: string; seatPub: string }>
  /** Lets the wallet find money at a key that an app derived from the user's identity. */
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
 * Encrypts and decrypts texts, for other people or for the user alone. In the names, `dm` and `varnok` stand for the
 * chat, `oramel` for the assistant, and `kit` for private code repositories. A box is an encrypted text in Base64;
 * public keys are hex.
 */
interface SealsOfWallet {
  dmLock(text: string, counterpartyPub: string, conversation: string): Promise<string>
  dmUnlock(box: string, counterpartyPub: string, conversation: string): Promise<string>
  oramelSeal(text: string): Promise<string>
  oramelOpen(box: string): Promise<string>
  varnokSeal(text: string, pub: string, room: string): Promise<SealedBox>
  /**
   * Returns the id of a conversation between the user and one other person. Both get the same id, and nobody else can
   * work it out.
   */
  varnokRoomId(pub: string, room: string): Promise<string>
  varnokOpen(box: string, pub: string, room: string): Promise<string>
  /**
   * Each member of a room gets an encrypted copy of the room's key. Returns the tag by which a member finds their copy.
   */
  varnokTag(pub: string, roomKey: string): Promise<string>
  varnokSelf(text: string): Promise<SealedBox>
  varnokSelfId(): Promise<string>
  varnokSelfOpen(box: string): Promise<string>
  /**
   * For data that only the user will read again. "seal" encrypts a text, and "open" decrypts it. "salt" returns a
   * secret from which to make names for such data.
   */
  varnokKept(what: 'salt'): Promise<string>
  varnokKept(what: 'seal' | 'open', value: string): Promise<string>
  kitPub(): Promise<string>
  kitEnvelope(memberPub: string, repository: string, epoch: number, keys: string): Promise<{ to: string; box: string }>
  /**
   * Returns the keys of a repository from this wallet's envelope; null if there is no such envelope, or if it does not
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
