/*
 * Turns a caller's list of outpoints into their locking scripts and raw transactions: malformed
 * entries are dropped, the distinct transactions are requested in bulk, then each output is read
 * in turn.
 */
import { outputScriptAt } from '#chain/tx/read.ts'
import { breather } from '#common/clock.ts'
import type { MasterWallet } from '../master-wallet.ts'

export interface OutputSource {
  /** Hex. */
  script: string | null
  rawTx: string | null
}

/** The locking scripts of outputs, with their transactions; null where one could not be read. */
export async function outputScripts(
  { woc }: MasterWallet,
  outpoints: readonly unknown[],
): Promise<Map<string, OutputSource>> {
  // The result is keyed with an underscore: what was asked as "txid.0" is found under "txid_0".
  const asked = outpoints
    .map((outpoint) => String(outpoint).replace('.', '_'))
    .filter((outpoint) => /^[0-9a-f]{64}_\d+$/i.test(outpoint))
  const partsOf = (outpoint: string) => outpoint.split('_') as [txid: string, vout: string]
  await woc.rawTxsBulk([...new Set(asked.map((outpoint) => partsOf(outpoint)[0]))])

  const found = new Map<string, OutputSource>()
  const breathe = breather()
  for (const outpoint of asked) {
    const [txid, vout] = partsOf(outpoint)
    // A transaction that fails to load gives nulls for its own outputs and doesn't stop the
    // others.
    const rawTx = await woc.rawTx(txid).catch(() => null)
    found.set(outpoint, readOutput(rawTx, Number(vout)))
    await breathe()
  }
  return found
}

function readOutput(rawTx: string | null, vout: number): OutputSource {
  try {
    return { script: rawTx && outputScriptAt(rawTx, vout), rawTx }
  } catch {
    return { script: null, rawTx: null }
  }
}
