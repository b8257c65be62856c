// OrdLock v1, the published listing contract of 1Sat ordinals: anyone may take the piece by paying the seller its price
// in the same transaction, and the seller may take it back.
import { type Bytes, fromHex, indexOfBytes, joinBytes, toHex } from '#common/bytes.ts'
import { keyHashOf, p2pkhScript } from '../p2pkh.ts'
import { pushData, type Script, scriptBytes, scriptPushes } from '../walk.ts'
import { writeScript } from '../write.ts'
import { OLOCK_SUFFIX } from './ordlock-v1-body.ts'
import { payoutBytes, readOutputBytes } from './output-bytes.ts'

const PREFIX = fromHex(
  '2097dfd76851bf465e8f715593b217714858bbe9570ff3bd5e33840a34e20ff0262102ba79df5f8ae7604a9830f03c7933028186aede0675a16f025dc4f8be8eec0382201008ce7480da41702918d1ec8e6849ba32b4d65b1e40dc669c31a1e6306b266c0000',
)
const SUFFIX = fromHex(OLOCK_SUFFIX)

/** The lock of a piece for sale. `cancelAddress` takes it back, `sellerAddress` receives the price. */
export function ordLockScript(cancelAddress: string, sellerAddress: string, priceSats: number): Bytes {
  const payment = payoutBytes(priceSats, p2pkhScript(sellerAddress))
  return joinBytes(PREFIX, writeScript(keyHashOf(cancelAddress), payment), SUFFIX)
}

/** The contract's two parameters, which follow its beginning; null if the script does not hold the contract. */
function parametersOf(script: Uint8Array): [cancel: Uint8Array | null, payment: Uint8Array | null] | null {
  const at = indexOfBytes(script, PREFIX)
  if (at < 0) return null
  const [cancel, payment] = scriptPushes(script, at + PREFIX.length)
  return [pushData(script, cancel), pushData(script, payment)]
}

export const isOrdLockV1 = (script: Uint8Array): boolean => indexOfBytes(script, PREFIX) >= 0

/** The hash (hex) of the key that takes a v1 listing back; null for any other script. */
export function ordLockCancelHash(lock: Script): string | null {
  const script = scriptBytes(lock)
  const cancel = parametersOf(script)?.[0]
  return cancel?.length === 20 && indexOfBytes(script, SUFFIX) >= 0 ? toHex(cancel) : null
}

/** The payment that a v1 listing asks for; null if the script names none. Does not check the end of the contract. */
export function ordLockPayout(lock: Script): { satoshis: number; lockingScript: string } | null {
  const payment = parametersOf(scriptBytes(lock))?.[1]
  const payout = payment && readOutputBytes(payment)
  return payout ? { satoshis: payout.satoshis, lockingScript: toHex(payout.lockingScript) } : null
}
