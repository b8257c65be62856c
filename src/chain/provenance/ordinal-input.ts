// Where an ordinal comes from: satoshis flow through a transaction in order, first input to first output.
import type { Transaction } from '@bsv/sdk'

const COINBASE_TXID = '0'.repeat(64)

/** The satoshis of an input, or undefined while they are not known. */
type InputSatoshis = (inputIndex: number) => number | undefined

/**
 * Finds the input of exactly 1 satoshi whose satoshi went to this output. Returns null if there is no such input: the
 * ordinal's history begins at this output. Returns "missing" if the amount of an input has to be read first.
 */
export function ordinalInput(tx: Transaction, vout: number, inputSatoshis: InputSatoshis): number | null | 'missing' {
  const target = tx.outputs.slice(0, vout).reduce((sum, { satoshis = 0 }) => sum + satoshis, 0)
  let passed = 0
  for (const [i, { sourceTXID }] of tx.inputs.entries()) {
    if (sourceTXID === COINBASE_TXID) return null
    const satoshis = inputSatoshis(i)
    if (satoshis === undefined) return 'missing'
    if (passed + satoshis > target) return satoshis === 1 && passed === target ? i : null
    passed += satoshis
  }
  return null
}
