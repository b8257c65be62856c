// Payments and bulk work on pieces: what is asked, and what came of it.

export interface SendRequest {
  to: string
  /** Whole satoshis; not looked at for a sweep. */
  satoshis?: number
  /** Everything the chosen wallets can spend, less the fee. */
  sweep?: boolean
  /** The wallets that pay; the usual ones when missing or empty. */
  fromSourceIds?: string[]
  /** The wallet that takes the change. */
  changeSourceId?: string
  extraOutputs?: ExtraOutput[]
  /** Hex; replaces the script of `to` in the main output. */
  toLockingScriptHex?: string
  /** A floor for the fee rate, satoshis per 1,000 bytes. */
  feePerKb?: number
  onSigned?: OnSigned
  /** What it is for, where several payments look alike: one whose answer was lost is known again by the whole request. */
  purpose?: string
  /** What was bought or bet on, for the history: the record on the chain names it by its id alone. */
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
  /** Satoshis that come back. */
  change: number
  changeOutputs: number
  changeSourceId: string
  /** It had gone out before it was asked for again: when it was made. Nothing was paid now. */
  before?: number
}

/** An output to pay, with its locking script as hex. */
export interface ScriptOutput {
  lockingScript: string
  satoshis: number
}

export type PayScriptsOptions = Pick<SendRequest, 'onSigned' | 'called'>

/** What paying scripts answers. */
export interface ScriptPayment {
  txid: string
  rawTx: string
  fee: number
  /** false: signed, and kept back under its reference. */
  broadcast: boolean
  reference: string
  /** As in `SendResult`. */
  before?: number
}

/** Hears of a signed payment before the miners do: what must not be lost when the app ends in the middle is written down there. */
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

/** One whose coins nothing else takes until it is sent, let go, or seen on the chain: it may leave without a network. */
export interface KeptPayment extends HeldPayment {
  /** An address. */
  to: string
  satoshis: number
  /** When it was made. */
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
  /** Pieces in one transaction, 250 at most. */
  per?: number
  onProgress?: (progress: MoveProgress) => void
  /** Hears what a transaction (hex) moves before the miners do. */
  onSigned?: (moves: PieceMove[], rawTx: string) => void
}

export interface PieceMove {
  /** The piece's outpoint before, and after. */
  from: string
  to: string
}

export interface MoveProgress {
  /** Pieces moved so far. */
  done: number
  /** From 1; 0 while the coins for the fees are made. */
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
  /** Of a transaction that may have gone out, although nobody said so. */
  unsure?: PieceMove[]
  /** One line for each piece that stayed. */
  leftBehind: string[]
  fee: number
  /** Why it ended early. */
  stopped?: string
  /** By txid, hex. */
  raws: Record<string, string>
}

export interface BurnResult {
  txid: string
  /** Satoshis of the output that it all went to, with the change of a coin that paid the fee. */
  reclaimed: number
  /** What the pieces themselves brought, after the fee. */
  gained: number
  burned: number
  /** Outpoints that are not burned: Sigils, tokens, and deed cards drawn a moment ago. */
  refused: string[]
  /** How many were kept because they were bought; absent for none. */
  bought?: number
}
