/** What the wallet is reading from the chain right now, or how the reading of a new wallet ended. */
export interface ReadingStatus {
  /**
   * "new": a wallet was just added or searched again; "refresh": a screen asked; "resync": the user pressed for it;
   * "auto": by itself.
   */
  kind: string
  /** The wallet's label, "3 wallets" for several new ones, or empty. */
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
