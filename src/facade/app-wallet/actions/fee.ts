import { estimateTxBytes, feeFor } from '#chain/payments/fee.ts'

const OUTPUT_HEAD = 9
const INPUT_HEAD = 45

/**
 * Estimates the network fee of a payment that is not built yet. The fee can be high: a page may ask for scripts of many
 * megabytes.
 */
export function expectedFee(
  payment: {
    outputs: readonly { lockingScript: string }[]
    /**
     * The number of inputs that the app names. Each is counted with an ordinary signature, as is one coin of the
     * wallet.
     */
    signed?: number
    /** The lengths of the unlocking scripts that the app brings, in bytes. */
    unlocks?: readonly number[]
  },
  feePerKb: number,
): number {
  const { outputs, signed = 0, unlocks = [] } = payment
  const scripts = outputs.reduce((bytes, { lockingScript }) => bytes + OUTPUT_HEAD + lockingScript.length / 2, 0)
  const brought = unlocks.reduce((bytes, length) => bytes + INPUT_HEAD + length, 0)
  return feeFor(estimateTxBytes(1 + signed, 1) + scripts + brought, feePerKb)
}
