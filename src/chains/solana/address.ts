import { ed25519 } from '@noble/curves/ed25519.js'
import { base58 } from '@scure/base'
import { type Bytes, joinBytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'

/** The 32 bytes of a Solana address, or null if the text is not one. */
export function solanaAddressBytes(text: string): Bytes | null {
  if (!/^[1-9A-HJ-NP-Za-km-z]{32,44}$/.test(text)) return null
  const bytes = base58.decode(text) as Bytes
  return bytes.length === 32 ? bytes : null
}

/**
 * The 32 bytes of a Solana address. Throws if the text is not one; the error names it by its role, such as "receiver".
 */
export function addressBytes(text: string, role: string): Bytes {
  const bytes = solanaAddressBytes(text)
  if (!bytes) throw new Failure('invalid', `That ${role} is not a Solana address.`)
  return bytes
}

/**
 * Whether this address can have a key. Addresses that programs derive, such as those of token accounts, have none: they
 * lie off the curve.
 */
export function onCurve(address: Uint8Array): boolean {
  try {
    ed25519.Point.fromBytes(address, true)
    return true
  } catch {
    return false
  }
}

/** The address that a program derives from these seeds, or null if that address could have a key. */
export function derivedAddress(seeds: readonly Uint8Array[], program: Uint8Array): Bytes | null {
  const address = sha256(joinBytes(...seeds, program, utf8('ProgramDerivedAddress')))
  return onCurve(address) ? null : address
}

/** Adds a last seed, counting down from 255, until the derived address can have no key. Returns that address. */
export function programAddress(seeds: readonly Uint8Array[], program: Uint8Array): Bytes {
  for (let bump = 255; bump >= 0; bump--) {
    const address = derivedAddress([...seeds, Uint8Array.of(bump)], program)
    if (address) return address
  }
  throw new Failure('invalid', 'Those seeds have no program address.')
}
