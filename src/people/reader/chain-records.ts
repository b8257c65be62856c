// Reads records directly from the chain, where the reader can't change them.
import { authorOf, readOutputScript } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'

/** Removes extra spaces, so that a text can be compared with one on chain. */
export const plainText = (said: unknown): string => String(said).replace(/\s+/g, ' ').trim()

/** Returns the records in a transaction. Returns an empty list if the transaction can't be read now. */
export async function recordsOnChain(txid: string): Promise<Readonly<Record<string, unknown>>[]> {
  const raw = await rawTransaction(txid).catch(() => null)
  const outputs = raw ? readTxHex(raw).outputs : []
  return outputs.flatMap(({ script }) => {
    const { record } = readOutputScript(fromHex(script))
    return record?.record ? [record.record] : []
  })
}

const POST = 'morvik-post'

/**
 * The addresses that signed a post on chain. Ignores other records in the same transaction, which may be the network's
 * own.
 */
export async function authorsOf(post: string): Promise<string[]> {
  const records = await recordsOnChain(post)
  return records.flatMap((record) => (record.p === POST && isSigned({ ...record, p: POST }) && authorOf(record)) || [])
}

/** Whether a transaction contains the record with this signature. Throws if the chain can't be read. */
export const isWrittenIn = async (txid: string, sig: string): Promise<boolean> =>
  (await rawTransaction(txid))?.includes(toHex(utf8(sig))) ?? false
