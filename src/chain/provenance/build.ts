// Packs the whole history of an ordinal, with the proof that each step was mined. To check it, one only needs the block
// headers.
import { Beef, MerklePath, Transaction } from '@bsv/sdk'
import { toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { isOutpoint, normaliseOutpoint, splitOutpoint } from '../tx/outpoint.ts'
import { ordinalInput } from './ordinal-input.ts'

/**
 * Reads raw transactions and merkle proofs (BUMP), both in hex. The proof is null while a transaction is in no block.
 */
export interface ProofChain {
  rawTx(txid: string): Promise<string>
  bump(txid: string): Promise<string | null>
}

export interface ProvenancePackage {
  v: 2
  /** The output in which the ordinal was inscribed. */
  origin: string
  /** The output that holds the ordinal now. */
  tip: string
  /** Every output that held the ordinal, from the tip back to the origin. */
  path: string[]
  beefB64: string
}

/** Walks an ordinal back to its inscription; throws if a step is not mined yet. */
export async function buildProvenance(
  outpoint: string,
  chain: ProofChain,
  { maxHops = 500 } = {},
): Promise<ProvenancePackage> {
  if (!isOutpoint(outpoint.trim())) throw new Failure('invalid', 'that is not an outpoint')
  const read = new Map<string, Transaction>()

  async function mined(txid: string): Promise<Transaction> {
    const known = read.get(txid)
    if (known) return known
    const tx = Transaction.fromHex(await chain.rawTx(txid))
    const bump = await chain.bump(txid)
    if (!bump)
      throw new Failure(
        'not-found',
        `transaction ${txid.slice(0, 12)}… is not mined yet, and every step of a proof must be`,
      )
    tx.merklePath = MerklePath.fromHex(bump)
    read.set(txid, tx)
    return tx
  }

  /**
   * The index of the input that carried the satoshi to an output; null if there is none. Reads the amounts of the
   * inputs one by one, and no more than it needs.
   */
  async function carrier(tx: Transaction, vout: number): Promise<number | null> {
    const amounts: number[] = []
    for (;;) {
      const found = ordinalInput(tx, vout, (i) => amounts[i])
      if (found !== 'missing') return found
      const { sourceTXID = '', sourceOutputIndex = 0 } = tx.inputs[amounts.length] ?? {}
      const { outputs } = await mined(sourceTXID)
      amounts.push(outputs[sourceOutputIndex]?.satoshis ?? 0)
    }
  }

  const tip = normaliseOutpoint(outpoint)
  const path: string[] = []
  let current = tip
  while (path.length <= maxHops) {
    path.push(current)
    const { txid, vout } = splitOutpoint(current)
    const tx = await mined(txid)
    if (tx.outputs[vout]?.satoshis !== 1) throw new Failure('invalid', `${current} is not a 1-satoshi output`)
    const from = tx.inputs[(await carrier(tx, vout)) ?? -1]
    if (!from) {
      const beef = new Beef()
      for (const step of read.values()) beef.mergeTransaction(step)
      return { v: 2, origin: current, tip, path, beefB64: toBase64(beef.toUint8Array()) }
    }
    current = `${from.sourceTXID}_${from.sourceOutputIndex}`
  }
  throw new Failure('refused', `the history is longer than ${maxHops} transfers`)
}
