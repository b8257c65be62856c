// Records that the wallet puts on chain. Signed at another second, each would be another payment: whoever heard no end of one, or
// closed the app in the middle of it, and presses again means the first.
import { now, timeSince } from '#common/clock.ts'
import { txidOfBefore } from '#common/errors.ts'
import { ordersOf } from '#common/orders.ts'
import { allOf, count, record, text } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'

const records = ordersOf('records', null, allOf(record({ lockingScript: text, satoshis: count })))
/** Something else may have been said since then, from another phone: the older record would not come after it. */
const SAME_MS = 600_000

/** What a record says, whenever it was signed. */
export const saidIn = (signed: SignedRecord): object => ({ ...signed, t: undefined, sig: undefined })

/** Pays the outputs that carry a record, or those of before that say the same. */
export async function payRecord(
  signed: SignedRecord,
  outputs: readonly ScriptOutput[],
): Promise<{ txid: string; rawTx?: string }> {
  const id = JSON.stringify(saidIn(signed))
  const [before] = records.open()
  // Only the last one: what is said by now comes after it.
  if (before) records.drop(before)
  const isSame = before?.id === id && timeSince(before.at) < SAME_MS
  const open = isSame ? before : { id, at: now(), said: [...outputs] }
  return records.pay(open, () =>
    window.quenrix.wallet.payScripts(open.said).catch((error: unknown) => {
      const txid = txidOfBefore(error)
      if (!txid) throw error
      return { txid }
    }),
  )
}
