// A pool moves with every payment, so one that is made anew is another one. When the answer to a payment was lost, the same
// order sends the very same transaction again: however often it is pressed, it pays once.
import { isUnpaid } from '#common/errors.ts'
import type { OnSigned, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { identityAddressOf } from '../tokens/held-tokens.ts'
import { payWithTokens } from '../tokens/pay-tokens.ts'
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

/** `order`: what makes two presses the same order. `plan` makes its payment, unless one may be out already. */
export async function payOnce(
  wallet: TokenWallet,
  order: object,
  plan: () => Promise<PoolPayment>,
  onSigned?: OnSigned,
): Promise<PoolPayment & { payment: ScriptPayment }> {
  const key = JSON.stringify([identityAddressOf(wallet), order])
  const planned = unsure.get(key) ?? (await plan())
  try {
    const payment = await payWithTokens(wallet, planned.outputs, planned.inputs, onSigned)
    unsure.delete(key)
    return { ...planned, payment }
  } catch (error) {
    if (isUnpaid(error)) unsure.delete(key)
    else unsure.set(key, planned)
    throw error
  }
}
