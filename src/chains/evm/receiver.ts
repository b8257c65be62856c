import { Failure } from '#common/errors.ts'
import { evmChecksum, isEvmAddress, looksLikeEvmAddress } from '../keys/evm-address.ts'
import { payingItself } from '../send/sender.ts'
import { USDC_ETH } from '../usdc-addresses.ts'

/** The zero address. Explorers show it as the sender of new coins, and people copy it to send coins back. */
const NOBODY = `0x${'0'.repeat(40)}`

/**
 * Returns the receiver with its checksum. Refuses a wrong checksum, the payer's own address, and two addresses that
 * people paste by mistake although nobody has their keys: the zero address and the USDC contract's.
 */
export function evmReceiver(to: string, own: string, network: string): string {
  if (!looksLikeEvmAddress(to)) throw new Failure('invalid', 'That is not a 0x address.')
  if (!isEvmAddress(to))
    throw new Failure(
      'invalid',
      'That 0x address has a letter in the wrong case, so it may have a typo: copy it again.',
    )
  const receiver = evmChecksum(to)
  if (receiver === evmChecksum(own)) throw payingItself(network)
  if (receiver === NOBODY)
    throw new Failure(
      'invalid',
      "Nobody has the key of that address: anything sent there is lost. Ask for their wallet's address.",
    )
  if (receiver === USDC_ETH)
    throw new Failure(
      'invalid',
      "That is the USDC contract's own address: anything sent there is lost. Ask for their wallet's address.",
    )
  return receiver
}
