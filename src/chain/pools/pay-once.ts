// A pool moves with every payment, so one that is made anew is another one. When the answer to a payment was lost, the same
// order sends the very same transaction again: however often it is pressed, it pays once. When the app ended meanwhile, the chain
// says whether it went out.
import { Failure, isUnpaid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/stored-list.ts'
import type { OnSigned, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { identityAddressOf } from '../tokens/held-tokens.ts'
import { payWithTokens } from '../tokens/pay-tokens.ts'
import { rawTransaction } from '../tx/raw-transaction.ts'
import type { OwnedInput, TokenWallet } from '../wallet.ts'

interface PoolPayment {
  outputs: readonly ScriptOutput[]
  inputs: readonly OwnedInput[]
  /** What goes in or out. */
  coins: bigint
  sats: bigint
  shares?: bigint
}

/** Who ordered what → its payment, of which nobody knows whether it went out. */
const unsure = new Map<string, PoolPayment>()

interface Signed {
  order: string
  txid: string
}

const isSigned = (value: unknown): value is Signed =>
  typeof pick(value, 'order') === 'string' && typeof pick(value, 'txid') === 'string'

/** The same for the next start of the app. */
const signed = storedList('quenrix.paid.pools.v1', isSigned)

const forget = (order: string): void => signed.drop((one) => one.order === order)

/** Refuses an order whose payment of before the end of the app went out; the next press is a new one. */
async function checkBefore(order: string): Promise<void> {
  const before = signed.all().find((one) => one.order === order)
  if (!before) return
  const isOut = (await rawTransaction(before.txid)) !== null
  forget(order)
  if (isOut)
    throw new Failure(
      'refused',
      'Your order of before went out after all: your wallet shows it. Nothing was paid now. Press again for another one.',
    )
}

/** `order`: what makes two presses the same order. `plan` makes its payment, unless one may be out already. */
export async function payOnce(
  wallet: TokenWallet,
  order: object,
  plan: () => Promise<PoolPayment>,
  onSigned?: OnSigned,
): Promise<PoolPayment & { payment: ScriptPayment }> {
  const key = JSON.stringify([identityAddressOf(wallet), order])
  const open = unsure.get(key)
  if (!open) await checkBefore(key)
  const planned = open ?? (await plan())
  const note: OnSigned = (payment) => {
    onSigned?.(payment)
    forget(key)
    signed.add({ order: key, txid: payment.txid })
  }
  try {
    const payment = await payWithTokens(wallet, planned.outputs, planned.inputs, note)
    unsure.delete(key)
    forget(key)
    return { ...planned, payment }
  } catch (error) {
    if (isUnpaid(error)) {
      unsure.delete(key)
      forget(key)
    } else unsure.set(key, planned)
    throw error
  }
}
