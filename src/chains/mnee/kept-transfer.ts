// Saves a signed transfer as text. If the app closes and the user then asks for the same payment again, the wallet
// looks for this transfer, or hands in the very same one, which pays only once.
import type { Transaction } from '@bsv/sdk'
import { toBase64 } from '#common/bytes.ts'
import { parseJson } from '#common/json.ts'
import { listOf, maybe, number, readAs, record, text } from '#common/shape.ts'
import { type MneePayee, readTransaction } from './transfer.ts'

export interface Transfer {
  tx: Transaction
  /** The address that pays. */
  own: string
  payees: readonly MneePayee[]
  /** In MNEE's smallest unit. */
  fee: number
  /** The coins that the payer held when the transfer was signed, each as the first letters of its txid. */
  held: readonly string[]
  /** Known once MNEE's service has confirmed that it got the transfer. The transfer may still fail. */
  ticketId?: string | undefined
}

/** A short name for a coin, because the payer may hold hundreds of them. */
export const heldName = (txid: string): string => txid.slice(0, 8)

const Kept = record({
  raw: text,
  own: text,
  payees: listOf(record({ address: text, amount: number })),
  fee: number,
  held: listOf(text),
  ticketId: maybe(text),
})

export const writeTransfer = ({ tx, ...rest }: Transfer): string =>
  JSON.stringify({ ...rest, raw: toBase64(tx.toUint8Array()) })

/** Returns null for a text that is not a transfer. */
export function readTransfer(written: string): Transfer | null {
  const kept = readAs(Kept, parseJson(written))
  const tx = kept && readTransaction(kept.raw)
  return kept && tx ? { ...kept, tx } : null
}
