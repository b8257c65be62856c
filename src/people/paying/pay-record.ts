// Records that the wallet puts on chain. Signed at another second, each would be another payment: whoever heard no end of one, or
// closed the app in the middle of it, and presses again means the first.
import { now, timeSince } from '#common/clock.ts'
import { isCalledOff, txidOfBefore } from '#common/errors.ts'
import { allOf, count, readAs, record, text } from '#common/shape.ts'
import { readStoredJson, writeNote, writeStored } from '#common/storage/storage.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'

/** Unlike an order it may be large and is soon over: no post waits until it lies sealed at the network, too. */
const KEY = 'quenrix.records.open.v1'
/** Something else may have been said since then, from another phone: the older record would not come after it. */
const SAME_MS = 600_000

/** Only the last one: what is said by now comes after it. */
const Open = record({ at: count, said: text, outputs: allOf(record({ lockingScript: text, satoshis: count })) })

/** What a record says, whenever it was signed. */
export const saidIn = (signed: SignedRecord): object => ({ ...signed, t: undefined, sig: undefined })

/** Pays the outputs that carry a record, or those of before that say the same. */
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
