// What the ledger keeps: transactions, their outputs, and the blocks they stand in.
export interface Tx {
  txid: string
  raw: Uint8Array
  /** The outputs that its inputs spend, in order; none for a block's first transaction. */
  spends: readonly Output[]
  outputs: readonly Output[]
  /** Null while it waits for a block. */
  block: Block | null
  /** When the ledger took it, in milliseconds. */
  takenAt: number
  /** Counts up with every transaction taken: parents come before their children. */
  serial: number
}

export interface Output {
  tx: Tx
  vout: number
  satoshis: number
  script: Uint8Array
  /** SHA-256 of the script, bytes reversed. */
  scriptHash: string
  spentBy: { tx: Tx; vin: number } | null
}

export interface Block {
  height: number
  hash: string
  version: number
  previous: string
  merkleRoot: string
  time: number
  bits: string
  nonce: number
  txs: readonly Tx[]
}

/** An output to be made. */
export interface Payment {
  script: Uint8Array
  satoshis: number
}
