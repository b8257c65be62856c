/** What the wallet is reading from the chain right now, or how the reading of a new wallet ended. */
export interface ReadingStatus {
  /**
   * Why the wallet reads. "new": a wallet was just added. "rescan": a wallet was searched again. "resync": the user
   * pressed a button. "refresh": a screen asked. "auto": nobody asked.
   */
  kind: string
  /** What is read: the label of a wallet, "3 wallets" for several, or another short text. May be empty. */
  label: string
  /** The step that the reading is at. */
  message: string
  done: number
  total: number
  seconds: number
  /** How many other readings are under way or waiting. */
  waiting: number
  finished?: true
  /** Why the reading failed. */
  failed?: string
}
