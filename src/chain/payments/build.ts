// Builds and signs a payment from the coins chosen for it.
import { LockingScript, Transaction } from '@bsv/sdk'
import type { ExtraOutput } from '#common/types/payments.ts'
import type { Coin } from '#common/types/wallet.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { addCoinInputs, readCoinSources, sourceTxids } from './coin-inputs.ts'
import { outputSatoshis, settleChange } from './fee.ts'
import type { CoinSelection } from './select-coins.ts'
import type { SourceReader } from './sources.ts'

export interface PaymentOrder {
  readonly selection: CoinSelection
  readonly woc: SourceReader
  readonly to: string
  /** Ignored for a sweep. */
  readonly satoshis?: number
  /** The script to pay, instead of the lock of `to`. */
  readonly toLockingScriptHex?: string
  readonly extraOutputs?: readonly ExtraOutput[]
  /** Where the change goes; not needed for a sweep. */
  readonly changeAddress?: string
  /** How many outputs of `changePieceSatoshis` to split off the change. */
  readonly changePieces?: number
  readonly changePieceSatoshis?: number
  /** Whether everything goes to `to`. */
  readonly sweep?: boolean
  readonly feePerKb?: number
  readonly keyFor: (coin: Coin) => Uint8Array
  readonly onStep?: (step: string) => void
}

const lockTo = (address: string): LockingScript => LockingScript.fromBinary(p2pkhScript(address))

function addOutputs(payment: Transaction, order: PaymentOrder): void {
  const { to, satoshis = 0, toLockingScriptHex, extraOutputs = [], changeAddress = '' } = order
  if (order.sweep) {
    payment.addOutput({ lockingScript: lockTo(to), change: true })
    return
  }
  payment.addOutput({
    lockingScript: toLockingScriptHex ? LockingScript.fromHex(toLockingScriptHex) : lockTo(to),
    satoshis,
  })
  for (const output of extraOutputs) {
    const lockingScript =
      'lockingScriptHex' in output ? LockingScript.fromHex(output.lockingScriptHex) : lockTo(output.to)
    payment.addOutput({ lockingScript, satoshis: output.satoshis })
  }
  const change = lockTo(changeAddress)
  for (let i = 0; i < (order.changePieces ?? 0); i++)
    payment.addOutput({ lockingScript: change, satoshis: order.changePieceSatoshis ?? 0 })
  payment.addOutput({ lockingScript: change, change: true })
}

/** The signed payment: the main output, the extra ones in their order, then the change. */
export async function buildTransaction(order: PaymentOrder): Promise<Transaction> {
  const { chosen } = order.selection
  const { length } = sourceTxids(chosen)
  order.onStep?.(length === 1 ? 'reading the coin it spends' : `reading the ${length} coins it spends`)
  const sources = await readCoinSources(order.woc, chosen)

  order.onStep?.('signing')
  const payment = new Transaction()
  addCoinInputs(payment, chosen, sources, order.keyFor)
  addOutputs(payment, order)
  await settleChange(payment, order.feePerKb)
  await payment.sign()
  return payment
}

interface PaymentSummary {
  readonly txid: string
  readonly satoshisSent: number
  readonly fee: number
  readonly inputsUsed: number
  readonly sourcesUsed: string[]
  readonly rawTx: string
}

export const summarise = (
  payment: Transaction,
  selection: CoinSelection,
  satoshisSent: number,
  sourcesUsed: string[],
): PaymentSummary => ({
  txid: payment.id('hex'),
  satoshisSent,
  fee: selection.total - outputSatoshis(payment),
  inputsUsed: selection.chosen.length,
  sourcesUsed,
  rawTx: payment.toHex(),
})
