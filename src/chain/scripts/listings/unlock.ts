// Spends listings: the seller takes a piece back, a buyer pays for it.
import type { ScriptTemplateUnlock, Transaction, TransactionOutput, UnlockingScript } from '@bsv/sdk'
import { joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { publicKeyOf } from '../../keys/curve.ts'
import { OP } from '../opcodes.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '../sign-input.ts'
import { type Script, scriptBytes, scriptPushes } from '../walk.ts'
import { pushSize } from '../write.ts'
import { decodeV2, signedPartOfV2, V2_CANCEL_MARKER } from './ordlock-v2.ts'
import { outputBytes } from './output-bytes.ts'

type Sign = (transaction: Transaction, inputIndex: number) => UnlockingScript

const template = (sign: Sign, length: (...of: Parameters<Sign>) => number): ScriptTemplateUnlock => ({
  sign: async (transaction, inputIndex) => sign(transaction, inputIndex),
  estimateLength: async (transaction, inputIndex) => length(transaction, inputIndex),
})

/** The end of an unlocking script that takes a listing back: signature, public key, and OP_1 for "back". */
function cancelItems(key: Uint8Array, satoshis: number, lock: Script, ...[transaction, inputIndex]: Parameters<Sign>) {
  const preimage = inputPreimage(transaction, inputIndex, { satoshis, subscript: scriptBytes(lock) }, SCOPE.ALL)
  return [signPreimage(key, preimage, SCOPE.ALL), publicKeyOf(key), OP.ONE] as const
}

/** Takes a v1 listing back. */
export const ordLockCancel = (key: Uint8Array, sourceSatoshis: number, lockingScript: Script): ScriptTemplateUnlock =>
  template(
    (...at) => unlockingScript(...cancelItems(key, sourceSatoshis, lockingScript, ...at)),
    () => 107,
  )

/** Takes a v2 listing back. */
export const ordLockV2Cancel = (key: Uint8Array, sourceSatoshis: number, lockingScript: Script): ScriptTemplateUnlock =>
  template(
    (...at) => unlockingScript(V2_CANCEL_MARKER, ...cancelItems(key, sourceSatoshis, lockingScript, ...at)),
    () => 120,
  )

const bytesOf = ({ satoshis = 0, lockingScript }: TransactionOutput) =>
  outputBytes(satoshis, lockingScript.toUint8Array())

/** Buys a v1 listing: output 0 takes the piece, output 1 pays the seller, the rest is up to the buyer. */
export function ordLockPurchase(sourceSatoshis: number, lockingScript: Script): ScriptTemplateUnlock {
  const subscript = scriptBytes(lockingScript)
  const sign: Sign = (transaction, inputIndex) => {
    const [piece, payment, ...rest] = transaction.outputs
    if (!piece || !payment)
      throw new Failure('invalid', "A purchase needs the buyer's output and the seller's payment.")
    const preimage = inputPreimage(transaction, inputIndex, { satoshis: sourceSatoshis, subscript }, SCOPE.ALL_ANYONE)
    return unlockingScript(bytesOf(piece), joinBytes(...rest.map(bytesOf)), preimage, OP.FALSE)
  }
  return template(sign, (...at) => sign(...at).toUint8Array().length)
}

/** The script that buys a v2 listing. The output that pays the seller must have the same index as this input. */
function purchaseUnlockV2(
  transaction: Transaction,
  inputIndex: number,
  sourceSatoshis: number,
  lockingScript: Script,
): UnlockingScript {
  const subscript = signedPart(lockingScript)
  const spent = { satoshis: sourceSatoshis, subscript }
  return unlockingScript(inputPreimage(transaction, inputIndex, spent, SCOPE.SINGLE_ANYONE), OP.FALSE)
}

function signedPart(lockingScript: Script): Uint8Array {
  const script = scriptBytes(lockingScript)
  const listing = decodeV2(script)
  if (!listing) throw new Failure('invalid', 'OrdLock v2: not a v2 listing.')
  return signedPartOfV2(script, listing)
}

const PREIMAGE_BYTES_WITHOUT_SUBSCRIPT = 156
const varIntSize = (n: number) => (n < 0xfd ? 1 : n <= 0xffff ? 3 : 5)

/** Buys a v2 listing. */
export const ordLockV2Purchase = (sourceSatoshis: number, lockingScript: Script): ScriptTemplateUnlock =>
  template(
    (transaction, inputIndex) => purchaseUnlockV2(transaction, inputIndex, sourceSatoshis, lockingScript),
    () => {
      const { length } = signedPart(lockingScript)
      return pushSize(PREIMAGE_BYTES_WITHOUT_SUBSCRIPT + varIntSize(length) + length) + 1
    },
  )

/**
 * Whether an unlocking script buys a listing. Such a script ends with the preimage and OP_0; a script that takes a
 * listing back ends with OP_1.
 */
export function buysListing(unlocking: Uint8Array): boolean {
  const items = scriptPushes(unlocking)
  return items.at(-1)?.op === OP.FALSE && (items.at(-2)?.len ?? 0) > PREIMAGE_BYTES_WITHOUT_SUBSCRIPT
}
