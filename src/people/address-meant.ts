import { hashOfAddress } from '#chain/keys/address.ts'
import { agreeToPerson } from '#chain/payments/known-payees.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { readerAnswer } from '#reader/answer.ts'

/**
 * The address that the user means by a typed name ("$bobby"), number ("#101") or address. The network is only asked about names and
 * numbers, so it can't replace a typed address. If a name or number meant another address before, the user has to agree to the new one.
 */
export async function addressMeant(text: string): Promise<string> {
  const typed = text.trim()
  if (hashOfAddress(typed)) return typed
  const { ok, body } = await readerAnswer(`/api/resolve/${encodeURIComponent(typed)}`)
  const address = pick(body, 'address')
  if (ok && typeof address === 'string' && hashOfAddress(address)) {
    await agreeToPerson('address of', typed, address)
    return address
  }
  const said = pick(body, 'error')
  throw new Failure(
    'not-found',
    typeof said === 'string' && said ? said.replace(/^nobody/, 'Nobody') : `Could not find ${typed}.`,
  )
}
