// Writes signed records on chain. The network pays for some kinds, and the user's wallet for the others.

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

/** If a record costs more than this, the user is asked first. */
const ASK_ABOVE_SATS = 100_000
const RECORD_MAX_BYTES = 1_000_000
/** The maximum size of all outputs together. The wallet pays the miners for every byte. */
const SCRIPTS_MAX_BYTES = RECORD_MAX_BYTES + 10_000

interface NetworkPostResult {
  txid: string
  /** Whether the network has paid for the record. */
  sponsored: boolean
}

const isOutput = (output: unknown): output is ScriptOutput => {
  const satoshis = pick(output, 'satoshis')
  return typeof pick(output, 'lockingScript') === 'string' && Number.isSafeInteger(satoshis) && Number(satoshis) >= 0
}

/** Whether an output carries this record, without any money. */
function carries({ lockingScript, satoshis }: ScriptOutput, { sig }: SignedRecord): boolean {
  if (satoshis !== 0) return false
  const script = scriptBytes(lockingScript)
  const body = pushText(script, scriptPushes(script).at(-1), RECORD_MAX_BYTES)
  return body !== null && pick(parseJson(body), 'sig') === sig
}

/** Asks the user whether to pay, unless the price is very small. Throws if they decline. */
async function agreeToPrice(sats: number, message: string): Promise<void> {
  if (sats <= ASK_ABOVE_SATS) return
  if (!(await phone.dialogs.confirm({ title: 'Pay for this record?', message, yes: 'Pay', no: 'Cancel' })))
    throw new Failure('declined', 'You cancelled it, so nothing was paid.')
}

/** Throws if the identity that signed the record is no longer active: another one would then pay for it. */
export const checkSignerPays = ({ pub }: Pick<SignedRecord, 'pub'>): Promise<void> =>
  checkStillInFront(addressOf(fromHex(pub)))

/** If it is expensive to put a file on chain, asks the user first. Call this if the user has not seen the price. */
export async function agreeToOwnFee(bytes: number): Promise<void> {
  const fee = await readOwnFee(bytes)
  await agreeToPrice(fee, `Your wallet pays about ${groupDigits(fee)} sats to put this file on chain.`)
}

/** Checks that the outputs from the reader carry the user's record. Asks the user if the price is high. */
async function agreeTo(outputs: readonly ScriptOutput[], payload: SignedRecord): Promise<void> {
  const bytes = outputs.reduce((sum, { lockingScript }) => sum + lockingScript.length / 2, 0)
  if (bytes > SCRIPTS_MAX_BYTES || !outputs.some((output) => carries(output, payload)))
    throw new Failure('refused', 'The network did not prepare your record, so nothing was paid.')
  const price = outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)
  await agreeToPrice(price, `The network asks ${groupDigits(price)} sats for writing this.`)
}

/**
 * Asks the network for the outputs that the wallet has to pay for a record. `outputs` is null if the network refuses,
 * or sends no valid ones.
 */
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
 * Checks and pays the outputs for a record, and returns the txid. If the user presses again in the meantime, the record
 * is still only paid for once.
 */
export const payPrepared = joined(pay, { wishOf: ([, payload]) => saidIn(payload) })

async function pay(outputs: ScriptOutput[], payload: SignedRecord): Promise<string> {
  await agreeTo(outputs, payload)
  await checkSignerPays(payload)
  const { txid, rawTx } = await payRecord(payload, outputs)
  // The record is paid for. Telling the network only helps it to find the record sooner.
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

/** Writes a signed record on chain. `kind` is a short name, such as "post" or "like". */
export async function postNetworkRecord(kind: string, payload: SignedRecord): Promise<NetworkPostResult> {
  if (isSponsorable(payload)) return { txid: await postSponsored(kind, payload), sponsored: true }
  return { txid: await postPaid(kind, payload), sponsored: false }
}
