// The types of tokens for the coins screen, and for opening one of them from another screen.
import type { ChainId } from './facade-services.ts'

/**
 * A token that the wallet holds, with the sums over the wallet's addresses. Amounts are whole numbers in the token's
 * smallest unit.
 */
export interface HeldToken {
  id: string
  protocol: 'bsv-20' | 'bsv-21'
  sym: string
  name?: string | null
  /** The outpoint of its icon's inscription. */
  icon?: string | null
  dec: number
  confirmed: string
  pending: string
  by?: { addr: string; confirmed: string; pending?: string; listed?: string }[]
  /**
   * The value of `confirmed` and `pending` together, in satoshis. Tokens that are up for sale are not included. null if
   * the value is unknown.
   */
  valueSats?: number | null
  /** How much the token's value has changed in the last 24 hours: 0.1 means 10 % more. */
  change24h?: number | null
  /** One of the network's own coins. */
  quenrix?: boolean
  /**
   * Set if the reader's index lacks the token, or could not read some of the addresses. The amount then includes what
   * the wallet itself last counted. This is the time of that count, in milliseconds.
   */
  from?: number
}

/**
 * What a coin's dialog is opened for. `sym` and `icon` are shown if the token is not in the list of the wallet's
 * tokens.
 */
export type AssetRef =
  | { kind: 'bsv' }
  | { kind: 'mnee' }
  | { kind: 'token'; id: string; sym?: string; icon?: string }
  | { kind: 'chain'; chain: ChainId }

export type AssetTab = 'receive' | 'send' | 'swap' | 'buy'
