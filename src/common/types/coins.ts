// What the coins hub knows of tokens, and how a screen asks it to open one.
import type { ChainId } from './facade-services.ts'

/** A token held, as the reader counts it over all of the wallet's addresses. Amounts are whole numbers of its smallest unit. */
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
  /** What `confirmed` and `pending` are worth together, in satoshis, without what is listed; null when nobody knows. */
  valueSats?: number | null
  /** Of its worth over the last 24 hours, as a fraction. */
  change24h?: number | null
  /** One of the network's own coins. */
  quenrix?: boolean
  /** The index does not name it now: in milliseconds, when it last did. */
  from?: number
}

/** What the dialog of a coin is opened for. `sym` and `icon` serve while the wallet holds none of a token. */
export type AssetRef =
  | { kind: 'bsv' }
  | { kind: 'mnee' }
  | { kind: 'token'; id: string; sym?: string; icon?: string }
  | { kind: 'chain'; chain: ChainId }

export type AssetTab = 'receive' | 'send' | 'swap' | 'buy'
