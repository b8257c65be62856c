// Moves pieces, each into an output of its own, so that none loses the satoshi that carries it.
import { LockingScript, type ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import { addCoinInputs, readCoinSources } from '#chain/payments/coin-inputs.ts'
import { inputSatoshis, outputSatoshis, settleChange } from '#chain/payments/fee.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { landed } from '../../holdings/landed.ts'
import { reserve } from '../../holdings/reserve.ts'
import { spend } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../../payments/coin-keys.ts'
import { broadcastMove } from '../../payments/following/broadcast.ts'
import { outlinesFirst } from '../../payments/outlines-first.ts'
import { withCoins } from '../../payments/with-coins.ts'
import type { HeldOutput } from './parents.ts'

/** A piece to move, with what unlocks it and where it goes. */
export interface Passage extends HeldOutput {
  outpoint: string
  unlocker: ScriptTemplateUnlock
  /** Hex of the new lock. */
  lockingScript: string
}

interface TransferOrder {
  pieces: readonly Passage[]
  /** Chooses the coins that pay the fee. */
  choose: () => { readonly chosen: readonly Coin[] }
  /** Returns the address that takes the change of these coins. */
  changeTo: (chosen: readonly Coin[]) => Promise<{ address: string }>
  /** What the user is told if a piece would not land in its own output. */
  refusal: string
  /** Called before the miners get the transaction. */
  onSigned?: (txid: string, rawTx: string) => void
}

export interface Transferred {
  txid: string
  rawTx: string
  fee: number
}

/** Sends the pieces in one transaction, the first to output 0 and so on, and updates the wallet's lists. */
export const transfer = (wallet: MasterWallet, order: TransferOrder): Promise<Transferred> =>
  withCoins(wallet, order.choose, async ({ chosen }) => {
    const release = reserve(
      wallet,
      order.pieces.map(({ outpoint }) => outpoint),
    )
    try {
      const { address } = await order.changeTo(chosen)
      const tx = await signTransfer(wallet, order, chosen, address)
      order.onSigned?.(tx.id('hex'), tx.toHex())
      const txid = await broadcastMove(wallet, tx)
      landed(wallet, txid, order.pieces)
      spend(wallet, tx)
      wallet.registerChange(tx, address, order.pieces.length)
      return { txid, rawTx: tx.toHex(), fee: inputSatoshis(tx) - outputSatoshis(tx) }
    } finally {
      release()
    }
  })

async function signTransfer(
  wallet: MasterWallet,
  { pieces, refusal }: TransferOrder,
  chosen: readonly Coin[],
  changeAddress: string,
): Promise<Transaction> {
  const sources = await readCoinSources(outlinesFirst(wallet), chosen)
  const tx = new Transaction()
  for (const { parent, outpoint, vout, unlocker } of pieces)
    tx.addInput({
      sourceTransaction: parent,
      sourceTXID: outpoint.slice(0, 64),
      sourceOutputIndex: vout,
      sequence: 0xffffffff,
      unlockingScriptTemplate: unlocker,
    })
  addCoinInputs(tx, chosen, sources, (coin) => keyAt(wallet, coin))
  for (const { lockingScript, satoshis } of pieces)
    tx.addOutput({ lockingScript: LockingScript.fromHex(lockingScript), satoshis })
  tx.addOutput({ lockingScript: LockingScript.fromBinary(p2pkhScript(changeAddress)), change: true })
  await settleChange(tx, wallet.feePerKb())
  await tx.sign()
  if (!inOwnPlaces(tx, pieces)) throw new Failure('damaged', refusal)
  return tx
}

/** Satoshis go from inputs to outputs in order, so a piece's input and output need the same place and amount. */
const inOwnPlaces = ({ inputs, outputs }: Transaction, pieces: readonly Passage[]): boolean =>
  pieces.every(({ parent, vout, satoshis, lockingScript }, place) => {
    const input = inputs[place]
    const output = outputs[place]
    return (
      input?.sourceTransaction === parent &&
      input.sourceOutputIndex === vout &&
      parent.outputs[vout]?.satoshis === satoshis &&
      output?.satoshis === satoshis &&
      output.lockingScript.toHex() === lockingScript
    )
  })
