// Signs requests to the assistant's services. The time `t` of these records is in milliseconds.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { networkNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { jsonPost, type ReaderAnswer, readAnswer } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'

export async function signAssistantRecord<Fields extends { p: string }>(record: Fields): Promise<SignedRecord> {
  try {
    return await window.quenrix.wallet.signRecord({ ...record, t: networkNow() })
  } catch (cause) {
    throw new Failure('locked', 'Unlock the wallet to ask Oramel.', { cause })
  }
}

/**
 * Signs a record and posts it. If no answer comes, posts the same record a second time; the reader counts it only once.
 * If `signer` is given, throws when another address has signed.
 */
export async function postAssistantRecord<Fields extends { p: string }>(
  path: string,
  record: Fields,
  signer?: string,
): Promise<ReaderAnswer> {
  const signed = await signAssistantRecord(record)
  if (signer !== undefined && addressOf(fromHex(signed.pub)) !== signer)
    throw new Failure('declined', 'You switched to another wallet.')
  const order = jsonPost(signed)
  const post = async () => readAnswer(await readerFetch(path, order))
  return post().catch(post)
}
