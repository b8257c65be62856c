// Sends requests that the reader accepts only from the network's founders.
import { unixNow } from '#common/clock.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/** Signs a request, and sends it to a path such as "/admin/house/money". Returns the reader's answer. */
export async function postAdminRecord(path: string, fields: object = {}): Promise<Record<string, unknown>> {
  const record = { ...fields, p: 'morvik-admin', path, t: unixNow() }
  const signed = await window.quenrix.wallet.signRecord(record)
  const answer = await readAnswer(await readerFetchOnce(`/api${path}`, jsonPost(signed)))
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  return answer.body
}
