// The oldest lock: it names a public key itself, not the hash of one.
import { OP } from './opcodes.ts'

/** The public key in a script that asks for this key's signature and nothing else; null for any other lock. */
export function bareKeyIn(script: Uint8Array): Uint8Array | null {
  const size = script.length - 2
  const asksForKey = (size === 33 || size === 65) && script[0] === size && script.at(-1) === OP.CHECKSIG
  return asksForKey ? script.subarray(1, -1) : null
}
