import { OP } from '#chain/scripts/opcodes.ts'
import { keyHashOf } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { type Bytes, fromHex } from '#common/bytes.ts'
import { MNEE_TOKEN_ID } from '../catalogue/mnee-amounts.ts'

/** Locks an amount to its owner and to the approver (public key, hex), who both must sign to move it. */
export function mneeLock(address: string, approver: string, units: number, id = MNEE_TOKEN_ID): Bytes {
  const transfer = JSON.stringify({ p: 'bsv-20', op: 'transfer', id, amt: String(units) })
  return writeScript(
    ...[OP.FALSE, OP.IF, 'ord', OP.ONE, 'application/bsv-20', OP.FALSE, transfer, OP.ENDIF],
    ...[OP.DUP, OP.HASH160, keyHashOf(address), OP.EQUALVERIFY, OP.CHECKSIGVERIFY],
    ...[fromHex(approver), OP.CHECKSIG],
  )
}
