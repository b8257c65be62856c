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
  /** How many keys are watched for the owners of sites, and how many may be before they ask. */
  pageKeys?: { owner: string; watched: number; allowed: number }[]
  /** New wallets whose words the user has not written down yet. */
  unwritten?: string[]
  /** The newest first. */
  payees?: Payee[]
  /** Signed payments that are not sent, with their coins. */
  kept?: KeptRow[]
  /** Only in a file that left its device: what lay there beside the wallet, by its key in the browser's store. */
  belongings?: Record<string, string>
  /** Likewise what lay in the browser's databases: pictures and cities. */
  shelves?: Record<string, string>
}

export interface KeptRow extends Omit<KeptPayment, 'txid' | 'rawTx'> {
  /** The transaction with what its inputs spend, hex. */
  tx: string
  chosen: Coin[]
  change: ReceiveTarget & { from: number; cushion?: number }
}

/** Somebody whom the wallet paid by name, or who paid it so. */
export interface Payee {
  txid: string
  /** "Bobby", "sam@example.com": what they are known by; empty when only their address says who they are. */
  name: string
  /** Their identity address, by which name and picture are found; null when there is none. */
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
  /** When it was last looked at to the end. */
  checked?: number
  state?: unknown
  /** The transaction that advertises it, while it is kept. */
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
  /** How far the history of each address was looked through for listings. */
  salesSeen?: (readonly [address: string, height: number])[]
  foundSales?: FoundSale[]
  /** Transactions of the history's first page, hex. */
  pageTxs?: (readonly [txid: string, raw: string])[]
  /** When their blocks were made, in unix seconds. */
  pageTimes?: (readonly [height: number, time: number])[]
}

/** A listing that stands in the wallet's own history. */
export interface FoundSale {
  /** Its outpoint. */
  lock: string
  /** Hash of the key that takes it back, hex. */
  cancel: string
  price: number
  /** The token for sale, and how much of it, in its smallest unit. */
  token?: string
  amt?: string
}

/** A payment that the chain never took, or that its user let go, with what is needed to see that it went out after all. */
export interface UnsentRow extends Omit<UnsentPayment, 'why'> {
  why: UnsentPayment['why'] | 'let go'
  paidAt: Time
  /** Outpoints. */
  inputs: string[]
  /** Own addresses that paid. */
  addrs: string[]
}

/** A send that may have gone out, with what is to be booked when it did. */
export interface UnsureRow {
  /** What was asked for, JSON. */
  request: string
  at: Time
  /** In the extended format, hex. */
  tx: string
  selection: { readonly chosen: Coin[]; readonly total: number; readonly estimatedFee: number }
  /** Of a payment to scripts with the outputs that may come back: all from one on, and one before them. */
  change: (ReceiveTarget & { from?: number; cushion?: number }) | null
  /** The first coin that it spent, once the miners took it. */
  spent?: string
  /** The chain had it by the time its user came back. */
  seen?: true
  /** Older rows have none. */
  txid?: string
}

/** The sealed wallet file. Bytes are Base64. */
export interface VaultFile {
  version: number
  /** Cost of the password's key. */
  kdf?: { N: number }
  salt: string
  iv: string
  tag: string
  ciphertext: string
  /** What may be known before the file is opened. */
  hint: { sourceCount: number; labels: string[] }
}
