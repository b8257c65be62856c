// Signs for coins that belong to one key of the wallet.
import type { ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import { type Bytes, sameBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { bareKeyIn } from '../scripts/bare-key.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '../scripts/sign-input.ts'

/** In bytes: a signature and a public key, each with its push. */
const LENGTH = 108
const LENGTH_UNCOMPRESSED = 140

/**
 * Whether the script asks for a signature of this very key and nothing else. The key may be written compressed or not.
 */
function isBareKey(script: Uint8Array, key: Uint8Array): boolean {
  const asked = bareKeyIn(script)
  return asked !== null && sameBytes(asked, publicKeyOf(key, asked.length === 33))
}

function spentBy(transaction: Transaction, inputIndex: number) {
  const input = transaction.inputs[inputIndex]
  const output = input?.sourceTransaction?.outputs[input.sourceOutputIndex]
  if (output?.satoshis === undefined)
    throw new Failure('damaged', 'A coin of this payment is not in the transaction that should hold it.')
  return { satoshis: output.satoshis, subscript: output.lockingScript.toUint8Array() }
}

/** Opens coins of a key, whether they are locked to its address or to the bare public key. */
export function unlockerFor(key: Uint8Array, compressed = true): ScriptTemplateUnlock {
  let publicKey: Bytes | undefined
  return {
    sign: async (transaction, inputIndex) => {
      const spent = spentBy(transaction, inputIndex)
      const signature = signPreimage(key, inputPreimage(transaction, inputIndex, spent, SCOPE.ALL), SCOPE.ALL)
      if (isBareKey(spent.subscript, key)) return unlockingScript(signature)
      publicKey ??= publicKeyOf(key, compressed)
      return unlockingScript(signature, publicKey)
    },
    estimateLength: async () => (compressed ? LENGTH : LENGTH_UNCOMPRESSED),
  }
}
