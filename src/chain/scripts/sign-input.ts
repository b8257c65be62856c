// The parts of unlocking scripts: the bytes that an input's signature covers, and the signature.
import { LockingScript, type Transaction, TransactionSignature, UnlockingScript } from '@bsv/sdk'
import { type Bytes, joinBytes, toHex } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'
import { signHash } from '../keys/curve.ts'
import { type ScriptPart, writeScript } from './write.ts'

const { SIGHASH_ALL, SIGHASH_SINGLE, SIGHASH_ANYONECANPAY, SIGHASH_FORKID } = TransactionSignature

/** What a signature covers: which outputs, and whether others may add inputs. */
export const SCOPE = {
  ALL: SIGHASH_ALL | SIGHASH_FORKID,
  ALL_ANYONE: SIGHASH_ALL | SIGHASH_ANYONECANPAY | SIGHASH_FORKID,
  SINGLE_ANYONE: SIGHASH_SINGLE | SIGHASH_ANYONECANPAY | SIGHASH_FORKID,
} as const

/** The preimage: the bytes that an input's signature covers (BIP-143 with the fork id). */
export function inputPreimage(
  transaction: Transaction,
  inputIndex: number,
  spent: { readonly satoshis: number; readonly subscript: Uint8Array },
  scope: number,
): Uint8Array {
  const input = transaction.inputs[inputIndex]
  const sourceTXID = input?.sourceTXID ?? input?.sourceTransaction?.id('hex')
  if (!input || !sourceTXID) throw new RangeError('The input does not say what it spends.')
  return TransactionSignature.formatBytes({
    sourceTXID,
    sourceOutputIndex: input.sourceOutputIndex,
    sourceSatoshis: spent.satoshis,
    transactionVersion: transaction.version,
    otherInputs: [],
    allInputs: transaction.inputs,
    outputs: transaction.outputs,
    inputIndex,
    subscript: LockingScript.fromBinaryView(spent.subscript),
    inputSequence: input.sequence ?? 0xffffffff,
    lockTime: transaction.lockTime,
    scope,
    // While a transaction signs all its inputs, it keeps the hashes that they share.
    cache: transaction.getSignatureHashCache(),
  })
}

/** The signature of a preimage as scripts want it: DER, then the scope. */
export const signPreimage = (key: Uint8Array, preimage: Uint8Array, scope: number): Bytes =>
  joinBytes(signHash(key, hash256(preimage)), Uint8Array.of(scope))

export const unlockingScript = (...items: readonly ScriptPart[]): UnlockingScript =>
  UnlockingScript.fromHex(toHex(writeScript(...items)))
