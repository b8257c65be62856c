// The orders that founders give to the reader.
import { unixNow } from '#common/clock.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/** Posts a signed order to a path like "/admin/house/money", only at the first reader; returns its answer. */
export async function postAdminRecord(path: string, fields: object = {}): Promise<Record<string, unknown>> {
  const record = { ...fields, p: 'morvik-admin', path, t: unixNow() }
  const signed = await window.quenrix.wallet.signRecord(record)
  const answer = await readAnswer(await readerFetchOnce(`/api${path}`, jsonPost(signed)))
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  return answer.body
}
