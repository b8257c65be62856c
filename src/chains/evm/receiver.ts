import { Failure } from '#common/errors.ts'
import { evmChecksum, isEvmAddress, looksLikeEvmAddress } from '../keys/evm-address.ts'
import { payingItself } from '../send/send.ts'
import { USDC_ETH } from '../usdc-addresses.ts'

/** The receiver with its checksum; refuses typos and the own address. `network` names it in the sentence. */
export function evmReceiver(to: string, own: string, network: string): string {
  if (!looksLikeEvmAddress(to)) throw new Failure('invalid', 'That is not a 0x address.')
  if (!isEvmAddress(to))
    throw new Failure(
      'invalid',
      'That 0x address has a letter in the wrong case, so it may have a typo: copy it again.',
    )
  const receiver = evmChecksum(to)
  if (receiver === evmChecksum(own)) throw payingItself(network)
  return receiver
}

/** The same for Ethereum, where people paste the token's own address. */
export function ethReceiver(to: string, own: string): string {
  const receiver = evmReceiver(to, own, 'Ethereum')
  if (receiver === USDC_ETH)
    throw new Failure(
      'invalid',
      "That is the USDC contract's own address: anything sent there is lost. Ask for their wallet's address.",
    )
  return receiver
}
