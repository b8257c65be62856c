// Puts signed records on chain. The network writes those that it pays for. It only prepares the others, and the wallet pays.

import { addressOf } from '#chain/keys/address.ts'
import { pushText, scriptBytes, scriptPushes } from '#chain/scripts/walk.ts'
import { fromHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { joined } from '#common/paying/joined.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { phone } from '#phone/phone.ts'
import { jsonPost, networkAnswerError, type ReaderAnswer, readerAnswer } from '#reader/answer.ts'
import { payRecord, saidIn } from '../paying/pay-record.ts'
import { readOwnFee } from '../pictures/own-fee.ts'
import { checkStillInFront } from '../signer.ts'
import { isSponsorable, postSponsored } from './sponsor.ts'

/** Records that cost more are paid only after a yes. */
const ASK_ABOVE_SATS = 100_000
const RECORD_MAX_BYTES = 1_000_000
/** For all outputs together: the wallet pays the miners for their size, on top of the price. */
const SCRIPTS_MAX_BYTES = RECORD_MAX_BYTES + 10_000

interface NetworkPostResult {
  txid: string
  /** The network wrote the record and paid for it. */
  sponsored: boolean
}

const isOutput = (output: unknown): output is ScriptOutput => {
  const satoshis = pick(output, 'satoshis')
  return typeof pick(output, 'lockingScript') === 'string' && Number.isSafeInteger(satoshis) && Number(satoshis) >= 0
}

/** Whether the output carries this record, and no money. */
function carries({ lockingScript, satoshis }: ScriptOutput, { sig }: SignedRecord): boolean {
  if (satoshis !== 0) return false
  const script = scriptBytes(lockingScript)
  const body = pushText(script, scriptPushes(script).at(-1), RECORD_MAX_BYTES)
  return body !== null && pick(parseJson(body), 'sig') === sig
}

/** Asks the user before they pay more than small change for something whose price they have not seen. Throws if they say no. */
async function agreeToPrice(sats: number, message: string): Promise<void> {
  if (sats <= ASK_ABOVE_SATS) return
  if (!(await phone.dialogs.confirm({ title: 'Pay for this record?', message, yes: 'Pay', no: 'Cancel' })))
    throw new Failure('declined', 'You cancelled it, so nothing was paid.')
}

/** Throws unless the identity that signed the record is still in front: the wallet in front pays for the record. */
export const checkSignerPays = ({ pub }: Pick<SignedRecord, 'pub'>): Promise<void> =>
  checkStillInFront(addressOf(fromHex(pub)))

/** Asks the user about a large fee for putting a file on chain. For callers that don't show the price themselves, such as sites. */
export async function agreeToOwnFee(bytes: number): Promise<void> {
  const fee = await readOwnFee(bytes)
  await agreeToPrice(fee, `Your wallet pays about ${groupDigits(fee)} sats to put this file on chain.`)
}

/** Checks the outputs that the reader wants to be paid, and asks the user about a high price. */
async function agreeTo(outputs: readonly ScriptOutput[], payload: SignedRecord): Promise<void> {
  const bytes = outputs.reduce((sum, { lockingScript }) => sum + lockingScript.length / 2, 0)
  if (bytes > SCRIPTS_MAX_BYTES || !outputs.some((output) => carries(output, payload)))
    throw new Failure('refused', 'The network did not prepare your record, so nothing was paid.')
  const price = outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)
  await agreeToPrice(price, `The network asks ${groupDigits(price)} sats for writing this.`)
}

/** Asks the network to prepare the outputs that the wallet pays for a record. `outputs` is null if it prepared none. */
export async function prepareRecord(
  kind: string,
  payload: SignedRecord,
): Promise<{ answer: ReaderAnswer; outputs: ScriptOutput[] | null }> {
  const answer = await readerAnswer('/api/records/prepare', jsonPost({ kind, payload }))
  const { outputs } = answer.body
  const isPrepared = answer.ok && Array.isArray(outputs) && outputs.length > 0 && outputs.every(isOutput)
  return { answer, outputs: isPrepared ? outputs : null }
}

/**
 * Checks the prepared outputs and pays them; returns the txid. A second press signs the record again, but since it still says the same, it
 * is paid only once.
 */
export const payPrepared = joined(pay, { wishOf: ([, payload]) => saidIn(payload) })

async function pay(outputs: ScriptOutput[], payload: SignedRecord): Promise<string> {
  await agreeTo(outputs, payload)
  await checkSignerPays(payload)
  const { txid, rawTx } = await payRecord(payload, outputs)
  // The payment is out. If this call fails, the network finds it by itself.
  const told = rawTx
    ? readerAnswer('/api/records/posted', jsonPost({ raw: rawTx }))
    : readerAnswer(`/api/index/${txid}`, jsonPost({}))
  await told.catch(() => null)
  return txid
}

async function postPaid(kind: string, payload: SignedRecord): Promise<string> {
  const { answer, outputs } = await prepareRecord(kind, payload)
  if (!outputs) throw networkAnswerError(answer)
  return payPrepared(outputs, payload)
}

/** Puts a signed record on chain. `kind` is its short name: "post", "like". */
export async function postNetworkRecord(kind: string, payload: SignedRecord): Promise<NetworkPostResult> {
  if (isSponsorable(payload)) return { txid: await postSponsored(kind, payload), sponsored: true }
  return { txid: await postPaid(kind, payload), sponsored: false }
}
