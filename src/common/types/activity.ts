// The wallet's history, as the activity screen shows it.

/** One line: a transaction, or several similar ones folded together. */
export interface ActivityEntry {
  txid: string
  /** null until the transaction is in a block. */
  height: number | null
  /** Unix seconds; null when unknown. */
  time: number | null
  /** Satoshis received minus satoshis sent: below 0 for money that left. */
  delta: number
  sent: number
  received: number
  kind: 'sent' | 'received' | 'self' | 'ordinal-in' | 'ordinal-out' | 'record' | 'unknown'
  group: 'money' | 'record' | 'token' | 'ordinal'
  /** The first address that was paid and is not the wallet's own; null if there is none. */
  counterparty: string | null
  /**
   * The person or paymail at the other end, or what was bought, if the wallet has noted it. Only a person has an
   * `address`. If the person's `name` is empty, look it up by that address.
   */
  who?: { name: string; address: string | null }
  ordinalsIn: number
  ordinalsOut: number
  what: string
  detail?: string
  /** None of the user's wallets paid for this. If it is a record, such as a post, the network did. */
  house?: true
  /** The amount of this line is not known. */
  unpriced?: true
  /** Lines that follow each other and have the same value here may be shown as one. */
  fold?: 'click-own' | 'click-in' | 'small-in' | 'tiny-self' | `rec:${string}`
  /**
   * For a line that stands for several: how many there are (`count`), the first 300 of them (`parts`), and the time of
   * the earliest (`since`).
   */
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
  /** Something is still being read: the histories of further addresses, or details such as a token's name. */
  sweeping?: true
  /** What could not be read, for the user. */
  note?: string
}
