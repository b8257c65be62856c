// The wallet's history, as the activity screen shows it.

/** One line: a transaction, or a run of like ones. */
export interface ActivityEntry {
  txid: string
  /** null while it is in no block. */
  height: number | null
  /** Unix seconds; null when unknown. */
  time: number | null
  /** Received less sent: below 0 for money out. */
  delta: number
  sent: number
  received: number
  kind: 'sent' | 'received' | 'self' | 'ordinal-in' | 'ordinal-out' | 'record' | 'unknown'
  group: 'money' | 'record' | 'token' | 'ordinal'
  /** The address paid, when it is not the wallet's own. */
  counterparty: string | null
  /** Whom this wallet paid by name, or who paid it so; with the identity address by which name and picture are found. */
  who?: { name: string; address: string | null }
  ordinalsIn: number
  ordinalsOut: number
  what: string
  detail?: string
  /** The network paid for it. */
  house?: true
  /** Its amount is not known. */
  unpriced?: true
  /** Lines of the same kind may become one. */
  fold?: 'click-own' | 'click-in' | 'small-in' | 'tiny-self' | `rec:${string}`
  /** Of a run: how many lines it stands for, the first 300 of them, and the earliest time. */
  count?: number
  parts?: ActivityEntry[]
  since?: number
  small?: true
}

export interface ActivityPage {
  /** Newest first. */
  entries: ActivityEntry[]
  more: boolean
  /** Give it as `before` for the next page. */
  cursor: string | null
  /** Older addresses are still being looked at, or names of tokens asked for. */
  sweeping?: true
  /** What could not be read, for the user. */
  note?: string
}
