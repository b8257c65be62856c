// What the founders ask of the reader.
import { unixNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'

/** Posts a signed order to a path like "/admin/house/money", to the first reader alone, and gives its answer. */
export async function postAdminRecord(path: string, fields: object = {}): Promise<Record<string, unknown>> {
  const record = { ...fields, p: 'morvik-admin', path, t: unixNow() }
  const signed = await window.quenrix.wallet.signRecord(record)
  const answer = await readAnswer(await request(`${hosts.reader}/api${path}`, jsonPost(signed)))
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  return answer.body
}
