// If a payment lacks BSV, it asks the app's screen to help the user get some, and the screen answers. These are the two
// messages. Both are posted to the app's own window.

export interface CoverAsk {
  /** The id of the request: "cover-" and 24 hex digits. */
  quenrixCoverAsk: string
  /** How many satoshis are missing; null if nobody can say. */
  needSats: number | null
  /** What is paid for, in words: "this payment". */
  what: string
}

/**
 * The screen's first answer says that it has taken the request (`ack`), and a later one whether the BSV has arrived
 * (`covered`). A screen that is busy with another payment only sends `covered: false`.
 */
export type CoverAnswer = { quenrixCover: string } & ({ ack: true } | { covered: boolean })
