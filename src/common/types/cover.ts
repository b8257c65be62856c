// The messages with which a payment that lacks BSV asks the screen to get some, and the screen answers. Both are posted
// to the page's own window.

export interface CoverAsk {
  /** The id of the request: "cover-" and 24 hex digits. */
  quenrixCoverAsk: string
  /** How many satoshis are missing; null if nobody can say. */
  needSats: number | null
  /** What is paid for, in words: "this payment". */
  what: string
}

/** The first answer says that the request was taken, the second whether the BSV came. */
export type CoverAnswer = { quenrixCover: string } & ({ ack: true } | { covered: boolean })
