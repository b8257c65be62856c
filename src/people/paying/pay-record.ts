// Pays for records that the wallet puts on chain itself. A record signed again a second later would be another payment. So if the user
// presses again after a lost answer, or after the app was closed in the middle, the first record is sent again.
import { now, timeSince } from '#common/clock.ts'
import { isCalledOff, txidOfBefore } from '#common/errors.ts'
import { allOf, count, readAs, record, text } from '#common/shape.ts'
import { readStoredJson, writeNote, writeStored } from '#common/storage/storage.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'

/**
 * Holds the record that is being paid for. Notes of orders are also copied to the network, but not this one: it may be large, and is needed
 * for ten minutes at most.
 */
const KEY = 'quenrix.records.open.v1'
/**
 * For how long a second press sends the first record again. Later, it sends a new one: another phone may have said something newer by then,
 * and would win over the old record.
 */
const SAME_MS = 600_000

/** Only the last record is noted. Sending an older one again would not make it the newest, since the time inside a record decides that. */
const Open = record({ at: count, said: text, outputs: allOf(record({ lockingScript: text, satoshis: count })) })

/** What a record says, without the time and the signature. */
export const saidIn = (signed: SignedRecord): object => ({ ...signed, t: undefined, sig: undefined })

/** Pays the outputs that carry a record. If an unfinished payment of the last ten minutes says the same, its outputs are paid instead. */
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
