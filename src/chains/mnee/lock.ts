import { OP } from '#chain/scripts/opcodes.ts'
import { keyHashOf } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { type Bytes, fromHex } from '#common/bytes.ts'
import { MNEE_TOKEN_ID } from '../catalogue/mnee-amounts.ts'

/**
 * The script for an amount of MNEE. To move it, its owner and MNEE's co-signer (`approver`, a public key in hex) both
 * have to sign.
 */
export function mneeLock(address: string, approver: string, units: number, id = MNEE_TOKEN_ID): Bytes {
  const transfer = JSON.stringify({ p: 'bsv-20', op: 'transfer', id, amt: String(units) })
  return writeScript(
    ...[OP.FALSE, OP.IF, 'ord', OP.ONE, 'application/bsv-20', OP.FALSE, transfer, OP.ENDIF],
    ...[OP.DUP, OP.HASH160, keyHashOf(address), OP.EQUALVERIFY, OP.CHECKSIGVERIFY],
    ...[fromHex(approver), OP.CHECKSIG],
  )
}
