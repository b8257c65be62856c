import { pick } from '#common/json.ts'
import { fetchReaderJson } from './reader.ts'

/** Satoshis for one US dollar, as the reader counts; 0 when it does not know. */
export async function readSatsPerUsd(): Promise<number> {
  const rate = pick(await fetchReaderJson('/api/rate'), 'satsPerUsd')
  return typeof rate === 'number' && rate > 0 && Number.isFinite(rate) ? rate : 0
}
