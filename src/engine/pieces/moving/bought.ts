// Finds out on the chain whether the user bought a piece, even if they have moved it since.
import { Transaction } from '@bsv/sdk'
import { ordinalInput } from '#chain/provenance/ordinal-input.ts'
import { buysListing } from '#chain/scripts/listings/unlock.ts'
import { signerAddressOf } from '#chain/tx/locks.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/** A piece that was moved at least this often since it was bought counts as not bought. */
const MOVES_MAX = 20

/**
 * Whether the user bought the piece at an output. Follows the piece back through the wallet's own moves. Throws if a
 * step can't be read.
 */
export async function wasBought(wallet: MasterWallet, parent: Transaction, vout: number): Promise<boolean> {
  let place = { tx: parent, vout }
  for (let moves = 0; moves < MOVES_MAX; moves++) {
    const { tx } = place
    if (tx.inputs.some(({ unlockingScript }) => unlockingScript && buysListing(unlockingScript.toUint8Array())))
      return true
    // Somebody else sent the piece here: whether they had paid for it does not matter.
    if (!tx.inputs.some((input) => isOwn(wallet, input))) return false
    const from = await placeBefore(wallet, place)
    if (!from) return false
    place = from
  }
  return false
}

const isOwn = (wallet: MasterWallet, { unlockingScript }: Transaction['inputs'][number]): boolean => {
  const signer = unlockingScript && signerAddressOf(unlockingScript.toUint8Array())
  return Boolean(signer && wallet.lookupKey(signer))
}

/** Where the piece was before a transaction; null if it was made there. */
async function placeBefore(wallet: MasterWallet, { tx, vout }: { tx: Transaction; vout: number }) {
  const sources: { tx: Transaction; vout: number }[] = []
  for (;;) {
    const found = ordinalInput(tx, vout, (input) => {
      const source = sources[input]
      return source && (source.tx.outputs[source.vout]?.satoshis ?? 0)
    })
    if (found !== 'missing') return sources[found ?? -1] ?? null
    const { sourceTXID = '', sourceOutputIndex = 0 } = tx.inputs[sources.length] ?? {}
    sources.push({ tx: await readOnce(wallet, sourceTXID), vout: sourceOutputIndex })
  }
}

/** Reads a transaction without keeping it in memory, unless it was there before: pictures are large. */
async function readOnce({ woc }: MasterWallet, txid: string): Promise<Transaction> {
  const isKept = woc.hasTx(txid)
  const tx = Transaction.fromHex(await woc.rawTx(txid))
  if (!isKept) woc.forgetTxs([txid])
  return tx
}
