import { Failure } from '#common/errors.ts'
import { fromBase58Check } from '../keys/address.ts'

const MAIN_NETWORK = 0
const TEST_NETWORK = 111

/** Throws, with the reason, if the text is not an address that can be paid on the main network. */
export function assertMainnetAddress(text: string): void {
  const payload = fromBase58Check(text.trim())
  const refuse = (message: string) => new Failure('invalid', message)
  if (!payload?.length) throw refuse('That is not a valid Bitcoin SV address. Check it and try again.')
  if (payload[0] === TEST_NETWORK) throw refuse('That is a testnet address. Quenrix only sends on mainnet.')
  if (payload[0] !== MAIN_NETWORK) throw refuse('That is not a standard Bitcoin SV address.')
  if (payload.length !== 21) throw refuse('That address is malformed.')
}
