import { chunk } from '#chain/explorer/apart.ts'
import type { TxoRow } from '#chain/indexer/rows.ts'
import { within } from '#common/clock.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyOf } from './screen.ts'

/** How many outputs the indexer takes in one request. */
const AT_ONCE = 50
const PATIENCE_MS = 20_000

/** Returns which of the outputs the ordinals indexer calls spent. Without an answer, an output counts as unspent. */
export async function spentAlready(wallet: MasterWallet, outpoints: readonly string[]): Promise<Set<string>> {
  return new Set((await rowsSaid(wallet, outpoints)).flatMap((row) => (row.spent ? [row.outpoint] : [])))
}

/** Returns the indexer's rows of the outputs. Leaves out outputs that it does not know or does not answer for. */
export async function rowsSaid(wallet: MasterWallet, outpoints: readonly string[]): Promise<TxoRow[]> {
  const nothing = new Map<string, TxoRow>()
  const answers = await Promise.all(
    chunk(outpoints.map(keyOf), AT_ONCE).map((part) =>
      within(PATIENCE_MS, wallet.indexSaid(part), nothing).catch(() => nothing),
    ),
  )
  return answers.flatMap((rows) => [...rows.values()])
}
