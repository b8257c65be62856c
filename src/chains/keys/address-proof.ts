// Proves to a site that an address belongs to the user: signs a text that names the site, with the address's key.
import { ed25519 } from '@noble/curves/ed25519.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { base58 } from '@scure/base'
import { signRecoverable } from '#chain/keys/curve.ts'
import { joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

export const PROOF_CHALLENGE = /^[A-Za-z0-9_-]{16,128}$/

/** A host name, or an IP address in square brackets, with an optional port. */
export const PROOF_SITE = /^(?:\[[0-9A-Fa-f:.]{2,45}\]|[A-Za-z0-9](?:[A-Za-z0-9.-]{0,251}[A-Za-z0-9])?)(?::\d{1,5})?$/

const CHAIN_NAMES = new Map([
  ['evm', 'Ethereum, HyperEVM and Hyperliquid'],
  ['sol', 'Solana'],
])

interface ProofRequest {
  site: string
  /** "evm" or "sol". */
  chain: string
  address: string
  challenge: string
  /** Milliseconds since the epoch. */
  at: number
}

/** The text of a proof, six lines. */
export function addressProofText({ site, chain, address, challenge, at }: ProofRequest): string {
  if (!PROOF_SITE.test(site))
    throw new Failure(
      'invalid',
      "Quenrix proves an address only to a site it can name, and this caller's address could not be read.",
    )
  if (!PROOF_CHALLENGE.test(challenge))
    throw new Failure(
      'invalid',
      'A challenge is 16 to 128 of A-Z, a-z, 0-9, _ and -, made by the site for this one ask.',
    )
  const name = CHAIN_NAMES.get(chain)
  if (!name) throw new Failure('invalid', 'That chain has no address proof.')
  return [
    'Quenrix address proof',
    `Site: ${site}`,
    `Chain: ${name}`,
    `Address: ${address}`,
    `Challenge: ${challenge}`,
    `Issued: ${new Date(at).toISOString().replace(/\.\d+Z$/, 'Z')}`,
  ].join('\n')
}

/** An Ethereum signature of a message (EIP-191), as hex. */
export function personalSign(privateKey: Uint8Array, text: string): string {
  const message = utf8(text)
  const prefix = utf8(`\x19Ethereum Signed Message:\n${message.length}`)
  const { signature, recovery } = signRecoverable(privateKey, keccak_256(joinBytes(prefix, message)))
  return `0x${toHex(signature)}${(27 + recovery).toString(16)}`
}

/** A Solana signature of a message, in base58. */
export const solanaSignMessage = (secret: Uint8Array, text: string): string =>
  base58.encode(ed25519.sign(utf8(text), secret))
