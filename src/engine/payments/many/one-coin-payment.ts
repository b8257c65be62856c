// Payments that each spend a coin of their own, so that hundreds can go out without waiting for each other's change.
import { LockingScript, Transaction } from '@bsv/sdk'
import { ANSWER_MS } from '#chain/broadcast/patience.ts'
import { refusalKind } from '#chain/broadcast/refusals.ts'
import { feeOf, outputSatoshis } from '#chain/payments/fee.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { now, pause, timeSince, within } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, messageOf } from '#common/errors.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { ensureNotEnded } from '../../contents/close.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../coin-keys.ts'

/** Each coin brings this many times the fee that its payment should need. */
const FEE_MARGIN = 1.1
/** The bytes of a transaction without its outputs: version, lock time, counts, and one signed input. */
const FRAME_BYTES = 159
const PLAIN_OUTPUT = 34

const prefixSize = (length: number): number => (length < 253 ? 1 : length <= 65_535 ? 3 : 5)

/** Satoshis that a payment of these outputs needs for its fee, with some margin. */
export function feeAllowance(outputs: readonly ScriptOutput[], feePerKb: number, withChange: boolean): number {
  const bytes = outputs.reduce((total, { lockingScript }) => {
    const length = lockingScript.length / 2
    return total + 8 + prefixSize(length) + length
  }, FRAME_BYTES)
  return Math.ceil(((bytes + (withChange ? PLAIN_OUTPUT : 0)) / 1000) * feePerKb * FEE_MARGIN)
}

export const lockOf = (address: string): LockingScript => LockingScript.fromBinary(p2pkhScript(address))

/** Throws unless the outputs that were asked for are all in their places, the first one at index `from`. */
export function checkPlaces({ outputs }: Transaction, asked: readonly ScriptOutput[], from = 0): void {
  const inPlace = asked.every(({ lockingScript, satoshis }, index) => {
    const output = outputs[from + index]
    return output?.satoshis === satoshis && output.lockingScript.toHex() === lockingScript.toLowerCase()
  })
  if (!inPlace) throw new Failure('damaged', 'Refusing to broadcast: an output would not be where it was asked for.')
}

interface SmallCoin {
  parent: Transaction
  vout: number
  key: KeyEntry
}

/** Signs a payment that spends one coin. Without `change`, the rest of the coin goes into the fee. */
export async function payFromOne(
  wallet: MasterWallet,
  { parent, vout, key }: SmallCoin,
  outputs: readonly ScriptOutput[],
  { feePerKb, change }: { feePerKb: number; change: boolean },
): Promise<Transaction> {
  const tx = new Transaction()
  tx.addInput({
    sourceTransaction: parent,
    sourceTXID: parent.id('hex'),
    sourceOutputIndex: vout,
    sequence: 0xffffffff,
    unlockingScriptTemplate: unlockerFor(keyAt(wallet, key), key.compressed),
  })
  for (const { lockingScript, satoshis } of outputs)
    tx.addOutput({ lockingScript: LockingScript.fromHex(lockingScript), satoshis })
  const held = parent.outputs[vout]?.satoshis ?? 0
  const paid = outputSatoshis(tx)
  if (change) tx.addOutput({ lockingScript: lockOf(key.address), satoshis: 0 })
  const left = held - paid - (await feeOf(tx, feePerKb))
  if (left < 0) throw new Failure('short-of-coins', 'Refusing to broadcast: the coin does not cover the fee.')
  const last = tx.outputs.at(-1)
  if (change && last) {
    if (left > 0) last.satoshis = left
    else tx.outputs.pop()
  }
  await tx.sign()
  checkPlaces(tx, outputs)
  return tx
}

/**
 * Sends a payment, and tries again if the services are busy or some don't know its coin yet. Set `mayBeOut` if an
 * earlier try may have sent the payment: then a refusal does not prove that it was never sent.
 */
export async function sendPatiently(
  wallet: MasterWallet,
  tx: Transaction,
  send: () => Promise<unknown>,
  { tries, waitMs, mayBeOut = false }: { tries: number; waitMs: number; mayBeOut?: boolean },
): Promise<void> {
  const began = now()
  let isOpen = mayBeOut
  for (let tried = 1; ; tried++) {
    try {
      ensureNotEnded(wallet)
      await send()
      return
    } catch (error) {
      const kind = refusalKind(error)
      // If services don't know the coin, miners may keep the payment until they hear of the coin. So the payment may
      // still go out.
      isOpen ||= !isUnpaid(error) || kind === 'missing-inputs'
      // The payment never left, so don't ask the explorer for it.
      if (!isOpen && codeOf(error) === 'locked') throw error
      const isPassing = kind === 'busy' || kind === 'missing-inputs'
      // Busy services say so quickly. If there was no answer for this long, another try would not get one, either.
      const isSilent = timeSince(began) > ANSWER_MS * 2
      if (!isPassing || isSilent || tried === tries) {
        // A lost answer is not a refusal: ask whether the payment arrived.
        const txid = tx.id('hex')
        if (await within(ANSWER_MS, wallet.woc.txKnown(txid, 'now'), null)) return
        throw isOpen ? new Failure('outcome-unknown', messageOf(error), { cause: error, txid }) : error
      }
    }
    await pause(waitMs * tried)
  }
}
