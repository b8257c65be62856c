import { satoshisIn } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { parseJson, pick } from '#common/json.ts'
import type { CutShortPayment } from '#common/types/wallet.ts'
import type { NotedPayment } from '../../records.ts'

/** What the user is told of a payment, and the address of a coin that it spends, which shows whose payment it is. */
export const inShort = (payment: NotedPayment): CutShortPayment & { address: string } => ({
  txid: payment.tx.id('hex'),
  at: payment.at,
  sent: sentBy(payment),
  address: payment.selection.chosen[0]?.address ?? '',
})

/**
 * The satoshis that a payment sends away, without its fee. What was already in a swap's pool and stays there doesn't
 * count.
 */
function sentBy({ tx, change, selection }: NotedPayment): number {
  const back = change && toHex(p2pkhScript(change.address))
  const gone = tx.outputs.reduce(
    (sum, { satoshis = 0, lockingScript }) => (lockingScript.toHex() === back ? sum : sum + satoshis),
    0,
  )
  const own = satoshisIn(selection.chosen)
  return Math.max(0, gone - (selection.total - own))
}

/** The address that a plain send pays; undefined for a payment to scripts. */
export function payeeOf({ request }: NotedPayment): string | undefined {
  const to = pick(parseJson(request), 'to')
  return typeof to === 'string' ? to.trim() : undefined
}
