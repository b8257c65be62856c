// What the coins hub knows of tokens, and how a screen asks it to open one.
import type { ChainId } from './facade-services.ts'

/**
 * A token that the wallet holds, added up by the reader over all its addresses. Amounts are whole numbers of the
 * token's smallest unit.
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
  /** What `confirmed` and `pending` are worth together, in satoshis, without what is listed; null if nobody knows. */
  valueSats?: number | null
  /** How its worth changed over the last 24 hours, as a fraction. */
  change24h?: number | null
  /** One of the network's own coins. */
  quenrix?: boolean
  /** Set if the index does not list the token at the moment: when it last did, in milliseconds. */
  from?: number
}

/** What a coin's dialog is opened for. `sym` and `icon` are used while the wallet holds none of the token. */
export type AssetRef =
  | { kind: 'bsv' }
  | { kind: 'mnee' }
  | { kind: 'token'; id: string; sym?: string; icon?: string }
  | { kind: 'chain'; chain: ChainId }

export type AssetTab = 'receive' | 'send' | 'swap' | 'buy'
