// Payments and bulk work on pieces: what is asked, and what came of it.

export interface SendRequest {
  to: string
  /** Whole satoshis; ignored for a sweep. */
  satoshis?: number
  /** Everything that the chosen wallets can spend, minus the fee. */
  sweep?: boolean
  /** The wallets that pay; if missing or empty, the usual ones. */
  fromSourceIds?: string[]
  /** The wallet that takes the change. */
  changeSourceId?: string
  extraOutputs?: ExtraOutput[]
  /** Hex; replaces the script of `to` in the main output. */
  toLockingScriptHex?: string
  /** A floor for the fee rate, satoshis per 1,000 bytes. */
  feePerKb?: number
  onSigned?: OnSigned
  /**
   * What the payment is for. After a lost answer, the wallet recognises a payment by its whole request, so this keeps
   * similar payments apart.
   */
  purpose?: string
  /** What was bought or bet on, for the history: the record on the chain has only its id. */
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
  /** Set if the payment had gone out before it was asked for again, and says when it was made: nothing was paid now. */
  before?: number
}

/** An output to pay, with its locking script as hex. */
export interface ScriptOutput {
  lockingScript: string
  satoshis: number
}

export type PayScriptsOptions = Pick<SendRequest, 'onSigned' | 'called'>

/** The outcome of paying scripts. */
export interface ScriptPayment {
  txid: string
  rawTx: string
  fee: number
  /** false if the payment was signed but kept back under its reference. */
  broadcast: boolean
  reference: string
  /** Set if the payment had gone out before it was asked for again, and says when it was made: nothing was paid now. */
  before?: number
}

/** Gets a signed payment before the miners do, to write down what must not be lost if the app ends in the middle. */
export type OnSigned = (payment: { txid: string; rawTx: string }) => void

/** Where the wallet receives. */
export interface ReceiveTarget {
  address: string
  path: string
  sourceId: string
}

/** A payment that is signed and kept back until its reference is committed or discarded. */
export interface HeldPayment {
  reference: string
  txid: string
  rawTx: string
  fee: number
}

/** A payment that may leave without a network. Nothing else takes its coins until it is sent, let go or on chain. */
export interface KeptPayment extends HeldPayment {
  /** An address. */
  to: string
  satoshis: number
  /** When the payment was made. */
  at: number
}

export interface MoveRequest {
  outpoint: string
  /** Hex of the script the piece goes to. */
  lockingScript: string
  /** Refuse a piece that does not hold exactly 1 satoshi. */
  oneSatOnly?: boolean
  /** The piece is a listing of this wallet, to be taken back. */
  cancel?: boolean
}

export interface MoveOptions {
  /** How many pieces go into one transaction, 250 at most. */
  per?: number
  onProgress?: (progress: MoveProgress) => void
  /** Gets what a transaction (hex) moves, before the miners do. */
  onSigned?: (moves: PieceMove[], rawTx: string) => void
}

export interface PieceMove {
  /** The piece's outpoint before and after. */
  from: string
  to: string
}

export interface MoveProgress {
  /** Pieces moved so far. */
  done: number
  /** From 1; 0 while the coins for the fees are being made. */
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
  /** One line for each piece that stayed. */
  leftBehind: string[]
  fee: number
  /** Why the work ended early. */
  stopped?: string
  /** Raw transactions in hex, by txid. */
  raws: Record<string, string>
}

export interface BurnResult {
  txid: string
  /** Satoshis of the output that everything went to, including the change of a coin that paid the fee. */
  reclaimed: number
  /** What the pieces themselves brought, after the fee. */
  gained: number
  burned: number
  /** Outpoints that are not burned: Sigils, tokens, and deed cards drawn a moment ago. */
  refused: string[]
  /** How many pieces were kept because they had been bought; missing if there were none. */
  bought?: number
}
