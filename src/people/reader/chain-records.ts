// Reads records from the chain itself, for code that must not take the reader's word for them.
import { authorOf, readOutputScript } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'

/** Prepares a text for comparing it with a text on chain: one space between words, and none around them. */
export const plainText = (said: unknown): string => String(said).replace(/\s+/g, ' ').trim()

/** The records of a transaction, read from its own bytes; none if they can't be read at the moment. */
export async function recordsOnChain(txid: string): Promise<Readonly<Record<string, unknown>>[]> {
  const raw = await rawTransaction(txid).catch(() => null)
  const outputs = raw ? readTxHex(raw).outputs : []
  return outputs.flatMap(({ script }) => {
    const { record } = readOutputScript(fromHex(script))
    return record?.record ? [record.record] : []
  })
}

const POST = 'morvik-post'

/** The addresses that signed a post on chain. Other records in its transaction are skipped: they may be the network's own. */
export async function authorsOf(post: string): Promise<string[]> {
  const records = await recordsOnChain(post)
  return records.flatMap((record) => (record.p === POST && isSigned({ ...record, p: POST }) && authorOf(record)) || [])
}

/** Whether a transaction carries the record with this signature. Throws if nobody can say. */
export const isWrittenIn = async (txid: string, sig: string): Promise<boolean> =>
  (await rawTransaction(txid))?.includes(toHex(utf8(sig))) ?? false
