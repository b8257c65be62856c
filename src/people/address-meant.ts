import { hashOfAddress } from '#chain/keys/address.ts'
import { agreeToPerson } from '#chain/payments/known-payees.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { networkAnswerError, readerAnswer } from '#reader/answer.ts'
import { calledHere } from './known-person.ts'

/**
 * Returns the address for a name ("$bobby"), a number ("#101") or an address that the user typed. If a name or number
 * led to another address before, the user has to accept the new one.
 */
export async function addressMeant(text: string): Promise<string> {
  const typed = text.trim()
  if (hashOfAddress(typed)) return typed
  const answer = await readerAnswer(`/api/resolve/${encodeURIComponent(calledHere(typed) ?? typed)}`)
  const address = pick(answer.body, 'address')
  if (answer.ok && typeof address === 'string' && hashOfAddress(address)) {
    await agreeToPerson('address of', typed, address)
    return address
  }
  if (answer.status === 429 || answer.status >= 500) throw networkAnswerError(answer)
  const said = pick(answer.body, 'error')
  throw new Failure(
    'not-found',
    typeof said === 'string' && said ? said.replace(/^nobody/, 'Nobody') : `Could not find ${typed}.`,
  )
}
