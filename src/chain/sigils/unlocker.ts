/*
 * Builds the script that spends a Sigil: a signature, the public key, then `preimage`.
 * `estimateLength` gives its size without signing, so both methods must keep to the same parts and
 * the same `compressed`.
 */
import type { ScriptTemplateUnlock } from '@bsv/sdk'
import { Failure } from '#common/errors.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '../scripts/sign-input.ts'
import { pushSize } from '../scripts/write.ts'

const SIGNATURE_SIZE = 74
/**
 * The key sizes count the byte that pushes the key: 33 + 1 if compressed, 65 + 1 if not.
 */
const KEY_SIZE = 34
const UNCOMPRESSED_KEY_SIZE = 66

/** Opens a version-1 Sigil with its owner's key and `preimage`, the bytes behind its collection's hash. */
export const sigilUnlocker = (key: Uint8Array, compressed: boolean, preimage: Uint8Array): ScriptTemplateUnlock => ({
  sign: async (transaction, inputIndex) => {
    const input = transaction.inputs[inputIndex]
    const output = input?.sourceTransaction?.outputs[input.sourceOutputIndex]
    if (!output)
      throw new Failure('invalid', "A Sigil is signed with its own transaction at hand, and this one's is missing.")
    // The signature covers the amount and script of the spent output, which the input itself
    // doesn't carry.
    const spent = { satoshis: output.satoshis ?? 0, subscript: output.lockingScript.toUint8Array() }
    const signature = signPreimage(key, inputPreimage(transaction, inputIndex, spent, SCOPE.ALL), SCOPE.ALL)
    return unlockingScript(signature, publicKeyOf(key, compressed), preimage)
  },
  estimateLength: async () =>
    SIGNATURE_SIZE + (compressed ? KEY_SIZE : UNCOMPRESSED_KEY_SIZE) + pushSize(preimage.length),
})
