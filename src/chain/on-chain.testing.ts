// For tests of scripts: spends locks on the chain of a local network.
import { LockingScript, type ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import { fromHex, toHex } from '#common/bytes.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { Refusal } from '../../network/ledger/refusal.ts'
import type { Network } from '../../network/open.ts'
import { addressOf } from './keys/address.ts'
import { publicKeyOf } from './keys/curve.ts'
import { unlockerFor } from './payments/unlock.ts'
import { p2pkhScript } from './scripts/p2pkh.ts'

/**
 * This key owns the second coin, which pays for the outputs and the fee, since the tested lock
 * holds just 1 satoshi.
 */
const PAYER = new Uint8Array(32).fill(77)
const PAYER_LOCK = p2pkhScript(addressOf(publicKeyOf(PAYER)))
const CHANGE = 1_000

export const payTo = (address: string, satoshis: number): ScriptOutput => ({
  lockingScript: toHex(p2pkhScript(address)),
  satoshis,
})

/**
 * Puts a lock (hex) with 1 satoshi on the chain and spends it to the outputs. Returns "taken", or why the miners
 * refuse.
 */
export async function spendLock(
  { main }: Network,
  lock: string,
  unlock: ScriptTemplateUnlock,
  outputs: readonly ScriptOutput[],
): Promise<string> {
  const price = outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)
  // With outputs of 500 in all, the second coin holds 2500. Together with the lock's 1 satoshi,
  // 2501 go in and 1500 come out with the change, so 1001 are left as the fee.
  const { raw } = main.pay([
    { script: fromHex(lock), satoshis: 1 },
    { script: PAYER_LOCK, satoshis: price + 2 * CHANGE },
  ])
  const sourceTransaction = Transaction.fromHex(toHex(raw))
  const payment = new Transaction()
  // The order must match the outputs paid above: the lock is output 0, the payer's coin output 1.
  for (const [sourceOutputIndex, unlockingScriptTemplate] of [unlock, unlockerFor(PAYER)].entries())
    payment.addInput({ sourceTransaction, sourceOutputIndex, unlockingScriptTemplate, sequence: 0xffffffff })
  for (const { lockingScript, satoshis } of [...outputs, { lockingScript: toHex(PAYER_LOCK), satoshis: CHANGE }])
    payment.addOutput({ lockingScript: LockingScript.fromHex(lockingScript), satoshis })
  await payment.sign()
  try {
    main.accept(payment.toUint8Array())
    return 'taken'
  } catch (error) {
    // Only a refusal by the ledger is a result; other errors are thrown on, so that a broken test
    // does not pass for a refused spend.
    if (error instanceof Refusal) return error.reason
    throw error
  }
}
