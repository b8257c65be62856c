import { estimateTxBytes, feeFor } from '#chain/payments/fee.ts'

const OUTPUT_HEAD = 9
const INPUT_HEAD = 45

/**
 * What the miners will ask for a payment that is not built yet. A page may ask for scripts of many megabytes that carry no
 * satoshi: then the fee is the payment.
 */
export function expectedFee(
  payment: {
    outputs: readonly { lockingScript: string }[]
    /** Inputs that the wallet signs beside its own coin. */
    signed?: number
    /** Lengths of the scripts that the app brings. */
    unlocks?: readonly number[]
  },
  feePerKb: number,
): number {
  const { outputs, signed = 0, unlocks = [] } = payment
  const scripts = outputs.reduce((bytes, { lockingScript }) => bytes + OUTPUT_HEAD + lockingScript.length / 2, 0)
  const brought = unlocks.reduce((bytes, length) => bytes + INPUT_HEAD + length, 0)
  return feeFor(estimateTxBytes(1 + signed, 1) + scripts + brought, feePerKb)
}
