// Reads the transactions that hold pieces, and removes them from memory after use: a few hundred pictures are many
// megabytes.
import { Transaction } from '@bsv/sdk'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { txidOf } from '#chain/tx/read.ts'
import { breather } from '#common/clock.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { MasterWallet } from '../../master-wallet.ts'

const READ_AT_ONCE = 4

/** Transactions by txid; one that cannot be read is missing. */
export type Parents = ReadonlyMap<string, Transaction>

/** Reads the transactions of some outputs, and keeps them for as long as `use` runs. */
export async function withParents<Result>(
  { woc }: MasterWallet,
  outpoints: readonly string[],
  use: (parents: Parents) => Promise<Result>,
): Promise<Result> {
  const txids = [...new Set(outpoints.map((outpoint) => splitOutpoint(outpoint).txid))]
  const fetched = txids.filter((txid) => !woc.hasTx(txid))
  try {
    await woc.rawTxsBulk(fetched)
    const parents = new Map<string, Transaction>()
    const breathe = breather()
    await mapLimited(txids, READ_AT_ONCE, async (txid) => {
      const parent = parsed(await woc.rawTx(txid).catch(() => ''), txid)
      if (parent) parents.set(txid, parent)
      await breathe()
    })
    return await use(parents)
  } finally {
    woc.forgetTxs(fetched)
  }
}

/** Returns null if this is not a transaction, or not the one that was asked for. */
function parsed(hex: string, txid: string): Transaction | null {
  try {
    return txidOf(hex) === txid ? Transaction.fromHex(hex) : null
  } catch {
    return null
  }
}

export interface HeldOutput {
  parent: Transaction
  vout: number
  satoshis: number
  script: Uint8Array
}

/** One output of a transaction; null if it has no output with that number. */
export function outputOf(parent: Transaction, vout: number): HeldOutput | null {
  const output = parent.outputs[vout]
  return output ? { parent, vout, satoshis: output.satoshis ?? 1, script: output.lockingScript.toUint8Array() } : null
}
