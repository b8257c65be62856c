import { pick } from '#common/json.ts'
import { readerFetch } from '#reader/reader.ts'
import { txidOf } from './read.ts'

/** The hex of a transaction that the chain has taken, or null when the reader does not know it. */
export async function rawTransaction(txid: string): Promise<string | null> {
  const answer = await readerFetch(`/api/rawtx/${txid}`, { cache: 'no-store' })
  const hex = answer.ok ? pick(await answer.json(), 'hex') : null
  return typeof hex === 'string' && txidOf(hex) === txid.toLowerCase() ? hex : null
}
