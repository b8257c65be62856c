// What payments cost. A fee rate is in satoshis per 1,000 bytes.
import type { Transaction } from '@bsv/sdk'
import { Failure } from '#common/errors.ts'
import { MIN_VIABLE_FEE_PER_KB } from '#common/settings.ts'
import type { Coin } from '#common/types/wallet.ts'

export const DEFAULT_FEE_PER_KB = MIN_VIABLE_FEE_PER_KB

const PLAIN_INPUT = 148
const UNCOMPRESSED_KEY_EXTRA = 32
const PLAIN_OUTPUT = 34

/** The size in bytes of a payment that is not built yet. */
export const estimateTxBytes = (inputs: number, outputs: number, uncompressedInputs = 0): number =>
  10 + PLAIN_INPUT * inputs + UNCOMPRESSED_KEY_EXTRA * uncompressedInputs + PLAIN_OUTPUT * outputs

/**
 * The fee for a number of bytes. Divides before it multiplies, so that it rounds as miners' software does (1,110 bytes
 * at 100 cost 112).
 */
export const feeFor = (bytes: number, feePerKb = DEFAULT_FEE_PER_KB): number =>
  Math.max(1, Math.ceil((bytes / 1000) * feePerKb))

/** What spending one more coin adds to a fee; not rounded to whole satoshis. */
export const inputCost = ({ compressed }: Pick<Coin, 'compressed'>, feePerKb = DEFAULT_FEE_PER_KB): number =>
  ((PLAIN_INPUT + (compressed === false ? UNCOMPRESSED_KEY_EXTRA : 0)) / 1000) * feePerKb

const countSize = (n: number): number => (n < 0xfd ? 1 : n <= 0xffff ? 3 : n <= 0xffffffff ? 5 : 9)
const scriptSize = (length: number): number => countSize(length) + length

async function signedSize(transaction: Transaction): Promise<number> {
  const { inputs, outputs } = transaction
  let size = 8 + countSize(inputs.length) + countSize(outputs.length)
  for (const { lockingScript } of outputs) size += 8 + scriptSize(lockingScript.toUint8Array().length)
  for (const [i, { unlockingScript, unlockingScriptTemplate }] of inputs.entries()) {
    const known = unlockingScript?.toUint8Array().length
    size += 40 + scriptSize(known ?? (await unlockingScriptTemplate?.estimateLength(transaction, i)) ?? 0)
  }
  return size
}

const sum = (amounts: readonly (number | undefined)[]): number => amounts.reduce<number>((all, one = 0) => all + one, 0)

/** The sum of the satoshis in a transaction's inputs. Each input needs its source transaction. */
export const inputSatoshis = ({ inputs }: Transaction): number =>
  sum(
    inputs.map(({ sourceTransaction, sourceOutputIndex }) => {
      const spent = sourceTransaction?.outputs[sourceOutputIndex]
      if (!spent) throw new Failure('damaged', 'A coin of this payment is not in the transaction that should hold it.')
      return spent.satoshis
    }),
  )

export const outputSatoshis = ({ outputs }: Transaction): number => sum(outputs.map(({ satoshis }) => satoshis))

/** The fee of a payment, which may still be unsigned. */
export const feeOf = async (transaction: Transaction, feePerKb = DEFAULT_FEE_PER_KB): Promise<number> =>
  Math.ceil(((await signedSize(transaction)) / 1000) * feePerKb)

/**
 * Gives the change output what is left after the fee. If nothing is left, removes the output. Call this before signing.
 */
export async function settleChange(transaction: Transaction, feePerKb = DEFAULT_FEE_PER_KB): Promise<void> {
  const fee = await feeOf(transaction, feePerKb)
  const paid = sum(transaction.outputs.map(({ change, satoshis }) => (change ? 0 : satoshis)))
  const left = inputSatoshis(transaction) - paid - fee
  if (left < 0)
    throw new Failure('short-of-coins', 'Transaction inputs are insufficient for the requested outputs and fee.')
  if (left === 0) transaction.outputs = transaction.outputs.filter(({ change }) => !change)
  const change = transaction.outputs.find((output) => output.change)
  if (change) change.satoshis = left
}

interface Boost {
  readonly totalBytes: number
  readonly parentFee: number
  readonly childFee: number
  /** The fee rate of parent and child together. */
  readonly effectiveRate: number
}

/**
 * Works out the fee of a payment to oneself (the child) that spends from a slow payment (the parent). With this fee,
 * miners take both into a block.
 */
export function planBoost(plan: {
  readonly parentBytes: number
  readonly parentFee: number
  readonly childInputs: number
  readonly targetFeePerKb?: number
}): Boost {
  const { parentBytes, parentFee, childInputs, targetFeePerKb = DEFAULT_FEE_PER_KB } = plan
  const childBytes = estimateTxBytes(childInputs, 1)
  const totalBytes = parentBytes + childBytes
  const childFee = Math.max(feeFor(childBytes, targetFeePerKb), feeFor(totalBytes, targetFeePerKb) - parentFee)
  const effectiveRate = Math.round(((parentFee + childFee) / totalBytes) * 1000)
  return { totalBytes, parentFee, childFee, effectiveRate }
}
