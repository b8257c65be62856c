// What the wallet's file keeps, opened and sealed. Amounts are whole satoshis, times ms; an outpoint is `<txid>_<vout>`.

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
  /** Caches of the former notes service. */
  ombricks?: Record<string, unknown>[]
  brc100?: AppWalletStorage
  permissions?: PermissionGrant[]
  /** How many keys are watched for each owner of sites, and how many may be before their sites have to ask. */
  pageKeys?: { owner: string; watched: number; allowed: number }[]
  /** New wallets whose words the user has not written down yet. */
  unwritten?: string[]
  /** Newest first. */
  payees?: Payee[]
  /** Signed payments that are not sent, with their coins. */
  kept?: KeptRow[]
  /** Only in a file that has left its device: what the browser stored there in addition to the wallet, by its key. */
  belongings?: Record<string, string>
  /** What the browser's databases held on that device: pictures and cities. */
  shelves?: Record<string, string>
}

export interface KeptRow extends Omit<KeptPayment, 'txid' | 'rawTx'> {
  /** The transaction together with the outputs it spends, hex. */
  tx: string
  chosen: Coin[]
  change: ReceiveTarget & { from: number; cushion?: number }
}

/** Somebody whom the wallet paid by name, or who paid it that way. */
export interface Payee {
  txid: string
  /** The name they are known by ("Bobby", "sam@example.com"); empty if only their address says who they are. */
  name: string
  /** Their identity address, which leads to their name and picture; null if there is none. */
  address: string | null
}

export interface HandCashMe {
  /** Compressed public key, hex. */
  identityKey: string
  [field: string]: unknown
}

/** The wallet's advertisement of its message box. */
export interface MailboxAd {
  host: string
  /** When the advertisement was last checked to the end. */
  checked?: number
  state?: unknown
  /** The transaction that advertises the message box, as long as it is kept. */
  txid?: string
  rawTx?: string
  at?: number
}

type Time = number
type TimeRow = readonly [key: string, at: Time]

/** The chain state as it was saved, in short rows. */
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
  /** Up to which height the history of each address has been searched for listings. */
  salesSeen?: (readonly [address: string, height: number])[]
  foundSales?: FoundSale[]
  /** Transactions of the history's first page, hex. */
  pageTxs?: (readonly [txid: string, raw: string])[]
  /** When the blocks of these transactions were mined, in Unix seconds. */
  pageTimes?: (readonly [height: number, time: number])[]
}

/** A listing that was found in the wallet's own history. */
export interface FoundSale {
  /** The outpoint of the listing. */
  lock: string
  /** Hash of the key that takes the listing back, hex. */
  cancel: string
  price: number
  /** The token for sale, and how much of it, in its smallest unit. */
  token?: string
  amt?: string
}

/**
 * A payment that the chain never took or that its user let go, with what it takes to notice if it goes out after all.
 */
export interface UnsentRow extends Omit<UnsentPayment, 'why'> {
  why: UnsentPayment['why'] | 'let go'
  paidAt: Time
  /** Outpoints. */
  inputs: string[]
  /** The wallet's addresses that paid. */
  addrs: string[]
}

/** A payment that may have gone out, with what has to be booked if it did. */
export interface UnsureRow {
  /** What was asked for, as JSON. */
  request: string
  at: Time
  /** In the extended format, hex. */
  tx: string
  selection: { readonly chosen: Coin[]; readonly total: number; readonly estimatedFee: number }
  /** A payment to scripts also names the outputs that may be change: all from `from` on, and the one at `cushion`. */
  change: (ReceiveTarget & { from?: number; cushion?: number }) | null
  /** The first coin that the payment spent, set once the miners have taken the payment. */
  spent?: string
  /** Set if the chain already had the payment when the user came back. */
  seen?: true
  /** Missing in older rows. */
  txid?: string
}

/** The sealed wallet file. Bytes are Base64. */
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
