import type { TxoRow } from '#chain/indexer/rows.ts'
import { txosByOutpoint } from '#chain/indexer/unspent.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { asApart } from '../sources/apart.ts'

/** Maps outpoints to what the ordinals indexer says of them. Wallets kept apart are asked about separately. */
export async function indexSaid(wallet: MasterWallet, outpoints: readonly string[]): Promise<Map<string, TxoRow>> {
  const groups = asApart(wallet, outpoints, (outpoint) => outpoint.slice(0, outpoint.lastIndexOf('_')))
  const answers = await Promise.all(groups.map(txosByOutpoint))
  return new Map(answers.flatMap((rows) => [...rows]))
}
