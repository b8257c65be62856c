import { networkOutputs, type PriceAnswer } from '#chain/payments/network-split.ts'
import { Failure } from '#common/errors.ts'
import type { WithState } from '#common/types/facade.ts'
import type { ExtraOutput, OnSigned, SendResult } from '#common/types/payments.ts'

export type { PriceAnswer }

/** Pays a price where the reader's answer says, and the outputs that belong to it, in one payment. */
export async function payNetwork(
  answer: PriceAnswer | null | undefined,
  price: number,
  extraOutputs: readonly ExtraOutput[] = [],
  onSigned?: OnSigned,
  purpose = '',
): Promise<WithState<SendResult>> {
  const [first, ...others] = networkOutputs(answer, price)
  if (!first) throw new Failure('refused', 'The network did not say where to pay. Nothing was spent.')
  return window.quenrix.wallet.send({
    to: first.address,
    satoshis: first.sats,
    extraOutputs: [...others.map(({ address, sats }) => ({ to: address, satoshis: sats })), ...extraOutputs],
    ...(onSigned && { onSigned }),
    ...(purpose && { purpose }),
  })
}
