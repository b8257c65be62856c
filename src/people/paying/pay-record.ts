// Pays for writing a record on chain. If the answer is lost, or the app is closed, another try within ten minutes sends
// the same signed record: a new signature would be another payment.
import { now, timeSince } from '#common/clock.ts'
import { codeOf, isCalledOff, txidOfBefore } from '#common/errors.ts'
import { allOf, count, readAs, record, text } from '#common/shape.ts'
import { readStored, readStoredJson, writeNote, writeStored } from '#common/storage/storage.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'

/** The storage key for the record that is being paid for. */
const KEY = 'quenrix.records.open.v1'
/**
 * For how long another try sends the same record. After that, the new record is sent: by then, another phone may have
 * written a newer one, and the old record would not count.
 */
const SAME_MS = 600_000

/**
 * The newest record, until it is certain whether it was paid for. Older ones are not stored: if the user tries one of
 * them again, it is signed and paid for again.
 */
const Open = record({ at: count, said: text, outputs: allOf(record({ lockingScript: text, satoshis: count })) })

/** The content of a record, without its time and signature. */
export const saidIn = (signed: SignedRecord): object => ({ ...signed, t: undefined, sig: undefined })

/**
 * Pays for the outputs that carry a record. If a record with the same content is still unfinished, pays for that one
 * instead.
 */
export async function payRecord(
  signed: SignedRecord,
  outputs: readonly ScriptOutput[],
): Promise<{ txid: string; rawTx?: string }> {
  const said = JSON.stringify(saidIn(signed))
  const before = readAs(Open, readStoredJson(KEY))
  const open = before?.said === said && timeSince(before.at) < SAME_MS ? before : { at: now(), said, outputs }
  const note = JSON.stringify(open)
  writeNote(KEY, note)
  // Another record may have been noted in the meantime. Leave that note alone.
  const forget = () => readStored(KEY) === note && writeStored(KEY, null)
  try {
    const paid = await window.quenrix.wallet.payScripts([...open.outputs])
    forget()
    return paid
  } catch (error) {
    // If a later try fails, the first one may still have been paid. Only a refusal means that it was not.
    if (isCalledOff(error) && (open !== before || codeOf(error) === 'refused')) forget()
    const txid = txidOfBefore(error)
    if (!txid) throw error
    return { txid }
  }
}
