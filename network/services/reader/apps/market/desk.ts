// What the market's back end keeps for itself, and what a test can have it do.
import type { Fields } from '../../records/index.ts'

interface QuotedOutput {
  role: 'seller' | 'escrow' | 'market'
  to?: string
  script?: string
  sats: number
}

/** A price that was named to somebody: an order counts only as it was quoted. */
export interface Quote {
  buyerPub: string
  listing: string
  seller: string
  sellerPub: string
  qty: number
  outputs: readonly QuotedOutput[]
  record: Fields
}

export type Outcome = 'release' | 'refund'

export class MarketDesk {
  /** Milliseconds before a record is listed. */
  delay = 0
  /** Of every sale, in percent: it goes to the house. */
  cut = 2
  /** Kinds whose money waits in escrow until they have arrived. */
  readonly escrowed = new Set<unknown>(['good'])
  /** Under which name the keys of an order's escrow are derived. */
  escrowName = (nonce: string): string => `order:${nonce}`
  /** Changes what is quoted: a reader that lies. */
  lie: ((quote: Quote) => Quote) | null = null
  /** The arbiter's word on disputed orders, by txid; it signs when the market next looks. */
  readonly verdicts = new Map<string, Outcome>()

  /** By nonce. */
  readonly quotes = new Map<string, Quote>()
  /** Signatures for an escrow: order and outcome → role → hex. */
  readonly signatures = new Map<string, Map<string, string>>()
}
