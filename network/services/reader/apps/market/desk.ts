// What the market's back end keeps for itself, and what tests can make it do.
import type { Fields } from '../../records/index.ts'

interface QuotedOutput {
  role: 'seller' | 'escrow' | 'market'
  to?: string
  script?: string
  sats: number
}

/** A price that was quoted to somebody. An order only counts if it pays exactly what was quoted. */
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
  /** The house's share of every sale, in percent. */
  cut = 2
  /** Kinds whose money waits in escrow until they have arrived. */
  readonly escrowed = new Set<unknown>(['good'])
  /** The name that the keys of an order's escrow are derived from. */
  escrowName = (nonce: string): string => `order:${nonce}`
  /** Changes quotes, to play a reader that lies. */
  lie: ((quote: Quote) => Quote) | null = null
  /** How the arbiter decides disputed orders, by txid. It signs when the market is next asked. */
  readonly verdicts = new Map<string, Outcome>()

  /** By nonce. */
  readonly quotes = new Map<string, Quote>()
  /** Signatures for an escrow: order and outcome → role → hex. */
  readonly signatures = new Map<string, Map<string, string>>()
}
