// The messages by which a paying call that lacks BSV asks the screen to get some, and the screen answers. Both are posted to
// the page's own window.

export interface CoverAsk {
  /** The ask's id: "cover-" and 24 hex digits. */
  quenrixCoverAsk: string
  /** Satoshis that are missing; null when nobody can say. */
  needSats: number | null
  /** What is paid for, in words: "this payment". */
  what: string
}

/** First that the ask was taken, then whether the BSV came. */
export type CoverAnswer = { quenrixCover: string } & ({ ack: true } | { covered: boolean })
