// What the wallet file contains, decrypted and encrypted. Amounts are whole satoshis, times are milliseconds, and an
// outpoint is `<txid>_<vout>`.

import type { AppWalletStorage, PermissionGrant } from './app-wallet.ts'
import type { KeptPayment, ReceiveTarget } from './payments.ts'
import type {
  Coin,
  CollectionRecord,
  HeldLock,
  Piece,
  SigilAsset,
  TokenHolding,
  UnknownOutput,
  UnsentPayment,
  WalletSettings,
  WalletSource,
} from './wallet.ts'

/** The opened wallet file. */
export interface WalletContents {
  sources: WalletSource[]
  settings: WalletSettings
  snapshot?: WalletSnapshot
  /** The user's own sites, kept for the sites app. */
  sites?: Record<string, unknown>[]
  handcashMe?: HandCashMe | null
  mailboxAd?: MailboxAd | null
  /** The user's collections of notes, with their keys, from the time when the notes service was an app in Quenrix. */
  ombricks?: Record<string, unknown>[]
  brc100?: AppWalletStorage
  permissions?: PermissionGrant[]
  /** For the sites of each owner: how many keys the wallet watches, and how many the user has allowed. */
  pageKeys?: { owner: string; watched: number; allowed: number }[]
  /** The ids of new wallets whose phrase the user has not written down yet. */
  unwritten?: string[]
  payees?: Payee[]
  /** Signed payments that are not sent, with their coins. */
  kept?: KeptRow[]
  /**
   * What else the app had stored in the browser, by key. Only set in a file for another device, until that device has
   * taken everything over.
   */
  belongings?: Record<string, string>
  /** Like `belongings`, for pictures and cities from the browser's databases. */
  shelves?: Record<string, string>
}

export interface KeptRow extends Omit<KeptPayment, 'txid' | 'rawTx'> {
  /** The transaction together with the outputs it spends, hex. */
  tx: string
  chosen: Coin[]
  change: ReceiveTarget & { from: number; cushion?: number }
}

/** Who paid the wallet or was paid by it, or what a payment bought. */
export interface Payee {
  txid: string
  /**
   * What to call the person, such as "Bobby", "sam@example.com" or "02ab12…cd34ef", or what was bought. Empty if only
   * the person's address is known.
   */
  name: string
  /** The address of the person's identity, with which their name and picture can be found; null if it is unknown. */
  address: string | null
  /** `name` is what was bought, not a person. */
  bought?: true
}

export interface HandCashMe {
  /** Compressed public key, hex. */
  identityKey: string
  [field: string]: unknown
}

/** The record on the chain that tells others where this wallet's message box is. */
export interface MailboxAd {
  host: string
  /** When the app last checked that others can find the box. */
  checked?: number
  state?: unknown
  /** The txid of the transaction with the record. */
  txid?: string
  rawTx?: string
  at?: number
}

type Time = number
type TimeRow = readonly [key: string, at: Time]

/** What the wallet knew of the chain when the file was saved. Long lists are stored as short rows. */
export interface WalletSnapshot {
  version: number
  savedAt: Time
  utxos: Coin[]
  ordinals: Piece[]
  tokens: TokenHolding[]
  unknown: UnknownOutput[]
  sigils: SigilAsset[]
  collections: CollectionRecord[]
  protectedOutpoints: string[]
  coinScans: (readonly [
    address: string,
    confirmed: number,
    unconfirmed: number,
    at: Time,
    assetsAt: Time,
    pending?: number,
  ])[]
  assetScans: TimeRow[]
  fullWalkAt: Time
  spentByUs: TimeRow[]
  spentLately: (readonly [address: string, sats: number, at: Time])[]
  ownCoins: (readonly [outpoint: string, tokenId: string, amount: string, at: Time])[]
  listed: (readonly [address: string, total: number, at: Time, more?: 1])[]
  oddTouch?: TimeRow[]
  headDue?: TimeRow[]
  coinsAsOf?: (readonly [address: string, height: number, whole: Time])[]
  tokenMoves?: (readonly [
    key: string,
    tokenId: string,
    amount: string,
    owner: string,
    direction: 'in' | 'out',
    at: Time,
    txid: string,
    seen: Time,
    invalid: 0 | 1,
  ])[]
  tokenMeta?: (readonly [tokenId: string, symbol: string, decimals: number])[]
  countAskedAt?: TimeRow[]
  waiting?: (readonly [outpoint: string, address: string, gone: Time])[]
  /** Addresses whose asset lists were cut to keep the file small. */
  cut?: string[]
  ourPays: (readonly [txid: string, at: Time, inputs: string[], addresses: string[], taken: Time, mined?: Time])[]
  held?: HeldLock[]
  unsure?: UnsureRow[]
  unsent?: UnsentRow[]
  /** For each address, the height of the block up to which its history has been searched for listings. */
  salesSeen?: (readonly [address: string, height: number])[]
  foundSales?: FoundSale[]
  /** Transactions of the history's first page, and outlines of those that carry large files, hex. */
  pageTxs?: (readonly [txid: string, raw: string])[]
  /** When the blocks of these transactions were mined, in Unix seconds. */
  pageTimes?: (readonly [height: number, time: number])[]
}

/** A listing that was found in the wallet's own history. */
export interface FoundSale {
  /** The outpoint of the listing. */
  lock: string
  /** The hash, in hex, of the key that can take the thing back. */
  cancel: string
  price: number
  /** If a token is for sale: its id, and the amount in its smallest unit. */
  token?: string
  amt?: string
}

/**
 * A payment that the miners never took or have lost, or that the user cancelled. With this row, the wallet notices if
 * the payment does go out later.
 */
export interface UnsentRow extends Omit<UnsentPayment, 'why'> {
  why: UnsentPayment['why'] | 'let go'
  paidAt: Time
  /** Outpoints. */
  inputs: string[]
  /** The wallet's addresses whose coins the payment spent. */
  addrs: string[]
}

/** A payment that may have gone out, with what has to be booked if it did. */
export interface UnsureRow {
  /** What was asked for, as JSON. */
  request: string
  at: Time
  /** The transaction in the extended format, in hex. */
  tx: string
  selection: { readonly chosen: Coin[]; readonly total: number; readonly estimatedFee: number }
  /**
   * Where the change goes; null if everything was sent. In a payment to locking scripts, all outputs from number `from`
   * on may be change, and so may output number `cushion`.
   */
  change: (ReceiveTarget & { from?: number; cushion?: number }) | null
  /** The first coin that the payment spent, set once the miners have taken the payment. */
  spent?: string
  /** Who was paid, or what was bought. Only set in a note on the device, until the wallet file has it. */
  payee?: Payee
  /** Set if the payment was interrupted, and later turned out to be on the chain. */
  seen?: true
  txid: string
}

/** The encrypted wallet file. Bytes are Base64. */
export interface VaultFile {
  version: number
  /** How much work it is to turn the password into the key. */
  kdf?: { N: number }
  salt: string
  iv: string
  tag: string
  ciphertext: string
  /** What may be known before the file is opened. */
  hint: { sourceCount: number; labels: string[] }
}
