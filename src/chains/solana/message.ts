// Solana's legacy messages, byte by byte.
import { ed25519 } from '@noble/curves/ed25519.js'
import { base58 } from '@scure/base'
import { type Bytes, joinBytes, toBase64 } from '#common/bytes.ts'
import type { SolanaKey } from '../keys/chain-keys.ts'

interface Instruction {
  /** This number and those in `accounts` are positions in the message's list of accounts. */
  program: number
  accounts: readonly number[]
  data: Uint8Array
}

interface Message {
  /** The signer, who also pays, comes first; accounts that are only read come last. */
  accounts: readonly Uint8Array[]
  /** How many accounts at the end of the list are only read. */
  readOnly: number
  blockhash: Uint8Array
  instructions: readonly Instruction[]
}

export interface SignedSolana {
  base64: string
  /** The transaction's id. */
  signature: string
}

/** Writes a length with seven bits in each byte, the lowest bits first. */
function compactLength(length: number): number[] {
  return length < 0x80 ? [length] : [(length & 0x7f) | 0x80, ...compactLength(length >> 7)]
}

const withLength = (bytes: Uint8Array): Bytes => joinBytes(Uint8Array.from(compactLength(bytes.length)), bytes)

const instructionBytes = ({ program, accounts, data }: Instruction): Bytes =>
  joinBytes(Uint8Array.of(program), withLength(Uint8Array.from(accounts)), withLength(data))

export function messageBytes({ accounts, readOnly, blockhash, instructions }: Message): Bytes {
  return joinBytes(
    Uint8Array.of(1, 0, readOnly, ...compactLength(accounts.length)),
    ...accounts,
    blockhash,
    Uint8Array.from(compactLength(instructions.length)),
    ...instructions.map(instructionBytes),
  )
}

export function signMessage({ secret }: SolanaKey, message: Uint8Array): SignedSolana {
  const signature = ed25519.sign(message, secret)
  return { base64: toBase64(joinBytes(Uint8Array.of(1), signature, message)), signature: base58.encode(signature) }
}

export const uint64 = (value: bigint): Bytes => {
  const bytes = new Uint8Array(8)
  new DataView(bytes.buffer).setBigUint64(0, value, true)
  return bytes
}
