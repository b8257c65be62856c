// Builds the payment that moves money out of the market's escrow, to its seller or back to its buyer. Two of the three
// parties have to sign it.
import { LockingScript, Transaction } from '@bsv/sdk'
import { fromHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash256 } from '#common/hashes.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { inputPreimage, SCOPE } from '../scripts/sign-input.ts'
import { splitOutpoint } from '../tx/outpoint.ts'

interface HeldEscrow {
  /** The output that holds the money. */
  outpoint: string
  /** The lock of that output, hex. */
  script: string
  sats: number
  /** Satoshis for the miners. */
  fee: number
}

/** Returns the payment to an address, not signed yet, and the hash that two of the parties have to sign. */
export function escrowMove(
  { outpoint, script, sats, fee }: HeldEscrow,
  payee: string,
): { transaction: Transaction; hash: Uint8Array } {
  if (!(sats > fee && fee >= 0)) throw new Failure('refused', 'That escrow holds less than its fee.')
  const { txid, vout } = splitOutpoint(outpoint)
  const input = { sourceTXID: txid, sourceOutputIndex: vout, sequence: 0xffffffff }
  const output = { lockingScript: LockingScript.fromBinaryView(p2pkhScript(payee)), satoshis: sats - fee }
  const transaction = new Transaction(1, [input], [output], 0)
  const spent = { satoshis: sats, subscript: fromHex(script) }
  return { transaction, hash: hash256(inputPreimage(transaction, 0, spent, SCOPE.ALL)) }
}
