// The requests and results of payments, and of moving many pieces at once.

export interface SendRequest {
  to: string
  /** Whole satoshis; ignored for a sweep. */
  satoshis?: number
  /** Send everything that the chosen wallets can spend, minus the fee. */
  sweep?: boolean
  /**
   * The wallets that pay. If this is missing or empty: the wallet that the user is on or, if the settings say so, all.
   */
  fromSourceIds?: string[]
  /** The wallet that takes the change. */
  changeSourceId?: string
  extraOutputs?: ExtraOutput[]
  /** Pay to this locking script (hex) instead of the address in `to`. */
  toLockingScriptHex?: string
  /** The lowest fee rate to pay, in satoshis per 1,000 bytes. */
  feePerKb?: number
  onSigned?: OnSigned
  /**
   * What the payment is for. While nobody knows whether a payment went out, an equal request sends the same payment
   * again. A different `purpose` makes a second payment.
   */
  purpose?: string
  /** The name of what the payment is for. The history shows this name, because the chain only has an id. */
  called?: string
}

export type ExtraOutput = { satoshis: number } & ({ to: string } | { lockingScriptHex: string })

export interface SendResult {
  txid: string
  satoshisSent: number
  fee: number
  inputsUsed: number
  sourcesUsed: string[]
  rawTx: string
  /** The change, in satoshis. */
  change: number
  changeOutputs: number
  changeSourceId: string
  /**
   * Set if nothing was paid now, because the same payment had already gone out without the user hearing of it. This is
   * the time of that payment, in milliseconds.
   */
  before?: number
}

/** An output to pay, with its locking script as hex. */
export interface ScriptOutput {
  lockingScript: string
  satoshis: number
}

export type PayScriptsOptions = Pick<SendRequest, 'onSigned' | 'called'>

/** The result of a payment to locking scripts. */
export interface ScriptPayment {
  txid: string
  rawTx: string
  fee: number
  /** If false, the payment is signed but not sent, and `reference` identifies it. */
  broadcast: boolean
  reference: string
  /**
   * Set if nothing was paid now, because the same payment had already gone out without the user hearing of it. This is
   * the time of that payment, in milliseconds.
   */
  before?: number
}

/**
 * Called with a signed payment before it is sent. Use this to store what must not be lost if the app is closed during
 * the payment.
 */
export type OnSigned = (payment: { txid: string; rawTx: string }) => void

/** An address at which the wallet can be paid, and the key to which it belongs. */
export interface ReceiveTarget {
  address: string
  path: string
  sourceId: string
}

/**
 * A payment that is signed but not sent. Pass its reference to `radioCommit` to send it, or to `radioDiscard` to cancel
 * it.
 */
export interface HeldPayment {
  reference: string
  txid: string
  rawTx: string
  fee: number
}

/**
 * A signed payment that can be passed on by radio. Its coins are reserved until it is sent, cancelled or on the chain.
 */
export interface KeptPayment extends HeldPayment {
  /** An address. */
  to: string
  satoshis: number
  /** When the payment was made. */
  at: number
}

export interface MoveRequest {
  outpoint: string
  /** The piece's new locking script, in hex. */
  lockingScript: string
  /** Refuse a piece that does not hold exactly 1 satoshi. */
  oneSatOnly?: boolean
  /** Set this to take back a piece that the wallet has put up for sale. */
  cancel?: boolean
}

export interface MoveOptions {
  /** How many pieces go into one transaction, 250 at most. */
  per?: number
  onProgress?: (progress: MoveProgress) => void
  /** Called before each transaction is sent, with the pieces that it moves and the transaction in hex. */
  onSigned?: (moves: PieceMove[], rawTx: string) => void
}

export interface PieceMove {
  /** The piece's outpoint before the move. */
  from: string
  /** The piece's outpoint after the move. */
  to: string
}

export interface MoveProgress {
  /** Pieces moved or bought so far. */
  done: number
  /** The number of the present transaction, from 1 on. It is 0 while coins for the fees are being prepared. */
  batch: number
  said: string
  txid?: string
  total: number
  batches: number
}

export interface MoveResult {
  txids: string[]
  /** How many pieces moved. */
  moved: number
  moves: PieceMove[]
  /** Moves by a transaction that may have gone out, although nobody confirmed it. */
  unsure?: PieceMove[]
  /**
   * For each piece that could not be moved, the reason. Pieces that came after an early end (`stopped`) are not listed.
   */
  leftBehind: string[]
  fee: number
  /** Why the work ended early. */
  stopped?: string
  /** Raw transactions in hex, by txid. */
  raws: Record<string, string>
}

export interface BurnResult {
  txid: string
  /** How many satoshis came back to the wallet in all. This includes the rest of a coin that helped to pay the fee. */
  reclaimed: number
  /** What the pieces themselves brought, after the fee. */
  gained: number
  burned: number
  /** Outpoints that are not burned: Sigils, tokens, and deed cards drawn a moment ago. */
  refused: string[]
  /** How many pieces were kept because they had been bought; missing if there were none. */
  bought?: number
}
