// What the engine remembers while a wallet is open. Records that screens see are in common/types/wallet.ts.
import type { Transaction } from '@bsv/sdk'
import type { CoinSelection } from '#chain/payments/select-coins.ts'
import type { ReceiveTarget } from '#common/types/payments.ts'
import type { Coin, SigilAsset } from '#common/types/wallet.ts'
import type { UnsureRow } from '#common/types/wallet-file.ts'

export interface Balance {
  confirmed: number
  unconfirmed: number
}

// Wallets kept apart.

/**
 * For each address and transaction of the wallets kept apart: the id of its wallet. `madeOf` shows whether the map is
 * out of date.
 */
export interface ApartMap {
  madeOf: readonly unknown[]
  map: ReadonlyMap<string, string>
}

/** A list without what belongs to wallets kept apart, and what it was made of. */
export interface ApartFreeList {
  of: readonly unknown[]
  length: number
  apart: string
  list: unknown[]
}

// Reading.

/** The balance of an address when its coins last added up to it, and when its coins and assets were read. */
export interface CoinScan extends Balance {
  at: number
  assetsAt: number
  /** Unconfirmed satoshis at that time; missing if there were none. */
  pending?: number
}

export interface ListedSize {
  total: number
  at: number
  more?: true
}

/** How the coins of one address were read: for the report, and for whoever looks into missing money. */
export interface CoinReadNote {
  coins: number
  pages: number
  capped: boolean
  few: boolean
  spentInMempoolCoins: number
  spentInMempoolSats: number
  secondFound: number | null
  listSaid?: string
  secondFailed?: string
  balanceNow?: Balance
  olderSaid?: number
  toKey?: number
  scripts?: string[]
  byScript?: ScriptReadNote[]
  fromIndex?: { seen: number; coins: number; sats: number }
  held?: number
}

export interface ScriptReadNote {
  type: string
  coins: number
  sats: number
  taken?: true
  m?: number
  n?: number
  mine?: number
  shape?: string
}

/** A lock that opens with `m` of its `n` keys. This wallet has `mine` of them. */
export interface SharedLock {
  m: number
  n: number
  mine: number
  script: string
}

/**
 * An unconfirmed coin. `gone` is set while the chain does not list it: the time when that was noticed, or when the
 * indexer last said that a block has the coin.
 */
export interface WaitingCoin {
  address: string
  gone?: number
}

// Tokens.

/**
 * A token output that a payment of this wallet made or spent. Forgotten once the indexer's count includes the payment.
 */
export interface TokenMove {
  id: string
  amt: string
  owner: string
  dir: 'in' | 'out'
  at: number
  txid: string
  /** When the wallet first saw that the indexer knows of the payment. */
  seen?: number
  /** The indexer refused the output. */
  invalid?: true
}

export interface OwnToken {
  id: string
  amt: string
  at: number
}

export interface TokenName {
  sym: string
  dec: number
}

// Payments.

export interface SpentNote {
  sats: number
  at: number
}

/** A payment of this wallet. The chain is asked about it until it has been in a block for an hour. */
export interface FollowedPayment {
  at: number
  inputs: string[]
  /** The wallet's addresses that paid. */
  addrs: string[]
  /**
   * 0 until the chain is found to have the payment. Then the time when it was sent or, once it is in a block, when it
   * was last seen there.
   */
  taken: number
  /** When the payment was first seen in a block; 0 while it is in none. */
  mined: number
  checks: number
  /** When the payment was last checked. */
  checkedAt?: number
}

export interface SentNote {
  at: number
  /** Satoshis that left the wallet, without the fee. */
  sent: number
  counterparty: string | null
  /** Addresses that paid. */
  from: string[]
}

/** A signed send, with what to book when it goes out. */
export interface SignedSend {
  tx: Transaction
  selection: CoinSelection
  /** null if the payment sends everything. */
  change: ReceiveTarget | null
}

/** A signed payment with what was asked for, as the journal notes it. */
export interface NotedPayment extends Omit<UnsureRow, 'tx' | 'txid' | 'spent'> {
  tx: Transaction
}

/** A payment in the journal, and how it stands. */
export interface JournalEntry extends NotedPayment {
  /**
   * - `leaving`: the payment is being sent right now.
   * - `open`: nobody knows whether it went out. The user was told so, or it was cut short more than a day ago.
   * - `cut short`: nobody knows, and the user was not told: the app ended, or the wallet was being locked.
   * - `seen`: the payment was cut short, but the chain has it by now.
   */
  state: 'leaving' | 'open' | 'cut short' | 'seen'
}

/** A payment that is built and signed but not yet sent. */
export interface PreparedEntry {
  tx: Transaction
  chosen: Coin[]
  change: ReceiveTarget & {
    /** Where the change begins: the index of the first output after those that the caller asked for. */
    from: number
    /** The index of an earlier output that is change as well. */
    cushion?: number
  }
  /** Outpoints of the inputs that the caller named. */
  owned: string[]
  /** When the payment was signed. */
  at: number
  /** Set while the payment is being sent. */
  sending?: Promise<string>
  /**
   * Whether a page is still waiting to send this payment. If not, a payment by a site may take its coins when no others
   * are left.
   */
  isAwaited?: () => boolean
  /** Set while no other payment may take the coins of this one. Calling it frees them. */
  release?: () => void
}

/** A small coin made to pay for one click. */
export interface ClickCoin {
  txid: string
  vout: number
  satoshis: number
  parent: Transaction
  /** The tips that were paid when the coin was made. */
  paid: string
  /** Whether a run is paying a click with this coin. */
  inUse?: boolean
}

// Address books.

/** Stores the encrypted address books that the user's devices share. */
export interface BookStore {
  get(name: string): Promise<StoredBook | null>
  /** Stores the book if the store still has version `prev`; otherwise returns the book that it has. */
  put(name: string, sealed: string, prev: string | null): Promise<{ ver: string } | { conflict: StoredBook }>
  drop(name: string): Promise<void>
  note?(where: string, message: string): void
}

export interface StoredBook {
  sealed: string
  ver: string
}

export interface BookRecord {
  name: string
  ver: string | null
  pulledAt: number
  /** What `bookSig` returned at the last sync. */
  sig: string
}

// History.

export interface AddressHistory {
  /** Transaction → block height. */
  rows: Map<string, number>
  token: string | null
  done: boolean
  deeper: boolean
  oldest: number
}

export interface RecordRow {
  id: string
  txid: string
  height?: number | null
  seen?: number
  time?: number
  tag: string
  record: Record<string, unknown>
  author?: string
}

export interface RecordHistory {
  rows: RecordRow[]
  next: string | null
  deeper: boolean
  oldest: number
}

export interface TxDescription {
  records: Pick<RecordRow, 'tag' | 'record' | 'author'>[]
  outputs?: unknown
  time?: number
  seen?: number
}

// Sigils.

export interface ToldSigil {
  asset: SigilAsset
  at: number
}
