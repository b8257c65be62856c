// What stands on chain, for those who do not take the reader's word for it.
import { authorOf, readOutputScript } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'

/** A text as it is compared with what stands on chain: blanks say nothing. */
export const plainText = (said: unknown): string => String(said).replace(/\s+/g, ' ').trim()

/** The records of a transaction, out of its own bytes; none while it cannot be had. */
export async function recordsOnChain(txid: string): Promise<Readonly<Record<string, unknown>>[]> {
  const raw = await rawTransaction(txid).catch(() => null)
  const outputs = raw ? readTxHex(raw).outputs : []
  return outputs.flatMap(({ script }) => {
    const { record } = readOutputScript(fromHex(script))
    return record?.record ? [record.record] : []
  })
}

const POST = 'morvik-post'

/** A post says on chain whose it is, by its author's own signature. The network may have put records of its own beside it. */
export async function authorsOf(post: string): Promise<string[]> {
  const records = await recordsOnChain(post)
  return records.flatMap((record) => (record.p === POST && isSigned({ ...record, p: POST }) && authorOf(record)) || [])
}

/** Whether a transaction carries the record with this signature. Fails when nobody could say. */
export const isWrittenIn = async (txid: string, sig: string): Promise<boolean> =>
  (await rawTransaction(txid))?.includes(toHex(utf8(sig))) ?? false
