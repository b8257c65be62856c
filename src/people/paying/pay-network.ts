import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { networkOutputs, type PriceAnswer } from '#chain/payments/network-split.ts'
import { Failure } from '#common/errors.ts'
import type { WithState } from '#common/types/facade.ts'
import type { ExtraOutput, OnSigned, SendResult } from '#common/types/payments.ts'
import { checkStillInFront } from '../signer.ts'

export type { PriceAnswer }

/** What a payment to the network is for: two that look alike are not taken for one. */
interface Purpose {
  kind: 'board' | 'mint'
  of: string | number
  /** The address of whoever pressed, and gets it. */
  by: string
}

/** Pays a price where the reader's answer says, and the outputs that belong to it, in one payment. */
export async function payNetwork(
  answer: PriceAnswer | null | undefined,
  price: number,
  { kind, of, by }: Purpose,
  extraOutputs: readonly ExtraOutput[] = [],
  onSigned?: OnSigned,
): Promise<WithState<SendResult>> {
  const [first, ...others] = networkOutputs(answer, price)
  if (!first) throw new Failure('refused', 'The network did not say where to pay. Nothing was spent.')
  await agreeToNetwork(kind, answer, price)
  await checkStillInFront(by)
  return window.quenrix.wallet.send({
    to: first.address,
    satoshis: first.sats,
    extraOutputs: [...others.map(({ address, sats }) => ({ to: address, satoshis: sats })), ...extraOutputs],
    ...(onSigned && { onSigned }),
    purpose: `${kind} ${of}`,
  })
}
