import { LockingScript, OP } from '@bsv/sdk'
import { toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'

/**
 * How a script names its payee, in the explorer's words. Only `wrapped` is our own: it pays an address inside a longer
 * script, as inscriptions do. Explorers don't list those under the address; indexers of ordinals do.
 */
export type Form = 'pubkeyhash' | 'pubkey' | 'multisig' | 'nonstandard' | 'wrapped'

interface Payee {
  /** The 20 bytes of the address, as hex. */
  hash: string
  form: Form
}

/** Ends before the signature check, because the rest of the script may ask for more than the holder's signature. */
const PAY_TO_ADDRESS = [OP.OP_DUP, OP.OP_HASH160, 20, OP.OP_EQUALVERIFY]
const MULTISIG = [OP.OP_CHECKMULTISIG, OP.OP_CHECKMULTISIGVERIFY]

const isKeyLength = (length: number | undefined) => length === 33 || length === 65

/** Whose addresses a locking script pays or names. */
export function payeesOf(script: Uint8Array): Payee[] {
  if (script.length === 25 && script[0] === OP.OP_DUP && script[1] === OP.OP_HASH160 && script[24] === OP.OP_CHECKSIG)
    return [{ hash: toHex(script.subarray(3, 23)), form: 'pubkeyhash' }]
  if (isKeyLength(script[0]) && script.length === (script[0] ?? 0) + 2 && script.at(-1) === OP.OP_CHECKSIG)
    return [{ hash: toHex(hash160(script.subarray(1, -1))), form: 'pubkey' }]
  if (script[0] === OP.OP_RETURN || (script[0] === OP.OP_0 && script[1] === OP.OP_RETURN)) return []
  return payeesWithin(script)
}

function payeesWithin(script: Uint8Array): Payee[] {
  const { chunks } = LockingScript.fromBinary(script)
  const payees: Payee[] = []
  chunks.forEach((chunk, at) => {
    if (PAY_TO_ADDRESS.every((op, i) => chunks[at + i]?.op === op))
      payees.push({ hash: toHex(Uint8Array.from(chunks[at + 2]?.data ?? [])), form: 'wrapped' })
    if (!MULTISIG.includes(chunk.op)) return
    let first = at - 1
    while (isKeyLength(chunks[first - 1]?.data?.length)) first--
    const form = first === 1 && at === chunks.length - 1 ? 'multisig' : 'nonstandard'
    for (const key of chunks.slice(first, at - 1))
      payees.push({ hash: toHex(hash160(Uint8Array.from(key.data ?? []))), form })
  })
  return payees
}
