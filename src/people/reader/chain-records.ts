// Reads records from the chain itself, for code that must not take the reader's word for them.
import { authorOf, readOutputScript } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'

/** A text in the form in which it is compared with one on chain: only one space between words, and none around them. */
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

/** Who wrote a post, according to the signature in it on chain. Other records there are skipped: they may be the network's own. */
export async function authorsOf(post: string): Promise<string[]> {
  const records = await recordsOnChain(post)
  return records.flatMap((record) => (record.p === POST && isSigned({ ...record, p: POST }) && authorOf(record)) || [])
}

/** Whether a transaction carries the record with this signature. Throws if nobody can say. */
export const isWrittenIn = async (txid: string, sig: string): Promise<boolean> =>
  (await rawTransaction(txid))?.includes(toHex(utf8(sig))) ?? false
