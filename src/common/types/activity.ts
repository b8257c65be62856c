// The wallet's history, as the activity screen shows it.

/** One line: a transaction, or several similar ones folded together. */
export interface ActivityEntry {
  txid: string
  /** null until it is in a block. */
  height: number | null
  /** Unix seconds; null when unknown. */
  time: number | null
  /** Received minus sent: below 0 for money that left. */
  delta: number
  sent: number
  received: number
  kind: 'sent' | 'received' | 'self' | 'ordinal-in' | 'ordinal-out' | 'record' | 'unknown'
  group: 'money' | 'record' | 'token' | 'ordinal'
  /** The address that was paid, if it is not the wallet's own. */
  counterparty: string | null
  /** The person whom this wallet paid by name, or who paid it that way. `address` leads to their name and picture. */
  who?: { name: string; address: string | null }
  ordinalsIn: number
  ordinalsOut: number
  what: string
  detail?: string
  /** The network paid for this record. */
  house?: true
  /** The amount of this line is not known. */
  unpriced?: true
  /** Neighbouring lines with the same value may be folded into one. */
  fold?: 'click-own' | 'click-in' | 'small-in' | 'tiny-self' | `rec:${string}`
  /** For a folded line: how many lines it stands for, the first 300 of them, and the earliest time. */
  count?: number
  parts?: ActivityEntry[]
  since?: number
  small?: true
}

export interface ActivityPage {
  /** Newest first. */
  entries: ActivityEntry[]
  more: boolean
  /** Pass it as `before` to get the next page. */
  cursor: string | null
  /**
   * This page is not complete yet: older addresses are still being looked at, or something about its lines is missing,
   * such as a token's name.
   */
  sweeping?: true
  /** What could not be read, for the user. */
  note?: string
}
