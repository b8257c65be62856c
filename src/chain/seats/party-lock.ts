// Locks a piece with three keys, of which any two open it: its holder's, the network's and a referee's.
import { Transaction } from '@bsv/sdk'
import { fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { OP } from '../scripts/opcodes.ts'
import { inputPreimage, signPreimage } from '../scripts/sign-input.ts'
import { writeScript } from '../scripts/write.ts'

/** SIGHASH_NONE, ANYONECANPAY and FORKID: the signature covers no other input, and no output. */
const PARTY_PRESIG_SCOPE = 194

const TWO = OP.ONE + 1
const THREE = OP.ONE + 2

/** The lock, hex; the keys (hex, compressed) stand in the order given. */
export function partyLockHex(...keys: [holder: string, house: string, referee: string]): string {
  const plain = keys.map((key) => String(key).toLowerCase())
  if (!plain.every((key) => /^0[23][0-9a-f]{64}$/.test(key)))
    throw new Failure('invalid', 'A party lock takes three compressed public keys.')
  if (new Set(plain).size < plain.length) throw new Failure('invalid', 'A party lock takes three different keys.')
  return toHex(writeScript(TWO, ...plain.map(fromHex), THREE, OP.CHECKMULTISIG))
}

/**
 * A signature (hex) that lets either of the other two key holders move the piece later, to any address. It only works
 * for an output of 1 satoshi, and in a transaction of version 1 with lock time 0 that spends the output with sequence
 * 0xffffffff.
 */
export function partyPresig(txid: string, vout: number, lockScriptHex: string, key: Uint8Array): string {
  const spending = new Transaction(1, [{ sourceTXID: txid, sourceOutputIndex: vout, sequence: 0xffffffff }], [], 0)
  const spent = { satoshis: 1, subscript: fromHex(lockScriptHex) }
  return toHex(signPreimage(key, inputPreimage(spending, 0, spent, PARTY_PRESIG_SCOPE), PARTY_PRESIG_SCOPE))
}
