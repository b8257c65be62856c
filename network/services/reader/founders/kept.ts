// What is in the money's books but not on the chain.
export type Seat = 1 | 2

export interface Entry {
  readonly id: string
  readonly by: Seat
  readonly usdCents?: number
  readonly sats?: number
  readonly day: string
  /**
   * Unix seconds, while `at` in Fresh is in milliseconds: the split multiplies this by 1000 before
   * it compares the two.
   */
  readonly ts: number
}

export interface Income extends Entry {
  readonly note?: string
  counted: boolean
  /**
   * Once set, the entry leaves both the counted and the waiting sums of the split, though it stays
   * in the list.
   */
  gone?: { by: Seat; day: string }
}

export interface Move extends Entry {
  readonly kind: string
  readonly from: Seat
  readonly to: Seat
  readonly coin?: string
  readonly txid?: string
  seen?: 'pays' | 'signed'
  confirmedBy?: Seat
}

export interface Fresh {
  /** Unix milliseconds. */
  readonly at: number
  readonly day: string
  readonly before: { readonly sats: number; readonly payments: number }
  readonly dropped: { readonly advance: number; readonly owed: number }
}

/**
 * Signed or confirmed by a seat is enough; 'pays' alone leaves a move waiting.
 */
export const isCounted = ({ seen, confirmedBy }: Move): boolean => seen === 'signed' || confirmedBy !== undefined
