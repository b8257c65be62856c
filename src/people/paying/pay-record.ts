// Pays for records that the wallet puts on chain itself. A record signed again a second later would be another payment. So if the user
// presses again after a lost answer, or after the app was closed in the middle, the first record is sent again.
import { now, timeSince } from '#common/clock.ts'
import { isCalledOff, txidOfBefore } from '#common/errors.ts'
import { allOf, count, readAs, record, text } from '#common/shape.ts'
import { readStoredJson, writeNote, writeStored } from '#common/storage/storage.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'

/**
 * Unlike the notes of orders, this one is not copied to the network before the payment: it may be large, and is needed for ten minutes at
 * most.
 */
const KEY = 'quenrix.records.open.v1'
/**
 * How long to send the first record again. After that, another phone may have said something newer, and the old record would count as
 * older.
 */
const SAME_MS = 600_000

/** Only the last record is noted. If an older one were sent again after it, the older one would still count as said earlier. */
const Open = record({ at: count, said: text, outputs: allOf(record({ lockingScript: text, satoshis: count })) })

/** What a record says, without the time and the signature. */
export const saidIn = (signed: SignedRecord): object => ({ ...signed, t: undefined, sig: undefined })

/** Pays the outputs that carry a record. If a recent unfinished payment says the same, pays that one's outputs instead. */
export async function payRecord(
  signed: SignedRecord,
  outputs: readonly ScriptOutput[],
): Promise<{ txid: string; rawTx?: string }> {
  const said = JSON.stringify(saidIn(signed))
  const before = readAs(Open, readStoredJson(KEY))
  const open = before?.said === said && timeSince(before.at) < SAME_MS ? before : { at: now(), said, outputs }
  writeNote(KEY, JSON.stringify(open))
  try {
    const paid = await window.quenrix.wallet.payScripts([...open.outputs])
    writeStored(KEY, null)
    return paid
  } catch (error) {
    if (isCalledOff(error)) writeStored(KEY, null)
    const txid = txidOfBefore(error)
    if (!txid) throw error
    return { txid }
  }
}
